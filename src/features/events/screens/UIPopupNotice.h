// Notice board: news from the developers, most with a one-time reward.
#pragma once

#include "engine/async/Task.h"
#include "features/events/TimedRewardList.h"
#include "ui/shared/RowList.h"
#include "ui/UIPopupBase.h"

namespace lantern {

class UIPopupNoticeItem : public View
{
public:
    void Reset(TimedRewardEntry& notice);

private:
    Task<> ReceiveAsync(TimedRewardEntry& notice);
};

class UIPopupNotice : public UIPopupBase
{
public:
    void Refresh() override;

    void OnCreate() override;

private:
    RowList<UIPopupNoticeItem> m_notices;
};

} // namespace lantern
