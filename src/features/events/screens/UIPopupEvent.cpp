/*
 * Lists the events whose time window is open and opens the matching screen on a click. Show
 * filters the table rows, ShowEvent fills one banner for each, and OpenEvent picks the screen by
 * event type.
 */
#include "features/events/screens/UIPopupEvent.h"

#include "core/GameDate.h"
#include "core/TextId.h"
#include "features/events/EventStatus.h"
#include "player/PlayerData.h"
#include "tables/GameText.h"
#include "tables/QuestRows.h"
#include "tables/TableManager.h"
#include "ui/ScreenClasses.h"
#include "ui/SpriteAtlasCache.h"
#include "ui/UIManager.h"

#include <ranges>

namespace lantern {

LANTERN_SCREEN(UIPopupEvent);

namespace {

void OpenEvent(EventType event)
{
    switch (event) {
    case EventType::DICE:
        return UIManager::Instance().OpenScreen(PopupId::UIPopupDice);
    case EventType::ROULETTE:
        return UIManager::Instance().OpenScreen(PopupId::UIPopupRoulette);
    case EventType::REPEAT_EVENT:
        return UIManager::Instance().OpenScreen(PopupId::UIPopupRepeatEvent);
    default:
        // Events without a screen of their own share the dungeon screen. It reads the selected
        // event, so that has to be set before it opens.
        Player().Events().SetSelectedEvent(event);
        return UIManager::Instance().OpenScreen(PopupId::UIPopupEventDungeon);
    }
}

void ShowEvent(const View& banner, const EventRow& row)
{
    // Both sides are date keys, so the last day is marked by equality; before it the remaining
    // time is shown.
    const bool bLastDay = row.GetEndDate() == GameUtil::GetServerDateKey();
    banner.SetText("TextTitle", GetText(row.GetTitleText()));
    banner.SetText("TextDate", bLastDay ? GetText(TextId::LastDay) : GameUtil::FormatRemainDate(row.GetEndDate()));
    banner.Find<Image>("Bg").SetSprite(GetSprite(row.GetBackground()));
    banner.SetShown("Noti", Player().Events().IsEventOpen(row.GetEventType()));
    // Copies the type, so the handler doesn't depend on the row after this call.
    banner.SetOnClick([event = row.GetEventType()] { OpenEvent(event); });
}

} // namespace

void UIPopupEvent::OnCreate()
{
    m_events.Create(*this, "Scroll View/Viewport/Content/UIPopupEventItem", {.pitch = 450, .margin = 10});
}

void UIPopupEvent::Show(ListScroll scroll)
{
    const auto runs = [](const EventRow& row) { return EventStatus::IsInWindow(row.GetEventType()); };
    m_events.Fill(Tables().GetEventRows() | std::views::filter(runs), ShowEvent, scroll);
}

} // namespace lantern
