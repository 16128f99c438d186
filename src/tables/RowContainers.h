// How a table keeps its rows: in the order of the file, in one list, by a key, or in one list for each group.
#pragma once

#include "core/LogUtil.h"

#include <cstddef>
#include <map>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <vector>

namespace lantern {

template <class Row>
using TableRows = std::vector<Row>;

template <class Row, class Key>
const Row& GetMissingRow(Key key, std::string_view note)
{
    static const Row empty;
    if (!note.empty())
        LogUtil::Log("{}{}", note, static_cast<int>(key));
    return empty;
}

// Each row has a key of its own.
template <class Key, class Row>
class RowMap
{
public:
    // False when a row with this key is there already.
    bool Add(Key key, Row row)
    {
        if (!m_places.try_emplace(key, m_rows.size()).second)
            return false;
        m_rows.push_back(std::move(row));
        return true;
    }

    const Row* Find(Key key) const
    {
        const auto place = m_places.find(key);
        return place != m_places.end() ? &m_rows[place->second] : nullptr;
    }
    auto begin() const { return m_rows.begin(); }
    auto end() const { return m_rows.end(); }
    std::size_t size() const { return m_rows.size(); }
    bool empty() const { return m_rows.empty(); }

private:
    std::vector<Row> m_rows;
    std::unordered_map<Key, std::size_t> m_places;
};

// Rows that share a key stand together.
template <class Key, class Row>
class RowGroups
{
public:
    TableRows<Row>& operator[](Key key) { return m_groups[key]; }

    // An empty list when nothing has the key.
    const TableRows<Row>& Find(Key key) const
    {
        static const TableRows<Row> none;
        const auto group = m_groups.find(key);
        return group != m_groups.end() ? group->second : none;
    }
    // Pairs of a key and its rows, by rising key.
    auto begin() const { return m_groups.begin(); }
    auto end() const { return m_groups.end(); }

private:
    std::map<Key, TableRows<Row>> m_groups;
};

// The row with this key or at this place. Where there is none: an empty row, and `note` with the key in the log.
template <class Key, class Row>
const Row& GetRow(const RowMap<Key, Row>& rows, Key key, std::string_view note = {})
{
    const Row* row = rows.Find(key);
    return row ? *row : GetMissingRow<Row>(key, note);
}

template <class Row>
const Row& GetRow(const TableRows<Row>& rows, int place, std::string_view note = {})
{
    return place >= 0 && place < static_cast<int>(rows.size()) ? rows[place] : GetMissingRow<Row>(place, note);
}

} // namespace lantern
