// Forbidden words. Chat hides them, and names that hold one are refused.
#pragma once

#include "core/AppTypes.h"

#include <string_view>
#include <vector>

namespace lantern {

// In the order in which they are looked for; none for a language without a list.
std::vector<std::string_view> GetForbiddenWords(LanguageType language);

} // namespace lantern
