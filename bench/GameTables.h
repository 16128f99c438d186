// Loads the game's tables for benchmarks, and only once: players and battles of earlier benchmarks keep pointers to
// their rows.
#pragma once

#include "tables/TableManager.h"

namespace lantern {

inline void LoadTablesOnce()
{
    [[maybe_unused]] static const bool loaded = (Tables().Load(LanguageType::ENG), true);
}

} // namespace lantern
