// Costumes for heroes. Wearing one only changes the appearance; each ascension of one gives all heroes a bonus.
#pragma once

#include "core/Reward.h"
#include "player/PlayerRecord.h"
#include "player/shared/DocumentFields.h"
#include "player/shared/RecordList.h"
#include "player/shared/UpgradeResult.h"

#include <cstdint>
#include <map>

namespace lantern {

class CostumeRow;

class CostumeData
{
public:
    void Init(const CostumeRow& row);

    const CostumeRow& GetRow() const { return *m_row; }
    int GetCharId() const;
    int GetCostumeId() const;
    int GetId() const { return GetCostumeId(); }
    std::int64_t GetQuantity() const { return m_quantity; } // number of copies
    void SetQuantity(std::int64_t quantity);                // the first one unlocks it
    void AddQuantity(std::int64_t count) { SetQuantity(m_quantity + count); }
    int GetTranscend() const { return m_transcend; }
    void SetTranscend(int steps) { m_transcend = steps; }
    bool IsLocked() const { return m_bLocked; }
    void SetLocked(bool bLocked) { m_bLocked = bLocked; }

    bool NeedsCopies() const; // false when there are enough copies for all ascensions
    UpgradeResult Transcend();
    RewardList RefundSpareCopies(); // exchanges copies left after the last ascension for costume pieces

    void VisitFields(DocumentFields& fields);

private:
    const CostumeRow* m_row = nullptr;
    std::int64_t m_quantity = 0;
    int m_transcend = 0;
    bool m_bLocked = true;
};

class CostumeCollection : public PlayerRecord
{
public:
    using PlayerRecord::PlayerRecord;
    using CostumeList = RecordList<CostumeData>;

    void Init();

    const CostumeList& GetCostumes(int charId) const; // of one hero
    CostumeData* FindCostume(int charId, int costumeId) const;
    CostumeData* FindCostumeById(int costumeId) const;

    double GetTotalBonus() const; // per cent; for attack, defense, HP and HP recovery of all heroes
    double GetCostumeBonus(int charId, int costumeId,
                           bool bPrevious) const; // share of one costume, now or before its last ascension

    void VisitFields(DocumentFields& document);

private:
    std::map<int, CostumeList> m_costumes; // by hero
};

} // namespace lantern
