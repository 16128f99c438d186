// Schemas of the documents that players write for others to read: which fields they may hold, of which kind and size.
// The access rules keep them as tables:
//
//     constexpr FieldSchema ChatLine[] = {{"S", FieldKind::Text, 300}, {"L", FieldKind::Integer}, ...};
//     constexpr FieldSchema Channel[] = {{"*", FieldKind::Map, std::size(ChatLine), ChatLine}};
#pragma once

#include "engine/documents/DocumentRules.h"

#include <cstddef>
#include <span>
#include <string>
#include <string_view>

namespace lantern {

enum class FieldKind
{
    Any,
    Integer,
    Number, // whole or not
    Boolean,
    Text, // of one line
    Map
};

struct FieldSchema
{
    std::string_view name; // may end with a star, which stands for any letters
    FieldKind kind = FieldKind::Any;
    // The maximum: bytes of a text (up to three for each letter), fields of a map, or the value of a whole number,
    // which then can't be negative. 0 leaves whole numbers free.
    std::size_t max = 0;
    std::span<const FieldSchema> nested = {};
};

// The first row with a matching name applies. Fields that no row names are refused. The refusal names the field and its
// rule.
Refusal CheckSchema(const Document& document, std::span<const FieldSchema> schema);

// A name for a refusal: players may have chosen it, so it stays short and on its line.
std::string ShortenName(std::string_view name);

} // namespace lantern
