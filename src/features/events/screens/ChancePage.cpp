#include "features/events/screens/ChancePage.h"

#include "cloud/CloudStoreService.h"
#include "player/PlayerProfile.h"

#include <algorithm>

namespace lantern {

namespace {

constexpr double MostAtOnce = 100000; // what is left can be played afterwards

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
    const int count = m_all.IsOn() ? static_cast<int>(std::min(held, MostAtOnce)) : 1;
    {
        const EventScreen::Play play(GetScreen());
        RewardList rewards = co_await PlayAsync(count);
        Player().Profile().AddGoods(m_eGoods, -count);
        co_await Cloud().ApplyRewardsAsync(std::move(rewards), RewardAddType::USER_EVENT);
    }
    RefreshScreen();
}

} // namespace lantern
