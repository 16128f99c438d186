// A game of chance on a page of its event's screen: one plays for one piece of its goods, or for all at once. While it
// plays, nothing else can be tapped.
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
    ChancePage(GoodsType goods, const AutoOption& all) : m_eGoods(goods), m_all(all) {}

    void OnCreate() override;
    void Refresh(ListScroll scroll) override;

protected:
    // Faces of the die, or slots of the wheel: one for each play.
    using Rolls = std::vector<int>;
    virtual Rolls Draw(Random& chance, int count) const = 0;
    virtual RewardList Take(const Rolls& rolls) = 0; // what they change of the player, and what they bring
    virtual Task<> ShowAsync(Rolls rolls) = 0;
    bool IsPlaying() const { return GetScreen().IsPlaying(); }

    static constexpr int MaxShown = 120; // of many plays only the last ones are shown

private:
    EventScreen& GetScreen() const { return *GetObject().GetComponentInParent<EventScreen>(); }
    Task<> OnClickPlay();

    const GoodsType m_eGoods;
    const AutoOption m_all;
};

} // namespace lantern
