/*
 * Turns an enumeration's text into a table that finds names by number and numbers by name.
 */
#include "core/Enumeration.h"

#include "core/DenseEnumIndex.h"

#include <algorithm>

namespace lantern {

EnumTable::EnumTable(std::string_view text)
{
    VisitEnumMembers(text, [this](std::string_view name, std::int32_t number, bool isReal) {
        // The name is a view into text, which must therefore outlive the table; LANTERN_ENUM
        // supplies a literal.
        m_members.push_back({name, number});
        if (isReal)
            m_realNumbers.push_back(number);
    });
}

std::string_view EnumTable::FindName(std::int32_t number) const
{
    // The binary search relies on members being declared by rising number.
    const auto found = std::ranges::lower_bound(m_members, number, {}, &Member::number);
    return found != m_members.end() && found->number == number ? found->name : std::string_view();
}

std::optional<std::int32_t> EnumTable::FindNumber(std::string_view name) const
{
    const auto found = std::ranges::find(m_members, name, &Member::name);
    return found != m_members.end() ? std::optional(found->number) : std::nullopt;
}

} // namespace lantern
