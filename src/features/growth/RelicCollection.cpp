#include "features/growth/RelicCollection.h"

#include "core/GameConstants.h"
#include "core/LogUtil.h"
#include "core/Random.h"
#include "features/events/QuestProgressBook.h"
#include "features/events/StoryProgress.h"
#include "player/PlayerData.h"
#include "player/PlayerHost.h"
#include "player/PlayerProfile.h"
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

Task<> RelicCollection::LevelUpAllAsync()
{
    std::int64_t attempts = 0;
    std::int64_t surplus = 0;
    for (RelicRecord* relic : m_relics) {
        for (; relic->GetQuantity() > 0 && relic->GetLevel() < relic->GetRow().GetLevelMax(); ++attempts) {
            relic->SetQuantity(relic->GetQuantity() - 1);
            if (Random::Get().NextInt(0, 100) < relic->GetSuccessRate())
                relic->SetLevel(relic->GetLevel() + 1);
        }
        surplus += relic->GetQuantity();
        relic->SetQuantity(0);
    }
    Player().Quests().AddQuestProgress(QuestProgressKind::RELIC_LEVELUP, attempts + surplus);
    Player().Story().AddProgress(StoryProgressType::RELIC_LEVELUP, attempts + surplus);
    const std::int64_t crystals = surplus * GameConstants::RelicCopyCrystal;
    Player().Profile().AddGoods(GoodsType::CRYSTAL, static_cast<double>(crystals));
    m_crystalReturn += crystals;

    co_await Host().SaveAsync(UserPart::RELICS);
    Host().RefreshScreen(PopupId::UIPopupGrow);
    Host().RecalcStats();
    if (attempts > 0)
        Host().ShowMessageSystem(GetText(TextId::RelicCopiesUsed));
    if (crystals > 0)
        Host().ShowPopupBuyComplete({RewardEntry(GoodsType::CRYSTAL, crystals)});
}

void RelicCollection::VisitFields(DocumentFields& document)
{
    document.Map("RelicData", [this](DocumentFields& fields) { fields.Required("CrystalReturn", m_crystalReturn); });
    document.Each("Relic", m_relics);
}

} // namespace lantern
