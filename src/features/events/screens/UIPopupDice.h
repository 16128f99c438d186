// The dice event: a board game with a reward on each cell, missions, and a shop and a pass for completed laps.
#pragma once

#include "features/events/screens/ChancePage.h"

namespace lantern {

class DicePage : public ChancePage
{
public:
    DicePage();

    void OnCreate() override;
    void Refresh(ListScroll scroll) override;

protected:
    Rolls Roll(Random& random, int count) const override;
    RewardList ApplyRolls(const Rolls& faces) override;
    Task<> ShowAsync(Rolls faces) override;

private:
    Task<> AnimateRoll(int face);
    void ShowFace(int face) const;
    void PlaceToken(int cell, float seconds) const;

    int m_start = 0; // cell before the rolls, where the animation starts
    SceneObject* m_die = nullptr;
    SceneObject* m_token = nullptr;
};

class UIPopupDice : public EventScreen
{
public:
    UIPopupDice();

protected:
    EventType GetEvent() const override { return EventType::DICE; }
};

} // namespace lantern
