#include "features/events/screens/ChancePage.h"

#include "player/PlayerHost.h"
#include "player/PlayerProfile.h"

#include <algorithm>

namespace lantern {

namespace {

constexpr double MaxAtOnce = 100000; // what is left can be played afterwards

} // namespace

void ChancePage::OnCreate()
{
    Bind("btnPlay", &ChancePage::OnClickPlay);
    Find<Button>("btnCheck").SetOnClick([this] {
        m_all.Set(!m_all.IsOn());
        SetShown("btnCheck/Check", m_all.IsOn());
    });
}

void ChancePage::Refresh(ListScroll /*scroll*/)
{
    const bool bPlayable = Player().Profile().GetGoods(m_eGoods) >= 1;
    SetShown("btnPlay/Noti", bPlayable);
    SetShown("btnPlay/Dimmed", !bPlayable);
    SetShown("btnCheck/Check", m_all.IsOn());
}

Task<> ChancePage::OnClickPlay()
{
    const double held = Player().Profile().GetGoods(m_eGoods);
    if (IsPlaying() || held < 1)
        co_return;
    const int count = m_all.IsOn() ? static_cast<int>(std::min(held, MaxAtOnce)) : 1;
    struct Round
    {
        Rolls rolls;
        RewardList rewards;
    };
    const auto play = [this, count](DrawTransaction& draw) {
        Round round{.rolls = Draw(draw.random, count)};
        Player().Profile().AddGoods(m_eGoods, -count);
        round.rewards = draw.Grant(Player(), Take(round.rolls), RewardAddType::USER_EVENT);
        return round;
    };
    Round round = co_await Player().Host().DrawAsync(play, GetTaskScope());
    {
        const EventScreen::ScopedPlay playing(GetScreen());
        co_await ShowAsync(std::move(round.rolls));
    }
    Player().Host().ShowPopupBuyComplete(std::move(round.rewards));
    RefreshScreen();
}

} // namespace lantern
