// The roulette event: a wheel of rewards that costs tickets, missions, and a pass.
#pragma once

#include "features/events/screens/ChancePage.h"

#include <vector>

namespace lantern {

class RouletteSlotRow;

// A reward on the wheel.
class UIPopupRouletteItem : public View
{
public:
    void Reset(const RouletteSlotRow& slot);
    void ShowSelect(bool bSelected) const { SetShown("Select", bSelected); }
    void ShowFade() const; // a flash
};

class RoulettePage : public ChancePage
{
public:
    RoulettePage();

    void OnCreate() override;
    void Refresh(ListScroll scroll) override;

protected:
    Rolls Roll(Random& random, int count) const override;
    RewardList ApplyRolls(const Rolls& slots) override;
    Task<> ShowAsync(Rolls slots) override;

private:
    Task<> SpinTo(int slot);
    Task<> ShowInSequence(Rolls slots);
    void SetAngle(float degrees);
    void SetBlur(float blur) const; // 0 to 1
    int FindTop() const;            // the slot below the pointer
    void Select(int slot);

    std::vector<UIPopupRouletteItem*> m_slots;
    SceneObject* m_wheel = nullptr;
    float m_angle = 0; // clockwise
    int m_selected = -1;
};

class UIPopupRoulette : public EventScreen
{
public:
    UIPopupRoulette();

protected:
    EventType GetEvent() const override { return EventType::ROULETTE; }
};

} // namespace lantern
