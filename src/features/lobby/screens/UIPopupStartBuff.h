// Explains the bonus of new players: more gold and experience on the first stages.
#pragma once

#include "ui/UIPopupBase.h"

namespace lantern {

class UIPopupStartBuff : public UIPopupBase
{
public:
    void Refresh() override;
};

} // namespace lantern
