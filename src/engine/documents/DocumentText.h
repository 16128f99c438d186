// How values are stored: as JSON text, whose numbers say by their form whether they are whole. 2 and 2.0 stay apart,
// and every number comes back exactly as it was.
#pragma once

#include "engine/documents/Document.h"

#include <string>
#include <string_view>

namespace lantern {

// Refuses what has no text: numbers that aren't finite. Marks for deletion are never stored.
std::string WriteValue(const Value& value);

// Throws StoreError for a text that holds no value.
Value ReadValue(std::string_view text);

// The same for fields that are to be merged: null marks one to be deleted.
std::string WriteFields(const Document& fields);
Document ReadFields(std::string_view text);

} // namespace lantern
