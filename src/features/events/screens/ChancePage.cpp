/*
 * Plays rolls for one event currency. A click fixes the number of rolls, then draws them and
 * applies their cost and rewards in one transaction; the animation, the reward popup and the
 * screen refresh follow in that order. Subclasses supply the rolls, their effect and the
 * animation.
 */
#include "features/events/screens/ChancePage.h"

#include "player/PlayerHost.h"
#include "player/PlayerProfile.h"
#include "player/RewardGrant.h"

#include <algorithm>

namespace lantern {

namespace {

constexpr double MaxAtOnce = 100000; // the rest can be played afterwards

} // namespace

void ChancePage::OnCreate()
{
    Bind("btnPlay", &ChancePage::OnClickPlay);
    Find<Button>("btnCheck").SetOnClick([this] {
        m_rollAll.Set(!m_rollAll.IsOn());
        SetShown("btnCheck/Check", m_rollAll.IsOn());
    });
}

void ChancePage::Refresh(ListScroll /*scroll*/)
{
    const bool bPlayable = Player().Profile().GetGoods(m_eGoods) >= 1;
    SetShown("btnPlay/Noti", bPlayable);
    SetShown("btnPlay/Dimmed", !bPlayable);
    SetShown("btnCheck/Check", m_rollAll.IsOn());
}

Task<> ChancePage::OnClickPlay()
{
    const double held = Player().Profile().GetGoods(m_eGoods);
    if (IsPlaying() || held < 1)
        co_return;
    // A fraction of the currency doesn't buy a roll, and the cap keeps the cast within int: 250000
    // held gives 100000 rolls.
    const int count = m_rollAll.IsOn() ? static_cast<int>(std::min(held, MaxAtOnce)) : 1;
    struct Result
    {
        Rolls rolls;
        RewardList rewards;
    };
    const auto play = [this, count](DrawTransaction& draw) {
        Result result{.rolls = Roll(draw.random, count)};
        Player().Profile().AddGoods(m_eGoods, -count);
        result.rewards = GrantRewards(Player(), ApplyRolls(result.rolls), RewardAddType::USER_EVENT);
        return result;
    };
    Result result = co_await Player().Host().DrawAsync(play).CancelWith(GetTaskScope());
    {
        // The block ends before the refresh below, which EventScreen skips while an animation is
        // playing.
        const EventScreen::ScopedPlay playing(GetScreen());
        co_await ShowAsync(std::move(result.rolls));
    }
    Player().Host().ShowPopupBuyComplete(std::move(result.rewards));
    RefreshScreen();
}

} // namespace lantern
