// Result of a random draw: the drawn cards, and which of them are new.
#pragma once

#include <vector>

namespace lantern {

class SummonResultEntry
{
public:
    SummonResultEntry(int id, int count) : m_id(id), m_count(count) {}

    int GetId() const { return m_id; }
    int GetCount() const { return m_count; }
    void SetCount(int count) { m_count = count; }

    bool operator==(const SummonResultEntry&) const = default;

private:
    int m_id;
    int m_count;
};

class SummonResultList : public std::vector<SummonResultEntry>
{
public:
    using std::vector<SummonResultEntry>::vector;

    void Count(int id); // adds one
    void SortById();    // highest first
};

struct SummonResult
{
    SummonResultList entries;
    std::vector<int> firstIds; // not owned before
    std::vector<int> newIds;   // of high rarity among them, with a reveal screen
};

} // namespace lantern
