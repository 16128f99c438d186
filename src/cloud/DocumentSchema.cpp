#include "cloud/DocumentSchema.h"

#include <algorithm>
#include <fmt/ranges.h>
#include <ranges>
#include <utility>

namespace lantern {

namespace {

constexpr int64_t HighestWhole = 1'000'000'000'000'000; // leaves room for sums and small products

bool Fits(std::string_view pattern, std::string_view name)
{
    return pattern.ends_with('*') ? name.starts_with(pattern.substr(0, pattern.size() - 1)) : pattern == name;
}

bool IsInRange(const int64_t* number, std::size_t most)
{
    if (number && most > 0)
        return *number >= 0 && std::cmp_less_equal(*number, most);
    return number && *number >= -HighestWhole && *number <= HighestWhole;
}

// Texts that players type have a single line, since the screens have no room for more.
bool IsLine(const std::string* text, std::size_t most)
{
    return text && text->size() <= most && text->find_first_of(std::string_view("\n\0", 2)) == std::string::npos;
}

bool IsOfKind(const Value& value, const FieldSchema& schema)
{
    switch (schema.kind) {
    case FieldKind::Integer:
        return IsInRange(value.As<int64_t>(), schema.max);
    case FieldKind::Number:
        return value.AsNumber().has_value();
    case FieldKind::Boolean:
        return value.As<bool>();
    case FieldKind::Text:
        return IsLine(value.As<std::string>(), schema.max);
    case FieldKind::Map:
        return value.As<Document>() && value.As<Document>()->Size() <= schema.max;
    default:
        return true;
    }
}

std::string Describe(const FieldSchema& field)
{
    switch (field.kind) {
    case FieldKind::Integer:
        return field.max > 0 ? fmt::format("a whole number from 0 to {}", field.max)
                             : fmt::format("a whole number from {} to {}", -HighestWhole, HighestWhole);
    case FieldKind::Number:
        return "a number";
    case FieldKind::Boolean:
        return "true or false";
    case FieldKind::Text:
        return fmt::format("one line of at most {} bytes", field.max);
    case FieldKind::Map:
        return fmt::format("a map of at most {} fields", field.max);
    default:
        return "anything";
    }
}

// What is wrong with the field at this path.
struct Fault
{
    std::string path;
    std::string rule;
};

std::optional<Fault> FindFault(const Document& document, std::span<const FieldSchema> schema)
{
    for (const auto& [name, value] : document) {
        const auto row = std::ranges::find_if(schema, [&](const FieldSchema& field) { return Fits(field.name, name); });
        std::optional<Fault> fault;
        if (row == schema.end())
            fault = {"", fmt::format("isn't known here, only {}",
                                     fmt::join(schema | std::views::transform(&FieldSchema::name), ", "))};
        else if (!IsOfKind(value, *row))
            fault = {"", "must be " + Describe(*row)};
        else if (const auto* map = value.As<Document>(); map && !row->nested.empty())
            fault = FindFault(*map, row->nested);
        if (fault)
            return Fault{ShortenName(name) + (fault->path.empty() ? "" : ".") + fault->path, std::move(fault->rule)};
    }
    return {};
}

} // namespace

std::string ShortenName(std::string_view name)
{
    constexpr std::size_t Longest = 40;
    if (name.size() > Longest) {
        name = name.substr(0, Longest + 1);
        while (name.size() > 1 && (name.back() & 0xC0) == 0x80) // inside a letter
            name.remove_suffix(1);
        name.remove_suffix(1);
    }
    std::string text(name);
    std::ranges::replace_if(text, [](unsigned char letter) { return letter < ' ' || letter == 0x7F; }, '?');
    return text;
}

Refusal CheckSchema(const Document& document, std::span<const FieldSchema> schema)
{
    const std::optional<Fault> fault = FindFault(document, schema);
    return fault ? fmt::format("\"{}\" {}", fault->path, fault->rule) : Refusal();
}

} // namespace lantern
