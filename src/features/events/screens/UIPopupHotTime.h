// The Lantern Hour: how many of today's kills still pay twice.
#pragma once

#include "ui/UIPopupBase.h"

namespace lantern {

class UIPopupHotTime : public UIPopupBase
{
public:
    void Refresh() override;

    void OnUpdate() override;

private:
    void ResetBar();

    double m_shownKills = -1;
};

} // namespace lantern
