#include "cloud/DocumentShape.h"

#include <algorithm>
#include <utility>

namespace lantern {

namespace {

constexpr int64_t HighestWhole = 1'000'000'000'000'000; // whoever reads them can add and multiply a little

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

// What one types is a single line. Others' screens have room for no more: the next lines would cover their neighbours.
bool IsLine(const std::string* text, std::size_t most)
{
    return text && text->size() <= most && text->find_first_of(std::string_view("\n\0", 2)) == std::string::npos;
}

bool IsOfKind(const Value& value, const FieldShape& shape)
{
    switch (shape.kind) {
    case FieldKind::Whole:
        return IsInRange(value.As<int64_t>(), shape.most);
    case FieldKind::Number:
        return value.AsNumber().has_value();
    case FieldKind::Flag:
        return value.As<bool>();
    case FieldKind::Text:
        return IsLine(value.As<std::string>(), shape.most);
    case FieldKind::Map:
        return value.As<Document>() && value.As<Document>()->Size() <= shape.most;
    default:
        return true;
    }
}

} // namespace

Refusal CheckShape(const Document& document, std::span<const FieldShape> shape)
{
    for (const auto& [name, value] : document) {
        const auto row = std::ranges::find_if(shape, [&](const FieldShape& field) { return Fits(field.name, name); });
        if (row == shape.end())
            return "there is no field \"" + name.substr(0, 40) + "\"";
        if (!IsOfKind(value, *row))
            return "\"" + name + "\" is too large or of another kind";
        if (const auto* map = value.As<Document>(); map && !row->inside.empty())
            if (const Refusal refusal = CheckShape(*map, row->inside))
                return refusal;
    }
    return {};
}

} // namespace lantern
