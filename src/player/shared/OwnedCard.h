// Base classes of collectible cards: heroes, pets and figures. The first card unlocks them; duplicates pay for
// ascension and high levels.
#pragma once

#include "core/AppTypes.h"
#include "core/FeatureTypes.h"
#include "player/PlayerRecord.h"
#include "player/shared/DocumentFields.h"
#include "player/shared/Ifrit.h"
#include "player/shared/UpgradeResult.h"

#include <cmath>
#include <cstdint>

namespace lantern {

enum class GoodsType : int; // see core/GoodsTypes.h

class OwnedCard : public PlayerRecord
{
public:
    using PlayerRecord::PlayerRecord;

    int GetId() const { return m_id; }
    virtual int GetRarity() const = 0;

    bool IsLocked() const { return m_bLocked; } // never owned yet
    void SetLocked(bool bLocked) { m_bLocked = bLocked; }
    std::int64_t GetLevel() const { return m_level; } // 0 while locked
    void SetLevel(std::int64_t level);
    std::int64_t GetQuantity() const { return m_quantity; } // cards held
    void SetQuantity(std::int64_t quantity);                // unlocks the card at level 1
    void AddQuantity(std::int64_t count); // from rewards and summons; a new card also changes the stats of the party
    double GetUsedExp() const { return m_usedExp; } // goods spent on levels
    void SetUsedExp(double exp) { m_usedExp = exp; }

protected:
    virtual SaveKind GetSaveKind() const = 0;

    // Checks and pays for an upgrade, and adds the cost to `spent`.
    UpgradeResult Buy(bool bAtMaximum, GoodsType goods, double cost, double& spent);
    void OnUpgraded(); // updates the party's stats and schedules a save

    void InitCard(int id);

    int m_id = 0;
    bool m_bLocked = true;
    std::int64_t m_level = 0;
    std::int64_t m_quantity = 0;
    double m_usedExp = 0;
};

// Heroes and pets: cards from summons, with ascension, breakthroughs of their maximum level, and an ifrit.
//
// Upgrades pay and change the record. Level-ups also schedule a save; after all others, the caller has to save.
class SummonedCard : public OwnedCard
{
public:
    using OwnedCard::OwnedCard;

    int GetTranscend() const { return m_transcend; }
    void SetTranscend(int steps) { m_transcend = steps; }
    int GetBreakThrough() const { return m_breakThrough; }
    void SetBreakThrough(int count) { m_breakThrough = count; }
    double GetUsedBreakThrough() const { return m_usedBreakThrough; }
    void SetUsedBreakThrough(double goods) { m_usedBreakThrough = goods; }
    double GetUsedIfritStone() const { return m_usedIfritStone; }
    void SetUsedIfritStone(double goods) { m_usedIfritStone = goods; }
    int GetUsedIfritBreakThrough() const { return m_usedIfritBreakThrough; } // cards
    void SetUsedIfritBreakThrough(int cards) { m_usedIfritBreakThrough = cards; }
    bool IsTopRarity() const;

    std::int64_t GetMaxLevel() const { return m_breakThrough * 5 + 50; }
    virtual int GetMaxBreakThrough() const = 0;
    bool CanBreakThrough() const { return m_level >= GetMaxLevel() && m_breakThrough < GetMaxBreakThrough(); }

    // Costs are rounded to whole numbers.
    virtual GoodsType GetLevelGoods() const = 0;                                       // currency for levels
    double GetLevelUpExpCost() const { return std::round(CalcLevelPrice()); }          // in that currency
    virtual std::int64_t GetLevelUpCardCost() const = 0;                               // and in cards
    double GetBreakThroughCost() const { return std::round(CalcBreakThroughPrice()); } // BREAKTHROUGH
    int GetTranscendCost() const;                                                      // in cards; 0 at the maximum

    UpgradeResult LevelUp();
    UpgradeResult CheckBreakThrough() const; // without paying; Done if possible
    UpgradeResult BreakThrough();
    UpgradeResult Transcend();
    // Resets to level 1 and refunds the currency spent on levels, but no cards.
    UpgradeResult ResetLevel();
    virtual double GetLevelResetCost() const; // CRYSTAL

    virtual Ifrit& GetIfrit() = 0;
    const Ifrit& GetIfrit() const { return const_cast<SummonedCard*>(this)->GetIfrit(); }
    UpgradeResult LevelUpIfrit();
    UpgradeResult BreakThroughIfrit();

protected:
    virtual double CalcLevelPrice() const = 0;
    virtual double CalcBreakThroughPrice() const = 0;
    virtual int GetTranscendForBreakThrough() const = 0; // required for the next one
    virtual void OnLevelUp() {}
    virtual void OnBreakThrough() {}
    virtual void OnTranscend() {}

    void InitCard(int id);
    void VisitCard(DocumentFields& fields);  // fields of all cards
    void VisitIfrit(DocumentFields& fields); // fields of the top rarity

    int m_transcend = 0;
    int m_breakThrough = 0;
    double m_usedBreakThrough = 0;
    double m_usedIfritStone = 0;
    int m_usedIfritBreakThrough = 0;
};

} // namespace lantern
