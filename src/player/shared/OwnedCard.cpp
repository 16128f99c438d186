/*
 * Keeps the state of a player's cards and carries out their upgrades: levels, transcending,
 * breakthroughs and those of the Ifrit. An upgrade checks its conditions first, then pays, raises
 * its counter and calls a hook or the host; a refusal returns the reason before anything has
 * changed. Goods spent are summed in counters that are saved with the card, and ResetLevel refunds
 * one of them. A card starts locked and at level 0 until a quantity above 0 arrives.
 */
#include "player/shared/OwnedCard.h"

#include "core/constants/Growth.h"
#include "core/constants/Party.h"
#include "core/LogUtil.h"
#include "features/events/StoryProgress.h"
#include "player/PlayerData.h"
#include "player/PlayerHost.h"
#include "player/PlayerProfile.h"
#include "tables/TableManager.h"

namespace lantern {

// --- OwnedCard ---

void OwnedCard::InitCard(int id)
{
    m_id = id;
    m_bLocked = true;
    m_level = 0;
    m_quantity = 0;
    m_usedExp = 0;
}

void OwnedCard::SetLevel(std::int64_t level)
{
    m_level = level;
    if (level < 0)
        LogUtil::Log("nLevel < 0");
}

// The first copy unlocks the card and lifts it to level 1. A later quantity of 0 doesn't lock it
// again, so upgrades may use up the spare copies.
void OwnedCard::SetQuantity(std::int64_t quantity)
{
    m_quantity = quantity;
    if (quantity < 0)
        LogUtil::Log("nQuantity < 0");
    if (quantity < 1)
        return;
    m_bLocked = false;
    if (m_level < 1)
        SetLevel(1);
}

void OwnedCard::AddQuantity(std::int64_t count)
{
    // Remembered before SetQuantity, which may unlock the card: the stats are recalculated for a
    // new card, not for further copies.
    const bool bNew = m_bLocked;
    SetQuantity(m_quantity + count);
    if (bNew && !m_bLocked)
        Host().RecalcStats();
}

// Charges the goods at once, so callers must make their own checks before. The order of the checks
// decides which reason is reported. The cost is also added to the caller's running total.
UpgradeResult OwnedCard::Buy(bool bAtMaximum, GoodsType goods, double cost, double& spent)
{
    if (m_bLocked)
        return UpgradeResult::Locked;
    if (bAtMaximum)
        return UpgradeResult::AtMaximum;
    if (Player().Profile().GetGoods(goods) < cost)
        return UpgradeResult::NotEnough;
    Player().Profile().AddGoods(goods, -cost);
    spent += cost;
    return UpgradeResult::Done;
}

void OwnedCard::OnUpgraded()
{
    Host().RecalcStats();
    Host().ScheduleSave(GetSaveKind());
}

// --- SummonedCard ---

void SummonedCard::InitCard(int id)
{
    OwnedCard::InitCard(id);
    m_transcend = 0;
    m_breakThrough = 0;
    m_usedBreakThrough = 0;
    m_usedIfritStone = 0;
    m_usedIfritBreakThrough = 0;
    // The Ifrit must already exist when this is called.
    GetIfrit().Init();
}

bool SummonedCard::IsTopRarity() const
{
    return GetRarity() >= GameConstants::TopRarity;
}

// The cost is 0 at the maximum, but Transcend refuses there first, so it doesn't take that for a
// free step.
int SummonedCard::GetTranscendCost() const
{
    return m_transcend < GameConstants::CharTranscendMax ? Tables().GetTranscendCost(GetRarity(), m_transcend) : 0;
}

UpgradeResult SummonedCard::LevelUp()
{
    const std::int64_t cardCost = GetLevelUpCardCost();
    const bool bAtMaximum = m_level >= GetMaxLevel();
    // Has to come before Buy, which would already take the goods. Locked cards and those at the
    // maximum pass through, so that Buy reports these reasons rather than a lack of copies.
    if (!m_bLocked && !bAtMaximum && m_quantity < cardCost)
        return UpgradeResult::NotEnough;
    const UpgradeResult result = Buy(bAtMaximum, GetLevelGoods(), GetLevelUpExpCost(), m_usedExp);
    if (result != UpgradeResult::Done)
        return result;
    m_quantity -= cardCost;
    SetLevel(m_level + 1);
    OnLevelUp();
    OnUpgraded();
    return result;
}

double SummonedCard::GetLevelResetCost() const
{
    return GameConstants::ResetCostCrystal;
}

UpgradeResult SummonedCard::ResetLevel()
{
    const UpgradeResult result = Player().Profile().RefundForCrystals(GetLevelGoods(), m_usedExp, GetLevelResetCost());
    if (result != UpgradeResult::Done)
        return result;
    // Cleared after the refund, or the next reset would pay the same amount again. The copies
    // spent on levels aren't given back here.
    m_usedExp = 0;
    SetLevel(1);
    Host().RecalcStats();
    return result;
}

// Spends nothing, so it can be asked in advance; BreakThrough repeats it before paying.
UpgradeResult SummonedCard::CheckBreakThrough() const
{
    if (m_breakThrough >= GetMaxBreakThrough())
        return UpgradeResult::AtMaximum;
    if (m_transcend < GetTranscendForBreakThrough())
        return UpgradeResult::NeedsTranscend;
    if (Player().Profile().GetGoods(GoodsType::BREAKTHROUGH) < GetBreakThroughCost())
        return UpgradeResult::NotEnough;
    return UpgradeResult::Done;
}

UpgradeResult SummonedCard::BreakThrough()
{
    if (const UpgradeResult problem = CheckBreakThrough(); problem != UpgradeResult::Done)
        return problem;
    const double cost = GetBreakThroughCost();
    Player().Profile().AddGoods(GoodsType::BREAKTHROUGH, -cost);
    m_usedBreakThrough += cost;
    ++m_breakThrough;
    OnBreakThrough();
    return UpgradeResult::Done;
}

UpgradeResult SummonedCard::Transcend()
{
    if (m_transcend >= GameConstants::CharTranscendMax)
        return UpgradeResult::AtMaximum;
    // Read before the counter rises, because the cost depends on it.
    const int cost = GetTranscendCost();
    if (m_quantity < cost)
        return UpgradeResult::NotEnough;
    m_quantity -= cost;
    ++m_transcend;
    OnTranscend();
    Host().RecalcStats();
    return UpgradeResult::Done;
}

UpgradeResult SummonedCard::LevelUpIfrit()
{
    Ifrit& ifrit = GetIfrit();
    const UpgradeResult result =
        Buy(ifrit.GetLevel() >= ifrit.GetMaxLevel(), GoodsType::IFRIT, ifrit.GetLevelUpCost(), m_usedIfritStone);
    if (result != UpgradeResult::Done)
        return result;
    ifrit.SetLevel(ifrit.GetLevel() + 1);
    Player().Story().AddProgress(StoryProgressType::IFRIT_LEVELUP, 1);
    OnUpgraded();
    return result;
}

UpgradeResult SummonedCard::BreakThroughIfrit()
{
    Ifrit& ifrit = GetIfrit();
    // The tier follows from the Ifrit's level: at level 100 it is 6, so the breakthrough takes 6
    // copies.
    const int cards = ifrit.GetTier();
    if (ifrit.GetBreakThrough() >= Ifrit::GetMaxBreakThrough())
        return UpgradeResult::AtMaximum;
    if (m_quantity < cards)
        return UpgradeResult::NotEnough;
    m_quantity -= cards;
    m_usedIfritBreakThrough += cards;
    ifrit.SetBreakThrough(ifrit.GetBreakThrough() + 1);
    return UpgradeResult::Done;
}

void SummonedCard::VisitCard(DocumentFields& fields)
{
    fields.Required("Level", m_level);
    // Loaded after the level, since the setter lifts a level below 1: a document with level 0 and
    // quantity 3 loads as level 1.
    fields.Required("Quantity", m_quantity, [this](std::int64_t quantity) { SetQuantity(quantity); });
    fields.Required("Lock", m_bLocked); // after the quantity, which unlocks
    fields.Required("Transcend", m_transcend);
    fields.Optional("BreakThrough", m_breakThrough);
    fields.Optional("UsedBreakThrough", m_usedBreakThrough);
    fields.Required("UsedEXP", m_usedExp);
}

void SummonedCard::VisitIfrit(DocumentFields& fields)
{
    // True while writing, so the section is always saved. Loading a document without the map
    // leaves the Ifrit and both counters as they are.
    if (!fields.Holds("Ifrit"))
        return;
    fields.Optional("UsedIfritStone", m_usedIfritStone);
    fields.Optional("UsedIfritBreakThrough", m_usedIfritBreakThrough);
    fields.Map("Ifrit", [this](DocumentFields& ifrit) { GetIfrit().VisitFields(ifrit); });
}

} // namespace lantern
