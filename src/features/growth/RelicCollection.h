// Relics give all heroes bonuses. Each copy of a relic is one attempt to raise its level; at the maximum, copies are
// sold.
#pragma once

#include "core/StatTypes.h"
#include "engine/async/Task.h"
#include "player/PlayerRecord.h"
#include "player/shared/DocumentFields.h"
#include "player/shared/RecordList.h"

#include <cstdint>
#include <string>

namespace lantern {

class DrawTransaction;
class RelicRow;

class RelicRecord
{
public:
    void Init(const RelicRow& row);

    int GetId() const;
    const RelicRow& GetRow() const { return *m_row; }
    std::int64_t GetLevel() const { return m_level; }
    void SetLevel(std::int64_t level);
    std::int64_t GetQuantity() const { return m_quantity; } // copies held
    void SetQuantity(std::int64_t quantity);
    void AddQuantity(std::int64_t count) { SetQuantity(m_quantity + count); }
    bool IsFinished() const;

    float GetValue() const; // per cent
    float GetNextValue() const;
    std::int64_t GetSuccessRate() const; // per cent
    std::string GetIconName() const;
    std::string GetRarityFrame() const;

    void VisitFields(DocumentFields& fields);

private:
    const RelicRow* m_row = nullptr;
    std::int64_t m_level = 0;
    std::int64_t m_quantity = 0;
};

// Result of using a copy.
enum class RelicUse
{
    None, // no copies left
    Success,
    Failure,
    Sold
};

class RelicCollection : public PlayerRecord
{
public:
    using PlayerRecord::PlayerRecord;

    void Init();

    const RecordList<RelicRecord>& GetRelics(RelicType /*type*/ = RelicType::RELIC) const { return m_relics; }
    RelicRecord* FindRelic(int id) const { return m_relics.Find(id); }
    std::int64_t GetCrystalReturn() const { return m_crystalReturn; } // total paid for surplus copies
    void SetCrystalReturn(std::int64_t crystals) { m_crystalReturn = crystals; }

    float SumRelicValue(RelicEffectType effect) const; // per cent
    bool CanLevelUpAny() const;
    // Uses one copy. If the relic is finished, exchanges all its copies for crystals.
    Task<RelicUse> UseCopyAsync(RelicRecord& relic);
    // Uses every copy of every relic.
    Task<> LevelUpAllAsync();

    void VisitFields(DocumentFields& document);

private:
    static bool TryLevelUp(DrawTransaction& draw, RelicRecord& relic);
    std::int64_t SellCopies(RelicRecord& relic); // returns the crystals, which the player has got
    void Report(std::int64_t copies);

    RecordList<RelicRecord> m_relics;
    std::int64_t m_crystalReturn = 0;
};

} // namespace lantern
