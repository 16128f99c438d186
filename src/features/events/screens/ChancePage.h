// Base class for the pages of dice and roulette. Each roll costs one piece of the event's currency. The player can also
// spend all of it at once. The screen is blocked during the animation.
#pragma once

#include "engine/async/Task.h"
#include "features/events/screens/EventScreen.h"
#include "ui/shared/AutoButton.h"

#include <vector>

namespace lantern {

class Random;

class ChancePage : public ScreenPage
{
public:
    ChancePage(GoodsType goods, const AutoOption& rollAll) : m_eGoods(goods), m_rollAll(rollAll) {}

    void OnCreate() override;
    void Refresh(ListScroll scroll) override;

protected:
    // Faces of the die, or slots of the wheel; one for each roll.
    using Rolls = std::vector<int>;
    virtual Rolls Roll(Random& random, int count) const = 0;
    virtual RewardList ApplyRolls(const Rolls& rolls) = 0; // updates the player, and returns the rewards
    virtual Task<> ShowAsync(Rolls rolls) = 0;             // the animation
    bool IsPlaying() const { return GetScreen().IsPlaying(); }

    static constexpr int MaxShown = 120; // of many rolls, only the last ones are shown

private:
    EventScreen& GetScreen() const { return *GetObject().GetComponentInParent<EventScreen>(); }
    Task<> OnClickPlay();

    const GoodsType m_eGoods;
    const AutoOption m_rollAll;
};

} // namespace lantern
