#include "features/growth/RelicCollection.h"

#include "core/constants/Growth.h"
#include "core/constants/UnlockStages.h"
#include "core/LogUtil.h"
#include "core/TextId.h"
#include "features/events/QuestProgressBook.h"
#include "features/events/StoryProgress.h"
#include "player/PlayerData.h"
#include "player/PlayerHost.h"
#include "player/PlayerProfile.h"
#include "tables/GameText.h"
#include "tables/TableManager.h"

#include <algorithm>
#include <cmath>

namespace lantern {

// --- one relic ---

void RelicRecord::Init(const RelicRow& row)
{
    m_row = &row;
    m_level = 0;
    m_quantity = 0;
}

int RelicRecord::GetId() const
{
    return m_row->GetId();
}

void RelicRecord::SetLevel(std::int64_t level)
{
    m_level = level;
    if (level < 0)
        LogUtil::Log("nLevel < 0");
}

void RelicRecord::SetQuantity(std::int64_t quantity)
{
    m_quantity = quantity;
    if (quantity < 0)
        LogUtil::Log("nQuantity < 0");
}

bool RelicRecord::IsFinished() const
{
    return m_level >= m_row->GetLevelMax();
}

float RelicRecord::GetValue() const
{
    return m_row->GetValue() * static_cast<float>(m_level);
}

float RelicRecord::GetNextValue() const
{
    return m_row->GetValue() * static_cast<float>(m_level + 1);
}

std::int64_t RelicRecord::GetSuccessRate() const
{
    const float risk = std::nearbyint(static_cast<float>(m_level) * 0.23f); // halves to the even neighbour
    return std::max<std::int64_t>(5, 100 - static_cast<std::int64_t>(risk));
}

std::string RelicRecord::GetIconName() const
{
    return m_row->GetIconName();
}

std::string RelicRecord::GetRarityFrame() const
{
    return "Rarity" + std::to_string(m_row->GetRarity());
}

void RelicRecord::VisitFields(DocumentFields& fields)
{
    fields.Required("Level", m_level);
    fields.Required("Quantity", m_quantity);
}

// --- all of them ---

void RelicCollection::Init()
{
    m_crystalReturn = 0;
    m_relics.Clear();
    for (const RelicRow& row : Tables().GetRelicRows(RelicType::RELIC))
        m_relics.Add(row.GetId()).Init(row);
}

float RelicCollection::SumRelicValue(RelicEffectType effect) const
{
    float sum = 0;
    for (const RelicRecord* relic : m_relics)
        if (relic->GetRow().GetEffectType() == effect)
            sum += relic->GetValue();
    return sum;
}

bool RelicCollection::CanLevelUpAny() const
{
    return Player().Profile().GetStageBest() >= GameConstants::RelicUnlockStage &&
           std::ranges::any_of(m_relics, [](const RelicRecord* relic) { return relic->GetQuantity() > 0; });
}

bool RelicCollection::TryLevelUp(DrawTransaction& draw, RelicRecord& relic)
{
    relic.SetQuantity(relic.GetQuantity() - 1);
    const bool bSuccess = draw.random.NextInt(0, 100) < relic.GetSuccessRate();
    if (bSuccess)
        relic.SetLevel(relic.GetLevel() + 1);
    return bSuccess;
}

std::int64_t RelicCollection::SellCopies(RelicRecord& relic)
{
    const std::int64_t crystals = relic.GetQuantity() * GameConstants::RelicCopyCrystal;
    relic.SetQuantity(0);
    Player().Profile().AddGoods(GoodsType::CRYSTAL, static_cast<double>(crystals));
    m_crystalReturn += crystals;
    return crystals;
}

void RelicCollection::Report(std::int64_t copies)
{
    Player().Quests().AddQuestProgress(QuestProgressKind::RELIC_LEVELUP, copies);
    Player().Story().AddProgress(StoryProgressType::RELIC_LEVELUP, copies);
}

Task<RelicUse> RelicCollection::UseCopyAsync(RelicRecord& relic)
{
    if (relic.GetQuantity() < 1)
        co_return RelicUse::None;
    std::int64_t crystals = 0;
    const RelicUse use = co_await Host().DrawAsync([this, &relic, &crystals](DrawTransaction& draw) {
        Report(1);
        if (!relic.IsFinished())
            return TryLevelUp(draw, relic) ? RelicUse::Success : RelicUse::Failure;
        crystals = SellCopies(relic);
        return RelicUse::Sold;
    });
    Host().RecalcStats();
    if (use == RelicUse::Sold)
        Host().ShowPopupBuyComplete({RewardEntry(GoodsType::CRYSTAL, crystals)});
    co_return use;
}

Task<> RelicCollection::LevelUpAllAsync()
{
    struct Uses
    {
        std::int64_t attempts = 0;
        std::int64_t crystals = 0;
    };
    const Uses uses = co_await Host().DrawAsync([this](DrawTransaction& draw) {
        Uses uses;
        std::int64_t surplus = 0;
        for (RelicRecord* relic : m_relics) {
            for (; relic->GetQuantity() > 0 && !relic->IsFinished(); ++uses.attempts)
                TryLevelUp(draw, *relic);
            surplus += relic->GetQuantity();
            uses.crystals += SellCopies(*relic);
        }
        Report(uses.attempts + surplus);
        return uses;
    });
    Host().RecalcStats();
    if (uses.attempts > 0)
        Host().ShowMessageSystem(GetText(TextId::RelicCopiesUsed));
    if (uses.crystals > 0)
        Host().ShowPopupBuyComplete({RewardEntry(GoodsType::CRYSTAL, uses.crystals)});
}

void RelicCollection::VisitFields(DocumentFields& document)
{
    document.Map("RelicData", [this](DocumentFields& fields) { fields.Required("CrystalReturn", m_crystalReturn); });
    document.Each("Relic", m_relics);
}

} // namespace lantern
