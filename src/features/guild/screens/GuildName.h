// Which names a guild may have.
#pragma once

#include "tables/TableManager.h"

#include <optional>
#include <string>

namespace lantern {

// What is wrong with a name, founded or looked for.
std::optional<TextId> FindGuildNameFault(const std::string& name);

} // namespace lantern
