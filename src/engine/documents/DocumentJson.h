// How values are stored: as JSON text, whose numbers say by their form whether they are whole. 2 and 2.0 stay apart,
// and every number comes back exactly as it was.
#pragma once

#include "engine/documents/Document.h"

#include <string>
#include <string_view>

namespace lantern {

// Throws AccessDenied for what couldn't be read again: numbers that aren't finite, a hundred maps in one another, marks
// for deletion.
std::string WriteValue(const Value& value);

// Throws ValueUnreadable for a text that holds no value.
Value ReadValue(std::string_view text);

// The same for fields that are to be merged: null marks one to be deleted.
std::string WriteFields(const Document& fields);
Document ReadFields(std::string_view text);

// What fields take where they are stored. There is no other measure of their size.
inline size_t CountBytes(const Document& fields)
{
    return WriteFields(fields).size();
}

} // namespace lantern
