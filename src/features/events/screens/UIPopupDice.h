// The dice event: a token that goes round a board of rewards, missions, and what laps are good for: a shop and a pass.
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
    Rolls Draw(Random& chance, int count) const override;
    RewardList Take(const Rolls& faces) override;
    Task<> ShowAsync(Rolls faces) override;

private:
    Task<> RollDie(int face);
    void ShowFace(int face) const;
    void PlaceToken(int cell, float seconds) const;

    int m_start = 0; // cell from which the token moves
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
