// Notice board: news from the developers, most with a one-time reward.
#pragma once

#include "engine/async/Task.h"
#include "features/events/TimedRewardList.h"
#include "ui/shared/ListScreen.h"

namespace lantern {

class UIPopupNoticeItem : public View
{
public:
    void Reset(TimedRewardEntry& notice);

private:
    Task<> ReceiveAsync(TimedRewardEntry& notice);
};

class UIPopupNotice : public ListScreen
{
public:
    void OnCreate() override;

private:
    void Show(ListScroll scroll) override;

    RowList<UIPopupNoticeItem> m_notices;
};

} // namespace lantern
