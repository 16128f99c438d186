// How a document must look that players write for others to read: which fields it may hold, of which kind, how large.
// The rules of access keep this as tables:
//
//     constexpr FieldShape ChatLine[] = {{"S", FieldKind::Text, 300}, {"L", FieldKind::Whole}, ...};
//     constexpr FieldShape Channel[] = {{"*", FieldKind::Map, std::size(ChatLine), ChatLine}};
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
    Whole,
    Number, // whole or not
    Flag,
    Text, // of one line
    Map
};

struct FieldShape
{
    std::string_view name; // may end with a star, which stands for any letters
    FieldKind kind = FieldKind::Any;
    // Bytes of a text (three for each letter that can be typed), fields of a map; the highest whole number from 0 on.
    std::size_t most = 0;
    std::span<const FieldShape> inside = {};
};

// The first row whose name fits counts. What no row names may not be there. A refusal names the field and what it may
// be.
Refusal CheckShape(const Document& document, std::span<const FieldShape> shape);

// A name for a refusal: players may have chosen it, so it stays short and on its line.
std::string ShortenName(std::string_view name);

} // namespace lantern
