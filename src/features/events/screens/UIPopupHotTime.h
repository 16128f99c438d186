// Double rewards ("Lantern Hour"): how many kills still earn them today.
#pragma once

#include "ui/UIPopupBase.h"

namespace lantern {

class UIPopupHotTime : public UIPopupBase
{
public:
    void Refresh() override;
};

} // namespace lantern
