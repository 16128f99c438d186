#include "tables/TableRow.h"

#include "core/GoodsInfo.h"
#include "core/LogUtil.h"

#include <algorithm>
#include <charconv>
#include <fmt/format.h>
#include <optional>
#include <type_traits>
#include <utility>

namespace lantern {

namespace {

// The content of a string cell, or the JSON of any other.
std::string ToText(const nlohmann::json& cell)
{
    return cell.is_string() ? cell.get<std::string>() : cell.dump();
}

// Refuses integers that don't fit into `Number`.
template <class Number>
std::optional<Number> ToNumber(const nlohmann::json& cell)
{
    if constexpr (std::is_floating_point_v<Number>) {
        if (cell.is_number())
            return cell.get<Number>();
    } else if (cell.is_number_unsigned()) {
        const auto number = cell.get<std::uint64_t>();
        return std::in_range<Number>(number) ? std::optional(static_cast<Number>(number)) : std::nullopt;
    } else if (cell.is_number_integer()) {
        const auto number = cell.get<std::int64_t>();
        return std::in_range<Number>(number) ? std::optional(static_cast<Number>(number)) : std::nullopt;
    }
    if (!cell.is_string())
        return std::nullopt;
    const auto& text = cell.get_ref<const std::string&>();
    Number number{};
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    return error == std::errc() && end == text.data() + text.size() ? std::optional(number) : std::nullopt;
}

} // namespace

nlohmann::json ParseTable(std::string_view table, const std::string& text)
{
    nlohmann::json rows = nlohmann::json::parse(text, nullptr, false);
    if (!rows.is_array())
        throw TableError(fmt::format("Table {} is damaged: it isn't a list of rows.", table));
    return rows;
}

TableRow::TableRow(std::string_view table, std::size_t number, const nlohmann::json& cells, bool isStrict)
    : m_table(table),
      m_number(number),
      m_cells(cells),
      m_isStrict(isStrict)
{
    if (!cells.is_object())
        Fail("", "the row isn't an object");
}

template <class Number>
Number TableRow::Convert(std::string_view column, const nlohmann::json& cell) const
{
    const auto number = ToNumber<Number>(cell);
    if (!number)
        Fail(column, fmt::format("{} isn't a {}", cell.dump(), std::is_integral_v<Number> ? "whole number" : "number"));
    return *number;
}

void TableRow::Read(std::string_view column, int& value) const
{
    value = Convert<int>(column, GetCell(column));
}

void TableRow::Read(std::string_view column, std::int64_t& value) const
{
    value = Convert<std::int64_t>(column, GetCell(column));
}

void TableRow::Read(std::string_view column, float& value) const
{
    value = Convert<float>(column, GetCell(column));
}

void TableRow::Read(std::string_view column, double& value) const
{
    value = Convert<double>(column, GetCell(column));
}

void TableRow::Read(std::string_view column, bool& value) const
{
    value = Convert<int>(column, GetCell(column)) == 1;
}

void TableRow::Read(std::string_view column, std::string& value) const
{
    value = ToText(GetCell(column));
}

void TableRow::Read(std::string_view column, std::vector<int>& values) const
{
    values.clear();
    for (const nlohmann::json& cell : GetList(column))
        values.push_back(Convert<int>(column, cell));
}

void TableRow::Read(std::string_view column, std::vector<float>& values) const
{
    values.clear();
    for (const nlohmann::json& cell : GetList(column))
        values.push_back(Convert<float>(column, cell));
}

void TableRow::Read(std::string_view column, RewardList& rewards) const
{
    rewards.clear();
    const nlohmann::json cells = GetList(column);
    std::size_t index = 0;
    const auto next = [&]() -> const nlohmann::json& {
        if (index == cells.size())
            Fail(column, "the last reward is incomplete");
        return cells[index++];
    };
    while (index < cells.size()) {
        const std::string key = ToText(next());
        const GoodsInfo* goods = FindGoodsInfo(key);
        if (!goods) // remains gold, the default
            ReportUnknown(column, key, fmt::format("reward error(str: {}, Index: {})", key, index));
        const int id = goods && goods->hasId ? Convert<int>(column, next()) : 0;
        const auto minCount = Convert<std::int64_t>(column, next());
        const auto maxCount = Convert<std::int64_t>(column, next());
        rewards.emplace_back(goods ? goods->type : GoodsType::GOLD, id, minCount, maxCount);
    }
}

void TableRow::ReadOptional(std::string_view column, std::string& value, std::string_view none) const
{
    Read(column, value);
    if (value == none)
        value.clear();
}

std::vector<float> TableRow::ReadRates() const
{
    std::vector<float> rates;
    for (const std::string_view column : {"a", "b", "c", "d", "e"})
        Read(column, rates.emplace_back());
    return rates;
}

std::int32_t TableRow::ReadMember(std::string_view column, const EnumTable& members) const
{
    const std::string name = ToText(GetCell(column));
    if (const auto number = members.FindNumber(name))
        return *number;
    Fail(column, fmt::format("unknown value {}", name));
}

std::int32_t TableRow::ReadWord(std::string_view column, const EnumTable& members, std::string_view logMessage) const
{
    const std::string word = ToText(GetCell(column));
    const bool isLowerCase = std::ranges::none_of(word, [](char letter) { return letter >= 'A' && letter <= 'Z'; });
    std::string name = word;
    for (char& letter : name)
        if (letter >= 'a' && letter <= 'z')
            letter += 'A' - 'a';
    if (const auto number = members.FindNumber(name); number && isLowerCase)
        return *number;
    ReportUnknown(column, word, fmt::format("{}{}", logMessage, GetId()));
    return 0;
}

int TableRow::GetId() const
{
    const auto id = m_cells.find("id");
    return id == m_cells.end() ? 0 : ToNumber<int>(*id).value_or(0);
}

void TableRow::Fail(std::string_view column, std::string_view problem) const
{
    std::string location = fmt::format("Table {}, row {}", m_table, m_number);
    if (m_cells.is_object() && m_cells.contains("id"))
        location += fmt::format(" (id {})", ToText(m_cells["id"]));
    if (!column.empty())
        location += fmt::format(", column {}", column);
    throw TableError(fmt::format("{}: {}.", location, problem));
}

void TableRow::ReportUnknown(std::string_view column, std::string_view word, const std::string& logMessage) const
{
    if (m_isStrict)
        Fail(column, fmt::format("unknown value {}", word));
    LogUtil::Log("{}", logMessage);
}

void TableRow::CheckUnreadColumns() const
{
    if (!m_isStrict)
        return;
    for (const auto& [column, cell] : m_cells.items())
        if (std::ranges::find(m_readColumns, column) == m_readColumns.end())
            Fail(column, "unknown column");
}

const nlohmann::json& TableRow::GetCell(std::string_view column) const
{
    const auto cell = m_cells.find(column);
    if (cell == m_cells.end())
        Fail(column, "missing");
    if (m_isStrict)
        m_readColumns.emplace_back(column);
    return *cell;
}

nlohmann::json TableRow::GetList(std::string_view column) const
{
    const nlohmann::json& cell = GetCell(column);
    nlohmann::json list =
        cell.is_string() ? nlohmann::json::parse(cell.get_ref<const std::string&>(), nullptr, false) : cell;
    if (!list.is_array())
        Fail(column, fmt::format("{} isn't a list", cell.dump()));
    return list;
}

} // namespace lantern
