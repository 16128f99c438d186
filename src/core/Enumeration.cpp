#include "core/Enumeration.h"

#include <algorithm>
#include <charconv>

namespace lantern {

namespace {

std::string_view Trim(std::string_view text)
{
    const auto first = text.find_first_not_of(" \n");
    return first == text.npos ? std::string_view() : text.substr(first, text.find_last_not_of(" \n") + 1 - first);
}

bool IsReal(std::string_view name)
{
    return name != "NONE" && name != "None" && name != "MAX" && name != "Max";
}

} // namespace

// The text reads "NONE = -1, GOLD, CRYSTAL": a member without a number follows the one before it.
EnumTable::EnumTable(std::string_view text)
{
    std::int32_t number = -1;
    while (!text.empty()) {
        const auto comma = std::min(text.find(','), text.size());
        const std::string_view member = text.substr(0, comma);
        text.remove_prefix(std::min(comma + 1, text.size()));

        ++number;
        const auto equals = member.find('=');
        if (equals != member.npos) {
            const std::string_view digits = Trim(member.substr(equals + 1));
            std::from_chars(digits.data(), digits.data() + digits.size(), number);
        }
        m_members.push_back({Trim(member.substr(0, equals)), number});
        if (IsReal(m_members.back().name))
            m_realNumbers.push_back(number);
    }
}

std::string_view EnumTable::FindName(std::int32_t number) const
{
    const auto found = std::ranges::lower_bound(m_members, number, {}, &Member::number);
    return found != m_members.end() && found->number == number ? found->name : std::string_view();
}

std::optional<std::int32_t> EnumTable::FindNumber(std::string_view name) const
{
    const auto found = std::ranges::find(m_members, name, &Member::name);
    return found != m_members.end() ? std::optional(found->number) : std::nullopt;
}

} // namespace lantern
