// What is owned by its cards: heroes, pets, figures. The first card makes it the player's own; more of them pay for
// ascension and high levels.
#pragma once

#include "core/AppTypes.h"
#include "core/FeatureTypes.h"
#include "core/GoodsTypes.h"
#include "player/PlayerRecord.h"
#include "player/shared/DocumentFields.h"
#include "player/shared/Ifrit.h"
#include "player/shared/UpgradeResult.h"

#include <cmath>
#include <cstdint>

namespace lantern {

class OwnedCard : public PlayerRecord
{
public:
    using PlayerRecord::PlayerRecord;

    int GetId() const { return m_id; }
    virtual int GetRarity() const = 0;

    bool IsLocked() const { return m_bLocked; } // never owned yet
    void SetLocked(bool bLocked) { m_bLocked = bLocked; }
    std::int64_t GetLevel() const { return m_level; } // 0 until it is owned
    void SetLevel(std::int64_t level);
    std::int64_t GetQuantity() const { return m_quantity; } // cards held
    void SetQuantity(std::int64_t quantity);                // the first ones unlock it at level 1
    void AddQuantity(std::int64_t count); // cards that the player gets: a new one makes the whole party stronger
    double GetUsedExp() const { return m_usedExp; } // goods spent on levels
    void SetUsedExp(double exp) { m_usedExp = exp; }

protected:
    virtual SaveKind GetSaveKind() const = 0;

    // Pays for an upgrade of an owned card, when it can be made, and adds the price to what was `spent` on it.
    UpgradeResult Buy(bool bAtMaximum, GoodsType goods, double cost, double& spent);
    void OnUpgraded(); // stats have changed: updates the party and schedules a save

    void InitCard(int id);

    int m_id = 0;
    bool m_bLocked = true;
    std::int64_t m_level = 0;
    std::int64_t m_quantity = 0;
    double m_usedExp = 0;
};

// Heroes and pets: cards that come from summons, ascend, break through their highest level and have an ifrit.
//
// The upgrades pay and change the record. A level schedules its save by itself; after the others, which are rare, the
// caller awaits one.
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

    // Prices are whole numbers, whatever their formulas leave behind the point.
    virtual GoodsType GetLevelGoods() const = 0;                                       // pay for levels
    double GetLevelUpExpCost() const { return std::round(CalcLevelPrice()); }          // of them for the next level
    virtual std::int64_t GetLevelUpCardCost() const = 0;                               // and cards
    double GetBreakThroughCost() const { return std::round(CalcBreakThroughPrice()); } // BREAKTHROUGH
    int GetTranscendCost() const; // cards for the next step; 0 after the last one

    UpgradeResult LevelUp();
    UpgradeResult CheckBreakThrough() const; // what stands in the way, before the player is asked
    UpgradeResult BreakThrough();
    UpgradeResult Transcend();
    // Back to level 1. All that was spent on levels comes back, but no cards.
    UpgradeResult ResetLevel();
    virtual double GetLevelResetCost() const; // CRYSTAL

    virtual Ifrit& GetIfrit() = 0;
    const Ifrit& GetIfrit() const { return const_cast<SummonedCard*>(this)->GetIfrit(); }
    UpgradeResult LevelUpIfrit();
    UpgradeResult BreakThroughIfrit();

protected:
    virtual double CalcLevelPrice() const = 0;
    virtual double CalcBreakThroughPrice() const = 0;
    virtual int GetTranscendForBreakThrough() const = 0; // steps that the next one needs
    virtual void OnLevelUp() {}
    virtual void OnBreakThrough() {}

    void InitCard(int id);
    void VisitCard(DocumentFields& fields);  // what all have
    void VisitIfrit(DocumentFields& fields); // what the top rarity has

    int m_transcend = 0;
    int m_breakThrough = 0;
    double m_usedBreakThrough = 0;
    double m_usedIfritStone = 0;
    int m_usedIfritBreakThrough = 0;
};

} // namespace lantern
