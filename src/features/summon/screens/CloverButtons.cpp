#include "features/summon/screens/CloverButtons.h"

#include "core/constants/Chance.h"
#include "core/GameNumber.h"
#include "core/TextId.h"
#include "features/summon/CloverState.h"
#include "features/summon/screens/UIPopupCloverSummonResult.h"
#include "player/PlayerData.h"
#include "player/PlayerHost.h"
#include "player/PlayerProfile.h"
#include "tables/GameText.h"
#include "ui/UIManager.h"

#include <array>

namespace lantern {

namespace {

struct CloverButton
{
    std::string_view path;
    int count;
};
constexpr std::array Buttons = {CloverButton{"btn10", 2}, CloverButton{"btn50", CloverButtons::MaxCount}};

Task<> ShowClovers(Task<RewardList> draw)
{
    const RewardList rewards = co_await draw;
    if (rewards.empty())
        co_return;
    Player().Host().RefreshDots();
    Open<UIPopupCloverSummonResult>(rewards);
}

} // namespace

Task<> DrawClovers(int count)
{
    return ShowClovers(Player().Clover().DrawAsync(count));
}

Task<> DrawCloversByAdvert()
{
    return ShowClovers(Player().Clover().DrawByAdvertAsync());
}

void CloverButtons::OnCreate()
{
    SetText("btnAD/TextCount", GameUtil::Format(GetText(TextId::SummonCount), Buttons.front().count));
    for (const auto& [path, count] : Buttons) {
        SetText(fmt::format("{}/TextCount", path), GameUtil::Format(GetText(TextId::SummonCount), count));
        SetText(fmt::format("{}/TextValue", path), std::to_string(count * GameConstants::CloverDrawCost));
    }
}

void CloverButtons::SetHandlers(std::function<void()> advert, std::function<void(int)> draw)
{
    Find<Button>("btnAD").SetOnClick(std::move(advert));
    for (const auto& [path, count] : Buttons)
        Find<Button>(path).SetOnClick([draw, number = count] { draw(number); });
}

void CloverButtons::Refresh() const
{
    const CloverState& clovers = Player().Clover();
    SetText("btnAD/TextValue", fmt::format("{}/{}", clovers.GetCount(), GameConstants::DailyAdSummonCount));
    SetShown("btnAD/Noti", clovers.HasCount());
    SetShown("btnAD/Dimmed", !clovers.HasCount());
    const double drops = Player().Profile().GetGoods(GoodsType::CLOVER_DROP);
    for (const auto& [path, count] : Buttons)
        SetShown(fmt::format("{}/Dimmed", path), drops < count * GameConstants::CloverDrawCost);
}

} // namespace lantern
