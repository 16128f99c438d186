// Word lists of the profanity filter. Chat masks these words, and names with one are refused.
#pragma once

#include "core/AppTypes.h"

#include <string_view>
#include <vector>

namespace lantern {

// In the order in which they are masked. Many languages have none.
std::vector<std::string_view> GetForbiddenWords(LanguageType language);

} // namespace lantern
