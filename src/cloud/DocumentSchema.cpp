#include "cloud/DocumentSchema.h"

#include <algorithm>
#include <fmt/ranges.h>
#include <ranges>
#include <utility>

namespace lantern {

namespace {

constexpr int64_t MaxInteger = 1'000'000'000'000'000; // leaves room for sums and small products

bool MatchesPattern(std::string_view pattern, std::string_view name)
{
    return pattern.ends_with('*') ? name.starts_with(pattern.substr(0, pattern.size() - 1)) : pattern == name;
}

bool IsInRange(const int64_t* number, std::size_t most)
{
    if (number && most > 0)
        return *number >= 0 && std::cmp_less_equal(*number, most);
    return number && *number >= -MaxInteger && *number <= MaxInteger;
}

// Texts that players type have a single line, since the screens have no room for more.
bool IsSingleLine(const std::string* text, std::size_t most)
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
        return IsSingleLine(value.As<std::string>(), schema.max);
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
                             : fmt::format("a whole number from {} to {}", -MaxInteger, MaxInteger);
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

// A field that breaks the schema, and the rule that it breaks.
struct Violation
{
    std::string path;
    std::string rule;
};

std::optional<Violation> FindViolation(const Document& document, std::span<const FieldSchema> schema)
{
    for (const auto& [name, value] : document) {
        const auto row =
            std::ranges::find_if(schema, [&](const FieldSchema& field) { return MatchesPattern(field.name, name); });
        std::optional<Violation> violation;
        if (row == schema.end())
            violation = {"", fmt::format("isn't known here, only {}",
                                         fmt::join(schema | std::views::transform(&FieldSchema::name), ", "))};
        else if (!IsOfKind(value, *row))
            violation = {"", "must be " + Describe(*row)};
        else if (const auto* map = value.As<Document>(); map && !row->nested.empty())
            violation = FindViolation(*map, row->nested);
        if (violation)
            return Violation{ShortenName(name) + (violation->path.empty() ? "" : ".") + violation->path,
                             std::move(violation->rule)};
    }
    return {};
}

} // namespace

std::string ShortenName(std::string_view name)
{
    constexpr std::size_t MaxLength = 40;
    if (name.size() > MaxLength) {
        name = name.substr(0, MaxLength + 1);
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
    const std::optional<Violation> violation = FindViolation(document, schema);
    return violation ? fmt::format("\"{}\" {}", violation->path, violation->rule) : Refusal();
}

} // namespace lantern
