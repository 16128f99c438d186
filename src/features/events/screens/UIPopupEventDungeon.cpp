/*
 * Runs the dungeon of the selected event: its page, the entry into a stage and the result
 * afterwards. The number of cleared stages drives everything, as HasStage compares it with the
 * limit and EnterStage starts a battle only if one is left. After a match the result screen
 * reopens the dungeon and, in auto mode, enters the next stage by itself.
 */
#include "features/events/screens/UIPopupEventDungeon.h"

#include "core/constants/Dungeons.h"
#include "core/GameNumber.h"
#include "core/TextId.h"
#include "features/dungeons/screens/EnterBattle.h"
#include "features/events/EventStatus.h"
#include "tables/TableManager.h"
#include "ui/ScreenClasses.h"
#include "ui/shared/AutoButton.h"
#include "ui/SpriteAtlasCache.h"
#include "ui/UIManager.h"

#include <array>

namespace lantern {

LANTERN_SCREEN(UIPopupEventDungeon);
LANTERN_SCREEN(UIPopupEventDungeonResult);

namespace {

bool HasStage()
{
    return Player().Events().GetSelectedStageCount() < GameConstants::EventDungeonStageCount;
}

void EnterStage()
{
    if (HasStage())
        EnterBattleAsync(BattleType::EVENT_DUNGEON).Forget();
    else
        ShowMessage(TextId::EventAllCleared);
}

// A function and not a constant, because the selected event changes while the game runs.
PassType GetDungeonPass()
{
    return FindPass(Player().Events().GetSelectedEvent());
}

constexpr std::array Pages = {PageRow{.make = MakePage<EventDungeonPage>, .hasNotification = HasStage},
                              PassTab<GetDungeonPass, TextId::StagesCleared>};

} // namespace

// --- the dungeon ---

void EventDungeonPage::OnCreate()
{
    Find("btnAuto").AddComponent<AutoButton>();
    Find<Button>("btnEnter").SetOnClick(&EnterStage);
}

void EventDungeonPage::Refresh(ListScroll /*scroll*/)
{
    const EventStatus& events = Player().Events();
    const int cleared = events.GetSelectedStageCount();
    // The result is used without a null check, so the selected event must have a table row.
    Find<Image>("Bg").SetSprite(GetSprite(Tables().GetEvent(events.GetSelectedEvent())->GetBackground()));
    // With 3 stages cleared this shows stage 4; once none is left it shows the number cleared.
    SetText("Clear/TextStep", HasStage() ? GameUtil::Format(GetText(TextId::StageNumber), cleared + 1)
                                         : GameUtil::Format(GetText(TextId::EventStagesDone), cleared));
    SetShown("btnEnter/Noti", HasStage());
    SetShown("btnEnter/Dimmed", !HasStage());
    Find<AutoButton>("btnAuto").Reset(AutoOptions::EventDungeon);
}

UIPopupEventDungeon::UIPopupEventDungeon() : EventScreen(Pages, {}) {}

EventType UIPopupEventDungeon::GetEvent() const
{
    return Player().Events().GetSelectedEvent();
}

// --- after a stage ---

void UIPopupEventDungeonResult::OnCreate()
{
    Find("btnAuto").AddComponent<AutoButton>();
}

void UIPopupEventDungeonResult::Show(const BattleResult& result)
{
    ShowVictory(result.outcome.bWin);
    // A defeat ends auto mode. This comes before the button is reset, so that it shows the new
    // state, and IsAuto reads the same option, so the lost stage isn't started again.
    if (!result.outcome.bWin)
        AutoOptions::EventDungeon.Set(false);
    Find<AutoButton>("btnAuto").Reset(AutoOptions::EventDungeon);
}

bool UIPopupEventDungeonResult::IsAuto() const
{
    return AutoOptions::EventDungeon.IsOn();
}

void UIPopupEventDungeonResult::ReturnToDungeon(BattleType /*type*/)
{
    if (!EventStatus::IsInWindow(Player().Events().GetSelectedEvent())) // it has ended during the match
        return;
    Open<UIPopupEventDungeon>();
    // HasStage is checked here too, or auto mode would end with the "all cleared" message from
    // EnterStage after the last stage.
    if (IsAuto() && HasStage())
        EnterStage();
}

} // namespace lantern
