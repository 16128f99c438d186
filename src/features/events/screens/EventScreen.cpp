/*
 * Drives the screen of an event: it opens on the first tab, shows currencies and remaining time,
 * and closes once the event has ended. ScopedPlay sets the playing flag, which holds back Refresh
 * and the escape key until the animation is over. The page classes fill their lists at each
 * refresh, for a quest type or a pass.
 */
#include "features/events/screens/EventScreen.h"

#include "core/GameNumber.h"
#include "features/events/EventStatus.h"
#include "features/events/screens/QuestList.h"
#include "features/shop/screens/PassStepList.h"
#include "features/shop/screens/UIPopupBuyCount.h"
#include "player/PlayerProfile.h"
#include "tables/GameText.h"
#include "tables/TableManager.h"
#include "ui/UIManager.h"

namespace lantern {

void EventScreen::OnCreate()
{
    CreatePages({.page = "Tab{}", .button = "Tab/Tab{}"}, m_pages);
}

void EventScreen::SetPlaying(bool bPlaying)
{
    m_bPlaying = bPlaying;
    SetShown("PlayBlock", bPlaying);
}

void EventScreen::Reset()
{
    // Without this, Refresh would close a screen that was opened while its event wasn't running.
    m_bRunning = EventStatus::IsInWindow(GetEvent());
    OpenPage(0);
}

// Closes the screen once the event has ended. Waits for the end of an animation, whose result the goods would reveal.
void EventScreen::Refresh()
{
    if (m_bPlaying)
        return;
    if (!m_bRunning || EventStatus::IsInWindow(GetEvent()))
        return TabbedScreen::Refresh();
    if (auto* purchase = Opened<UIPopupBuyCount>())
        purchase->OnClickEsc();
    OnClickEsc();
}

bool EventScreen::KeyDownEsc()
{
    // Returns true without calling the base class, so the key does nothing during an animation.
    return m_bPlaying || TabbedScreen::KeyDownEsc();
}

void EventScreen::ShowFrame(int /*page*/)
{
    for (const GoodsLabel& goods : m_goods)
        SetText(goods.path, GameUtil::FormatThousands(Player().Profile().GetGoods(goods.type)));
    SetText("TextDate", GameUtil::FormatRemainDate(Tables().GetEvent(GetEvent())->GetEndDate()));
}

// --- pages ---

void EventMissionsPage::Refresh(ListScroll scroll)
{
    GetObject().GetOrAddComponent<QuestList>().Reset(m_eType, scroll);
}

void EventPassPage::Refresh(ListScroll scroll)
{
    // Looked up at each refresh, since the tabs are compile-time constants and the pass comes from
    // the event table.
    const PassType pass = m_getPass();
    SetText("Pass/TextCur", GameUtil::Format(GetText(m_eProgress), Player().PassProgress().GetPassProgress(pass)));
    GetObject().GetOrAddComponent<PassStepList>().Reset(pass, scroll);
}

PassType FindPass(EventType event)
{
    return Tables().GetEvent(event)->GetPassType();
}

} // namespace lantern
