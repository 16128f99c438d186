// The tables for measurements that need them. They are loaded once: players and battles of an earlier measurement hold
// on to their rows.
#pragma once

#include "tables/TableManager.h"

namespace lantern {

inline void LoadTablesOnce()
{
    [[maybe_unused]] static const bool loaded = (Tables().Load(LanguageType::ENG), true);
}

} // namespace lantern
