// Deserializes one row of a table file, column by column. The type of the member decides what the column may contain.
// Any other content throws a TableError that names table, row and column.
//
//     void PetData::Read(const TableRow& row)
//     {
//         row.Read("id", m_nId);
//         row.Read("stattype", m_eStatType);
//     }
#pragma once

#include "core/Enumeration.h"
#include "core/Reward.h"

#include <cstdint>
#include <fmt/format.h>
#include <nlohmann/json.hpp>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

namespace lantern {

class TableError : public std::runtime_error
{
public:
    using std::runtime_error::runtime_error;
};

class TableRow
{
public:
    // Strict rows also refuse unknown words and columns, which the game ignores.
    TableRow(std::string_view table, std::size_t number, const nlohmann::json& cells, bool isStrict = false);

    // Also accepts numbers as text.
    void Read(std::string_view column, int& value) const;
    void Read(std::string_view column, std::int64_t& value) const;
    void Read(std::string_view column, float& value) const;
    void Read(std::string_view column, double& value) const;
    void Read(std::string_view column, bool& value) const; // true for 1 only
    void Read(std::string_view column, std::string& value) const;
    // Also accepts lists as JSON text.
    void Read(std::string_view column, std::vector<int>& values) const;
    void Read(std::string_view column, std::vector<float>& values) const;
    // ["gold", 100, 100, "char", 40001, 1, 1]: key of the goods, id (for some goods), minimum and maximum count.
    void Read(std::string_view column, RewardList& rewards) const;
    // An enumeration member by its exact name.
    template <NamedEnum E>
    void Read(std::string_view column, E& value) const
    {
        value = static_cast<E>(ReadMember(column, GetEnumTable<E>()));
    }

    // An enumeration member by its number.
    template <NamedEnum E>
    void ReadNumber(std::string_view column, E& value) const
    {
        int number = 0;
        Read(column, number);
        value = static_cast<E>(number);
    }

    // A text; empty if the cell contains `none`.
    void ReadOptional(std::string_view column, std::string& value, std::string_view none) const;
    // An enumeration member by its name in lower case. Any other word sets 0 and logs `logMessage` with the row's id.
    template <NamedEnum E>
    void ReadWord(std::string_view column, E& value, std::string_view logMessage) const
    {
        value = static_cast<E>(ReadWord(column, GetEnumTable<E>(), logMessage));
    }
    // The columns a to e: one rate for each rarity.
    std::vector<float> ReadRates() const;

    int GetId() const; // column "id"; 0 if missing
    [[noreturn]] void Fail(std::string_view column, std::string_view problem) const;
    // Only logs an unknown word, which the game ignores. Strict rows fail.
    void ReportUnknown(std::string_view column, std::string_view word, const std::string& logMessage) const;
    void CheckUnreadColumns() const; // call it after reading all columns

private:
    const nlohmann::json& GetCell(std::string_view column) const;
    nlohmann::json GetList(std::string_view column) const;
    std::int32_t ReadMember(std::string_view column, const EnumTable& members) const;
    std::int32_t ReadWord(std::string_view column, const EnumTable& members, std::string_view logMessage) const;
    template <class Number>
    Number Convert(std::string_view column, const nlohmann::json& cell) const;

    std::string_view m_table;
    std::size_t m_number;
    const nlohmann::json& m_cells;
    bool m_isStrict;
    mutable std::vector<std::string> m_readColumns;
};

// The rows of a table's JSON text, in the order of the file.
nlohmann::json ParseTable(std::string_view table, const std::string& text);

} // namespace lantern
