#include "features/summon/CloverState.h"

#include "core/constants/Chance.h"
#include "core/constants/Time.h"
#include "core/LogUtil.h"
#include "core/Random.h"
#include "core/TextId.h"
#include "features/events/GuideProgress.h"
#include "features/shop/ShopPurchaseState.h"
#include "player/PlayerData.h"
#include "player/PlayerHost.h"
#include "player/PlayerProfile.h"
#include "player/RewardGrant.h"
#include "player/StageRewards.h"
#include "tables/GameText.h"
#include "tables/TableManager.h"

namespace lantern {

namespace {

constexpr int CloversPerAdvert = 2;
constexpr int KillsPerGold = 180 * GameConstants::IdleKillRate; // a gold reward is worth this many kills

} // namespace

void CloverState::Init()
{
    m_summonCount = 0;
    ResetDaily();
}

void CloverState::ResetDaily()
{
    m_count = GameConstants::DailyAdSummonCount;
}

RewardList CloverState::Draw(DrawTransaction& draw, int count)
{
    RewardList drawn;
    std::vector<float> rates;
    std::vector<const CloverRow*> rows;
    for (const CloverRow& row : Tables().GetCloverRows()) {
        rates.push_back(row.GetRate());
        rows.push_back(&row);
    }
    for (int clover = 0; clover < count; ++clover) {
        const int index = PickByRate(rates, draw.random.NextPercent());
        if (index < 0)
            continue;
        for (RewardEntry reward : rows[index]->GetRewards().CopyPositive()) {
            if (reward.GetGoodsType() == GoodsType::GOLD)
                reward = RewardEntry(GoodsType::GOLD, ComputeStageGold(Player(), KillsPerGold));
            reward.SetRefId(rows[index]->GetId());
            drawn.push_back(reward);
        }
    }
    if (static_cast<int>(drawn.size()) != count)
        LogUtil::Log("이벤트 아이템이 안뽑힘!");
    m_summonCount += count;
    Player().Guide().AddProgress(GuideProgressType::CLOVER_SUMMON, count);
    return GrantRewards(Player(), std::move(drawn), RewardAddType::USER_CLOVER);
}

Task<RewardList> CloverState::DrawAsync(int count)
{
    const double cost = static_cast<double>(GameConstants::CloverDrawCost) * count;
    if (Player().Profile().GetGoods(GoodsType::CLOVER_DROP) < cost) {
        Host().ShowPopupOK(GetText(TextId::NotEnoughClovers));
        co_return RewardList();
    }
    co_return co_await Host().DrawAsync([=, this](DrawTransaction& draw) {
        Player().Profile().AddGoods(GoodsType::CLOVER_DROP, -cost);
        return Draw(draw, count);
    });
}

Task<RewardList> CloverState::DrawByAdvertAsync()
{
    if (!HasCount()) {
        Host().ShowPopupOK(GetText(TextId::NoAdSummonsLeft));
        co_return RewardList();
    }
    if (!Host().CheckWorldReachable() || !co_await Host().ShowAdvertAsync())
        co_return RewardList();
    co_return co_await Host().DrawAsync([this](DrawTransaction& draw) {
        const bool bAllAtOnce =
            Player().ShopPurchases().HasBoughtProduct50001() && m_count == GameConstants::DailyAdSummonCount;
        const int adverts = bAllAtOnce ? m_count : 1;
        m_count -= adverts;
        return Draw(draw, adverts * CloversPerAdvert);
    });
}

void CloverState::VisitFields(DocumentFields& document)
{
    document.Map("CloverData", [this](DocumentFields& fields) {
        fields.Required("SummonCount", m_summonCount);
        fields.Required("ADCount", m_count);
    });
}

} // namespace lantern
