/*
 * Keeps the copies and ascensions of each hero's costumes and turns the ascensions into a bonus.
 * Init builds one list per hero from the table; lookups and VisitFields only walk these lists, so
 * it has to run before a document is loaded. Transcend spends one copy per step, and
 * RefundSpareCopies converts what is left at the maximum. Both bonus methods go by the steps
 * alone, not by the lock or the copies.
 */
#include "features/characters/CostumeCollection.h"

#include "core/constants/Growth.h"
#include "core/GoodsTypes.h"
#include "core/LogUtil.h"
#include "tables/TableManager.h"

#include <algorithm>
#include <utility>

namespace lantern {

// --- one costume ---

void CostumeData::Init(const CostumeRow& row)
{
    m_row = &row;
    m_quantity = 0;
    m_transcend = 0;
    m_bLocked = true;
}

int CostumeData::GetCharId() const
{
    return m_row->GetCharId();
}

int CostumeData::GetCostumeId() const
{
    return m_row->GetId();
}

// Only a positive quantity touches the lock, and only to open it: a costume stays unlocked after
// its last copy is spent.
void CostumeData::SetQuantity(std::int64_t quantity)
{
    m_quantity = quantity;
    if (quantity < 0)
        LogUtil::Log("nQuantity < 0");
    if (quantity > 0)
        m_bLocked = false;
}

// Each step has used up one copy, so steps and remaining copies are added: 3 copies at step 2
// count as 5.
bool CostumeData::NeedsCopies() const
{
    return m_quantity + m_transcend < GameConstants::CostumeTranscendMax;
}

// The maximum is checked first, so a finished costume reports AtMaximum even when it has no
// copies.
UpgradeResult CostumeData::Transcend()
{
    if (m_transcend >= GameConstants::CostumeTranscendMax)
        return UpgradeResult::AtMaximum;
    if (m_quantity < 1)
        return UpgradeResult::NotEnough;
    --m_quantity;
    ++m_transcend;
    return UpgradeResult::Done;
}

RewardList CostumeData::RefundSpareCopies()
{
    if (m_transcend < GameConstants::CostumeTranscendMax || m_quantity < 1)
        return {};
    // The copies are zeroed as they are read, so a second call returns an empty list instead of
    // paying twice.
    const std::int64_t copies = std::exchange(m_quantity, 0);
    return {RewardEntry(GoodsType::COSTUME_PIECE, copies * GameConstants::CostumeCraftCost)};
}

void CostumeData::VisitFields(DocumentFields& fields)
{
    fields.Required("Quantity", m_quantity);
    fields.Required("Lock", m_bLocked);
    fields.Required("Transcend", m_transcend);
}

// --- all of them ---

void CostumeCollection::Init()
{
    for (const auto& [charId, rows] : Tables().GetCostumeRows()) {
        CostumeList& costumes = m_costumes[charId];
        costumes.Clear();
        for (const CostumeRow& row : rows)
            costumes.Add(row.GetId()).Init(row);
    }
}

const CostumeCollection::CostumeList& CostumeCollection::GetCostumes(int charId) const
{
    // Shared by all heroes without costumes. It's static so that the returned reference stays
    // valid after the call.
    static const CostumeList none;
    const auto found = m_costumes.find(charId);
    return found != m_costumes.end() ? found->second : none;
}

CostumeData* CostumeCollection::FindCostume(int charId, int costumeId) const
{
    return GetCostumes(charId).Find(costumeId);
}

CostumeData* CostumeCollection::FindCostumeById(int costumeId) const
{
    for (const auto& [charId, costumes] : m_costumes)
        if (CostumeData* costume = costumes.Find(costumeId))
            return costume;
    return nullptr;
}

double CostumeCollection::GetTotalBonus() const
{
    double bonus = 0;
    for (const auto& [charId, costumes] : m_costumes)
        for (const CostumeData* costume : costumes)
            bonus += costume->GetTranscend() * GameConstants::CostumeBonusFactor;
    return bonus;
}

// bPrevious takes one step off, but not below 0, so a costume without ascensions gives 0 either
// way. An unknown costume gives 0 as well.
double CostumeCollection::GetCostumeBonus(int charId, int costumeId, bool bPrevious) const
{
    const CostumeData* costume = FindCostume(charId, costumeId);
    return costume ? std::max(0, costume->GetTranscend() - (bPrevious ? 1 : 0)) * GameConstants::CostumeBonusFactor : 0;
}

void CostumeCollection::VisitFields(DocumentFields& document)
{
    document.Map("Costume", [this](DocumentFields& fields) {
        for (const auto& [charId, costumes] : m_costumes)
            fields.Each(std::to_string(charId), costumes);
    });
}

} // namespace lantern
