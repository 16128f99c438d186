// Serialises values of documents as JSON. 2 and 2.0 stay different, and every number is read back exactly.
#pragma once

#include "engine/documents/Document.h"

#include <string>
#include <string_view>

namespace lantern {

// Throws AccessDenied for what couldn't be read again: NaN and infinity, more than 100 nested maps, deletion markers.
std::string WriteValue(const Value& value);

// Throws ValueUnreadable for an invalid text.
Value ReadValue(std::string_view text);

// The same for fields that are to be merged, with null as the deletion marker.
std::string WriteFields(const Document& fields);
Document ReadFields(std::string_view text);

// The size of fields as stored: all limits are about this one.
inline size_t CountBytes(const Document& fields)
{
    return WriteFields(fields).size();
}

} // namespace lantern
