// Wildcards in names of documents and fields: one star may stand for any characters.
#pragma once

#include "engine/documents/DocumentTransaction.h"

#include <string_view>

namespace lantern {

inline bool Matches(std::string_view pattern, std::string_view text)
{
    const size_t star = pattern.find('*');
    if (star == std::string_view::npos)
        return pattern == text;
    return text.size() + 1 >= pattern.size() && text.starts_with(pattern.substr(0, star)) &&
           text.ends_with(pattern.substr(star + 1));
}

inline bool Matches(const DocumentReference& pattern, const DocumentReference& document)
{
    return Matches(pattern.collection, document.collection) && Matches(pattern.id, document.id);
}

} // namespace lantern
