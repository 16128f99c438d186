// Records of one kind, found by id and kept in an order of their own that lists on screens follow.
//
// A record stays at one address for the whole run, however often the list is sorted or begun anew: screens keep
// pointers to records.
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
    // The record of this id, last in the order; made with `arguments` when it comes for the first time.
    template <class... Arguments>
    Record& Add(int id, Arguments&&... arguments)
    {
        std::unique_ptr<Record>& record = m_records[id];
        if (!record)
            record = std::make_unique<Record>(std::forward<Arguments>(arguments)...);
        m_order.push_back(record.get());
        return *record;
    }
    void Clear() { m_order.clear(); }

    Record* Find(int id) const
    {
        const auto found = m_records.find(id);
        return found != m_records.end() ? found->second.get() : nullptr;
    }

    // Place in the order; the number of records for an id that is not there.
    std::size_t GetPosition(int id) const { return std::ranges::find(m_order, Find(id)) - m_order.begin(); }

    // `before(one, other)`: whether one comes first. Equal ones keep their order.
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
