// One row of a table file, read column by column into the members that hold it: the member's type says what the column
// may contain. Whatever doesn't fit ends the load with a TableError that names file, row and column.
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
    // Strict rows refuse what the game ignores: unknown words, and columns that it doesn't read.
    TableRow(std::string_view table, std::size_t number, const nlohmann::json& cells, bool isStrict = false);

    // Numbers may also stand there as text.
    void Read(std::string_view column, int& value) const;
    void Read(std::string_view column, std::int64_t& value) const;
    void Read(std::string_view column, float& value) const;
    void Read(std::string_view column, double& value) const;
    void Read(std::string_view column, bool& value) const; // true for 1 only
    void Read(std::string_view column, std::string& value) const;
    // Lists may also stand there as text that holds one.
    void Read(std::string_view column, std::vector<int>& values) const;
    void Read(std::string_view column, std::vector<float>& values) const;
    // ["gold", 100, 100, "char", 40001, 1, 1]: a word, for some goods an id, the least and the greatest count.
    void Read(std::string_view column, RewardList& rewards) const;
    // A member's name, exactly.
    template <NamedEnum E>
    void Read(std::string_view column, E& value) const
    {
        value = static_cast<E>(ReadMember(column, GetEnumTable<E>()));
    }

    // A member's number.
    template <NamedEnum E>
    void ReadNumber(std::string_view column, E& value) const
    {
        int number = 0;
        Read(column, number);
        value = static_cast<E>(number);
    }

    // A text in which the word `none` stands for no text.
    void ReadOptional(std::string_view column, std::string& value, std::string_view none) const;
    // A member's name in small letters. Another word is noted as `note` with the row's id and leaves 0.
    template <NamedEnum E>
    void ReadWord(std::string_view column, E& value, std::string_view note) const
    {
        value = static_cast<E>(ReadWord(column, GetEnumTable<E>(), note));
    }
    // The columns a to e: a number for each rarity.
    std::vector<float> ReadRates() const;

    int GetId() const; // column "id", 0 where there is none
    [[noreturn]] void Fail(std::string_view column, std::string_view problem) const;
    void CheckUnreadColumns() const; // once every column has been read

private:
    void Note(std::string_view column, const std::string& note) const;
    const nlohmann::json& GetCell(std::string_view column) const;
    nlohmann::json GetList(std::string_view column) const;
    std::int32_t ReadMember(std::string_view column, const EnumTable& members) const;
    std::int32_t ReadWord(std::string_view column, const EnumTable& members, std::string_view note) const;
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
