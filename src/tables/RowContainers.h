// Containers for table rows in the order of the file: a list, a map by unique key, or lists grouped by key.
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
const Row& GetMissingRow(Key key, std::string_view logMessage)
{
    static const Row empty;
    if (!logMessage.empty())
        LogUtil::Log("{}{}", logMessage, static_cast<int>(key));
    return empty;
}

// Rows with unique keys.
template <class Key, class Row>
class RowMap
{
public:
    // False for a duplicate key.
    bool Add(Key key, Row row)
    {
        if (!m_indexes.try_emplace(key, m_rows.size()).second)
            return false;
        m_rows.push_back(std::move(row));
        return true;
    }

    const Row* Find(Key key) const
    {
        const auto index = m_indexes.find(key);
        return index != m_indexes.end() ? &m_rows[index->second] : nullptr;
    }
    auto begin() const { return m_rows.begin(); }
    auto end() const { return m_rows.end(); }
    std::size_t size() const { return m_rows.size(); }
    bool empty() const { return m_rows.empty(); }

private:
    std::vector<Row> m_rows;
    std::unordered_map<Key, std::size_t> m_indexes;
};

// Rows grouped by a common key.
template <class Key, class Row>
class RowGroups
{
public:
    TableRows<Row>& operator[](Key key) { return m_groups[key]; }

    // Empty for an unknown key.
    const TableRows<Row>& Find(Key key) const
    {
        static const TableRows<Row> none;
        const auto group = m_groups.find(key);
        return group != m_groups.end() ? group->second : none;
    }
    // Iterates over pairs of key and rows, sorted by key.
    auto begin() const { return m_groups.begin(); }
    auto end() const { return m_groups.end(); }

private:
    std::map<Key, TableRows<Row>> m_groups;
};

// The row with this key or index. If missing, returns an empty row and logs `logMessage` with the key.
template <class Key, class Row>
const Row& GetRow(const RowMap<Key, Row>& rows, Key key, std::string_view logMessage = {})
{
    const Row* row = rows.Find(key);
    return row ? *row : GetMissingRow<Row>(key, logMessage);
}

template <class Row>
const Row& GetRow(const TableRows<Row>& rows, int index, std::string_view logMessage = {})
{
    return index >= 0 && index < static_cast<int>(rows.size()) ? rows[index] : GetMissingRow<Row>(index, logMessage);
}

} // namespace lantern
