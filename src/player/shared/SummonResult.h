// What a draw gave.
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

    void Count(int id); // one more of these
    void SortById();    // highest first
};

struct SummonResult
{
    SummonResultList entries;
    std::vector<int> firstIds; // never owned before
    std::vector<int> newIds;   // those of high rarity among them: they get a screen of their own
};

} // namespace lantern
