// Limited-time dungeon: ten stages that can be cleared once, and a pass. Shows the dungeon of the selected event
// (EventStatus).
#pragma once

#include "features/events/screens/EventScreen.h"
#include "ui/shared/ResultScreen.h"

namespace lantern {

class EventDungeonPage : public ScreenPage
{
public:
    void OnCreate() override;
    void Refresh(ListScroll scroll) override;
};

class UIPopupEventDungeon : public EventScreen
{
public:
    UIPopupEventDungeon();

protected:
    EventType GetEvent() const override;
};

// With "auto" on, the next stage starts by itself.
class UIPopupEventDungeonResult : public ResultScreen
{
public:
    void OnCreate() override;

protected:
    void Show(const BattleResult& result) override;
    PopupId GetDungeonScreen() const override { return PopupId::UIPopupEvent; }
    void ReturnToDungeon(BattleType type) override;
    bool IsAuto() const override;
};

} // namespace lantern
