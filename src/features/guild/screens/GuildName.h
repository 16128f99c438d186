// Validation of guild names.
#pragma once

#include "tables/GameText.h"

#include <optional>
#include <string>

namespace lantern {

// What is wrong with a name that is typed for a new guild or a search.
std::optional<TextId> ValidateGuildName(const std::string& name);

} // namespace lantern
