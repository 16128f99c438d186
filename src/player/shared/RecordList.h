// Container of records, with lookup by id and a sort order for lists on screens.
//
// Records keep their addresses for the whole run, even when the list is sorted or cleared: screens keep pointers to
// them.
#pragma once

#include "player/shared/StableSort.h"

#include <algorithm>
#include <map>
#include <memory>
#include <utility>
#include <vector>

namespace lantern {

template <class Record>
class RecordList
{
public:
    // Appends the record with this id, which is created with `arguments` at the first call.
    template <class... Arguments>
    Record& Add(int id, Arguments&&... arguments)
    {
        std::unique_ptr<Record>& record = m_records[id];
        if (!record)
            record = std::make_unique<Record>(std::forward<Arguments>(arguments)...);
        m_order.push_back(record.get());
        return *record;
    }
    void Clear() { m_order.clear(); } // empties the order; Find still returns the records

    Record* Find(int id) const
    {
        const auto found = m_records.find(id);
        return found != m_records.end() ? found->second.get() : nullptr;
    }

    // Index in the order; size() for an unknown id.
    std::size_t GetPosition(int id) const { return std::ranges::find(m_order, Find(id)) - m_order.begin(); }

    // `before(one, other)`: whether one comes first. Stable.
    template <class Before>
    void Sort(Before before)
    {
        StableSort(m_order, [&before](const Record* one, const Record* other) { return before(*one, *other); });
    }

    const std::vector<Record*>& GetOrder() const { return m_order; }
    auto begin() const { return m_order.begin(); }
    auto end() const { return m_order.end(); }
    std::size_t size() const { return m_order.size(); }

private:
    std::map<int, std::unique_ptr<Record>> m_records;
    std::vector<Record*> m_order;
};

} // namespace lantern
