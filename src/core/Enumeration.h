// Enumerations with reflection: names can be printed and parsed, and members listed. Tables, documents and preferences
// store names and numbers, so neither may ever change.
//
//     LANTERN_ENUM(SaveKind, NONE = -1, GROW, CHAR, MAX);
//
//     EnumName(SaveKind::GROW)       "GROW"
//     ParseEnum<SaveKind>("CHAR")    SaveKind::CHAR; nullopt for an unknown name
//     EnumMembers<SaveKind>()        GROW, CHAR: the real members, without NONE and MAX
//     EnumArray<SaveKind, double>    one value for each real member
#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <optional>
#include <string_view>
#include <type_traits>
#include <vector>

namespace lantern {

#define LANTERN_ENUM(Name, ...)                                                                                        \
    enum class Name : std::int32_t;                                                                                    \
    constexpr std::string_view EnumText(Name)                                                                          \
    {                                                                                                                  \
        return #__VA_ARGS__;                                                                                           \
    }                                                                                                                  \
    enum class Name : std::int32_t                                                                                     \
    {                                                                                                                  \
        __VA_ARGS__                                                                                                    \
    }

template <class E>
concept NamedEnum = std::is_enum_v<E> && requires(E member) {
    { EnumText(member) } -> std::same_as<std::string_view>;
};

template <class E>
    requires std::is_enum_v<E>
constexpr std::int32_t ToInt(E member)
{
    return static_cast<std::int32_t>(member);
}

// The members of one enumeration, read from its text.
class EnumTable
{
public:
    explicit EnumTable(std::string_view text);

    std::string_view FindName(std::int32_t number) const; // empty for a number that no member has
    std::optional<std::int32_t> FindNumber(std::string_view name) const;
    const std::vector<std::int32_t>& GetRealNumbers() const { return m_realNumbers; }

private:
    struct Member
    {
        std::string_view name;
        std::int32_t number;
    };
    std::vector<Member> m_members; // by rising number
    std::vector<std::int32_t> m_realNumbers;
};

template <NamedEnum E>
const EnumTable& GetEnumTable()
{
    static const EnumTable table(EnumText(E{}));
    return table;
}

template <NamedEnum E>
std::string_view EnumName(E member)
{
    return GetEnumTable<E>().FindName(ToInt(member));
}

template <NamedEnum E>
std::optional<E> ParseEnum(std::string_view name)
{
    if (const auto number = GetEnumTable<E>().FindNumber(name))
        return static_cast<E>(*number);
    return std::nullopt;
}

template <NamedEnum E>
const std::vector<E>& EnumMembers()
{
    static const std::vector<E> members = [] {
        std::vector<E> members;
        for (const std::int32_t number : GetEnumTable<E>().GetRealNumbers())
            members.push_back(static_cast<E>(number));
        return members;
    }();
    return members;
}

// One value for each member from 0 to MAX, found by the member. A list of values must be complete: {{1, 2, 3}}.
template <NamedEnum E, class T>
class EnumArray : public std::array<T, static_cast<std::size_t>(E::MAX)>
{
public:
    EnumArray() = default;

    template <std::size_t Count>
    constexpr EnumArray(const T (&values)[Count])
    {
        static_assert(Count == static_cast<std::size_t>(E::MAX), "there must be one value for each member");
        std::ranges::copy(values, this->begin());
    }

    T& operator[](E member) { return this->at(static_cast<std::size_t>(member)); }
    const T& operator[](E member) const { return this->at(static_cast<std::size_t>(member)); }
};

} // namespace lantern
