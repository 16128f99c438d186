#include "player/shared/SummonCollection.h"

#include "core/constants/Chance.h"
#include "core/constants/Growth.h"
#include "core/constants/Party.h"
#include "core/LogUtil.h"
#include "core/Random.h"
#include "core/TextId.h"
#include "features/shop/ShopPurchaseState.h"
#include "player/PlayerData.h"
#include "player/PlayerHost.h"
#include "player/PlayerProfile.h"
#include "player/shared/OwnedCard.h"
#include "tables/GameText.h"
#include "tables/TableManager.h"

#include <algorithm>

namespace lantern {

namespace {

constexpr int MinRevealRarity = 3; // new cards from this rarity on get a reveal screen
constexpr int SummonsPerAdvert = 10;

int ClampSummonLevel(int level, std::string_view tooHigh, std::string_view tooLow)
{
    if (level > GameConstants::SummonLevelMax)
        LogUtil::Log("{}", tooHigh);
    if (level < 1)
        LogUtil::Log("{}", tooLow);
    return std::clamp(level, 1, GameConstants::SummonLevelMax);
}

int PickRandom(std::span<const int> ids, Random& random)
{
    return ids[random.NextInt(0, static_cast<int>(ids.size()))];
}

} // namespace

void SummonCounter::VisitFields(DocumentFields& fields)
{
    fields.Required("CeilingCount", m_ceilingCount);
    fields.Required("ReceiveCount", m_receiveCount);
}

// --- state ---

void SummonCollection::InitSummons()
{
    m_summonLevel = 1;
    m_summonRewardLevel = 1;
    m_summonExp = 0;
    m_summonCountTotal = 0;
    m_adSummonCount = GameConstants::DailyAdSummonCount;
    m_ceilings.clear();
    for (const SummonPickUpRow* banner : Tables().GetSummonPickUps(m_eSummonType))
        m_ceilings.emplace(banner->GetId(), SummonCounter());

    m_gradeIds.assign(GameConstants::TopRarity + 1, {});
    for (const SummonedCard* card : GetCards())
        m_gradeIds.at(card->GetRarity()).push_back(card->GetId());
}

void SummonCollection::SetSummonLevel(int level)
{
    m_summonLevel = ClampSummonLevel(level, "소환 맥스 레벨을 넘김", "소환 레벨이 1보다 작음");
}

void SummonCollection::SetSummonRewardLevel(int level)
{
    m_summonRewardLevel = ClampSummonLevel(level, "소환 리워드 맥스 레벨을 넘김", "소환 리워드 레벨이 1보다 작음");
}

int SummonCollection::ReceiveLevelReward()
{
    if (m_summonRewardLevel >= m_summonLevel)
        return 0;
    SetSummonRewardLevel(m_summonRewardLevel + 1);
    const SummonRateRow& row = Tables().GetSummonRate(m_summonRewardLevel);
    const int id = m_eSummonType == SummonType::CHAR ? row.GetRewardChar() : row.GetRewardPet();
    if (SummonedCard* card = FindCard(id))
        card->AddQuantity(1);
    return id;
}

void SummonCollection::SetSummonExp(std::int64_t exp)
{
    m_summonExp = exp;
    if (m_summonLevel >= GameConstants::SummonLevelMax)
        return;
    const int needed = Tables().GetSummonRate(m_summonLevel).GetCount();
    if (exp < needed)
        return;
    m_summonExp -= needed;
    SetSummonLevel(m_summonLevel + 1);
}

void SummonCollection::VisitSummons(DocumentFields& fields)
{
    fields.Required("SummonLevel", m_summonLevel, [this](int level) { SetSummonLevel(level); });
    fields.Required("SummonLevelReward", m_summonRewardLevel, [this](int level) { SetSummonRewardLevel(level); });
    fields.Required("SummonCount", m_summonExp, [this](std::int64_t exp) { SetSummonExp(exp); });
    fields.Required("SummonCountTotal", m_summonCountTotal);
    fields.Required("ADCount", m_adSummonCount);
    fields.Map("SummonCeiling", [this](DocumentFields& ceilings) {
        for (auto& [banner, counter] : m_ceilings)
            ceilings.Map(banner, [&counter](DocumentFields& entry) { counter.VisitFields(entry); });
    });
}

// --- banners ---

SummonCounter* SummonCollection::FindCounter(int banner)
{
    const auto found = m_ceilings.find(banner);
    return found != m_ceilings.end() ? &found->second : nullptr;
}

bool SummonCollection::IsInStepMode(int banner) const
{
    const auto counter = m_ceilings.find(banner);
    return banner != StandingBanner && counter != m_ceilings.end() &&
           counter->second.GetReceiveCount() < GameConstants::PickUpStepLimit;
}

int SummonCollection::GetCeiling(int banner)
{
    return banner == StandingBanner ? GameConstants::StandardCeiling : GameConstants::PickUpCeiling;
}

bool SummonCollection::CanReceiveStep(const SummonCounter& counter, const SummonPickUpChoice& step)
{
    return counter.GetCeilingCount() >= step.GetThreshold() && counter.GetReceiveCount() < step.GetThreshold();
}

bool SummonCollection::CanReceiveCeilingReward(int banner) const
{
    const auto found = m_ceilings.find(banner);
    if (found == m_ceilings.end())
        return false;
    const SummonCounter& counter = found->second;
    if (!IsInStepMode(banner))
        return counter.GetCeilingCount() - counter.GetReceiveCount() >= GetCeiling(banner);
    const SummonPickUpRow* row = Tables().GetSummonPickUp(m_eSummonType, banner);
    return row && std::ranges::any_of(row->GetChoices(), [&counter](const SummonPickUpChoice& step) {
               return CanReceiveStep(counter, step);
           });
}

RewardList SummonCollection::ReceiveSteps(int banner, int lastStep)
{
    RewardList rewards;
    SummonCounter* counter = FindCounter(banner);
    const SummonPickUpRow* row = Tables().GetSummonPickUp(m_eSummonType, banner);
    if (!counter || !row)
        return rewards;
    const GoodsType goods = m_eSummonType == SummonType::CHAR ? GoodsType::CHAR : GoodsType::PET;
    const auto& steps = row->GetChoices();
    for (int number = 0; number <= lastStep && number < static_cast<int>(steps.size()); ++number) {
        const SummonPickUpChoice& step = steps[number];
        if (!CanReceiveStep(*counter, step))
            continue;
        rewards.emplace_back(goods, step.GetRewardId(), step.GetRewardCount(), step.GetRewardCount());
        counter->SetReceiveCount(step.GetThreshold());
    }
    return rewards;
}

int SummonCollection::ReceiveCeiling(int banner)
{
    SummonCounter* counter = FindCounter(banner);
    if (!counter || IsInStepMode(banner) || !CanReceiveCeilingReward(banner))
        return 0;
    // The standing banner gives one reward for each claim, the others all at once.
    const int ceiling = GetCeiling(banner);
    const std::int64_t reached = (counter->GetCeilingCount() - counter->GetReceiveCount()) / ceiling;
    const std::int64_t rewards = banner == StandingBanner ? 1 : reached;
    counter->SetReceiveCount(counter->GetReceiveCount() + ceiling * rewards);
    return static_cast<int>(rewards);
}

bool SummonCollection::HasSummonNoti() const
{
    return HasAdSummon() || m_summonRewardLevel < m_summonLevel ||
           std::ranges::any_of(m_ceilings, [this](const auto& entry) { return CanReceiveCeilingReward(entry.first); });
}

// --- drawing ---

SummonResult SummonCollection::Draw(DrawTransaction& draw, int count, std::span<const float> rates,
                                    const SummonPickUpRow* banner)
{
    SummonResult result;
    Random& random = draw.random;
    for (int pull = 0; pull < count; ++pull) {
        const int rarity = PickByRate(rates, random.NextPercent());
        if (rarity < 0)
            continue;
        const bool bFeatured = rarity == GameConstants::TopRarity && banner && !banner->GetPickUpIds().empty() &&
                               random.NextPercent() <= GameConstants::PickUpProbability;
        const std::vector<int>& ids = bFeatured ? banner->GetPickUpIds() : m_gradeIds.at(rarity);
        if (!ids.empty())
            result.entries.Count(PickRandom(ids, random));
    }
    result.entries.SortById();

    for (const SummonResultEntry& entry : result.entries) {
        SummonedCard* card = FindCard(entry.GetId());
        if (!card)
            continue;
        if (card->IsLocked()) {
            result.firstIds.push_back(entry.GetId());
            if (card->GetRarity() >= MinRevealRarity)
                result.newIds.push_back(entry.GetId());
        }
        card->AddQuantity(entry.GetCount());
    }
    return result;
}

Task<std::optional<SummonResult>> SummonCollection::SummonAsync(int count, int banner)
{
    const double cost = static_cast<double>(count) * CrystalsPerSummon;
    if (Player().Profile().GetGoods(GoodsType::CRYSTAL) < cost) {
        Host().ShowPopupOK(GetText(TextId::NotEnoughCrystals));
        co_return std::nullopt;
    }
    co_return co_await Host().DrawAsync([=, this](DrawTransaction& draw) {
        Player().Profile().AddGoods(GoodsType::CRYSTAL, -cost);
        return Summon(draw, count, banner);
    });
}

Task<std::optional<SummonResult>> SummonCollection::SummonByAdvertAsync(int banner)
{
    if (m_adSummonCount <= 0) {
        Host().ShowPopupOK(GetText(TextId::NoAdSummonsLeft));
        co_return std::nullopt;
    }
    if (!Host().CheckWorldReachable() || !co_await Host().ShowAdvertAsync())
        co_return std::nullopt;

    co_return co_await Host().DrawAsync([=, this](DrawTransaction& draw) {
        const bool bAllAtOnce =
            Player().ShopPurchases().HasBoughtProduct50001() && m_adSummonCount == GameConstants::DailyAdSummonCount;
        const int adverts = bAllAtOnce ? m_adSummonCount : 1;
        m_adSummonCount -= adverts;
        return Summon(draw, adverts * SummonsPerAdvert, banner);
    });
}

SummonResult SummonCollection::Summon(DrawTransaction& draw, int count, int banner)
{
    SummonResult result = Draw(draw, count, Tables().GetSummonRate(m_summonLevel).GetRates(),
                               Tables().GetSummonPickUp(m_eSummonType, banner));
    SetSummonExp(m_summonExp + count);
    if (SummonCounter* counter = FindCounter(banner))
        counter->SetCeilingCount(counter->GetCeilingCount() + count);
    m_summonCountTotal += count;
    ReportSummons(count);
    return result;
}

int SummonCollection::PickRandomTopGradeId() const
{
    const std::vector<int>& ids = m_gradeIds.at(GameConstants::TopRarity);
    return ids.empty() ? 0 : PickRandom(ids, Random::Get());
}

// --- the cards ---

int SummonCollection::GetNeighbour(int id, int offset) const
{
    const std::vector<SummonedCard*> cards = GetCards();
    if (cards.empty())
        return id;
    const int count = static_cast<int>(cards.size());
    const int index = static_cast<int>(std::ranges::find(cards, id, &SummonedCard::GetId) - cards.begin()) + offset;
    return cards[index < 0 ? count - 1 : index >= count ? 0 : index]->GetId();
}

std::vector<int> SummonCollection::TranscendAll()
{
    std::vector<int> ids;
    for (SummonedCard* card : GetCards())
        if (card->Transcend() == UpgradeResult::Done)
            ids.push_back(card->GetId());
    return ids;
}

bool SummonCollection::CanTranscendAny() const
{
    return std::ranges::any_of(GetCards(), [](const SummonedCard* card) {
        return card->GetTranscend() < GameConstants::CharTranscendMax &&
               card->GetQuantity() >= card->GetTranscendCost();
    });
}

} // namespace lantern
