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
    void Reset() { Show(ListScroll::ToStart); }
    void Refresh() override { Show(ListScroll::Keep); }

    void OnCreate() override;

private:
    void Show(ListScroll scroll);

    RowList<UIPopupNoticeItem> m_notices;
};

} // namespace lantern
