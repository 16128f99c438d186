// A dungeon that stays for some weeks: ten stages, each once, and a pass that grows with them. Which one is shown, and
// fought, is the selected event.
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

// The next stage may follow by itself.
class UIPopupEventDungeonResult : public ResultScreen
{
public:
    void OnCreate() override;

protected:
    void Show(const BattleResult& result) override;
    PopupId GetOrigin() const override { return PopupId::UIPopupEvent; }
    void ReturnToDungeon(BattleType type) override;
    bool IsAuto() const override;
};

} // namespace lantern
