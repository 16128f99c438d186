// Rewards of quests, stages, mails and products: goods with a fixed or random amount.
#pragma once

#include <cstdint>
#include <vector>

namespace lantern {

enum class GoodsType : int; // see core/GoodsTypes.h

class RewardEntry
{
public:
    RewardEntry() = default;
    RewardEntry(GoodsType type, int id, std::int64_t minCount, std::int64_t maxCount)
        : m_eGoodsType(type),
          m_nGoodsID(id),
          m_nMinCount(minCount),
          m_nMaxCount(maxCount)
    {
    }
    RewardEntry(GoodsType type, std::int64_t count) : RewardEntry(type, 0, count, count) {}

    GoodsType GetGoodsType() const { return m_eGoodsType; }
    int GetGoodsId() const { return m_nGoodsID; } // of the hero, pet, pass ...; 0 for goods without ids
    int GetRefId() const { return m_nRefID; }     // the drawn clover; else 0
    std::int64_t GetMinCount() const { return m_nMinCount; }
    std::int64_t GetMaxCount() const { return m_nMaxCount; }

    void SetGoodsType(GoodsType type) { m_eGoodsType = type; }
    void SetGoodsId(int id) { m_nGoodsID = id; }
    void SetRefId(int id) { m_nRefID = id; }
    void SetMinCount(std::int64_t count) { m_nMinCount = count; }
    void SetMaxCount(std::int64_t count) { m_nMaxCount = count; }

    // A random amount between minimum and maximum.
    std::int64_t RollCount() const;

    bool operator==(const RewardEntry&) const = default;

private:
    GoodsType m_eGoodsType{}; // GOLD
    int m_nGoodsID = 0;
    int m_nRefID = 0;
    std::int64_t m_nMinCount = 0;
    std::int64_t m_nMaxCount = 0;
};

class RewardList : public std::vector<RewardEntry>
{
public:
    using std::vector<RewardEntry>::vector;

    // The same rewards with rolled amounts, without those of zero or less.
    RewardList CopyPositive() const;
};

} // namespace lantern
