// Copies a world between an SQLite file and a PostgreSQL database: documents, accounts and open sessions.
#pragma once

#include <filesystem>
#include <functional>

namespace lantern {

// Throws while the world is in use, or if `to` contains one already. Verifies the copy. `copyRest` copies other files
// of the world; if it throws, nothing is copied.
void TransferWorld(
    const std::filesystem::path& from, const std::filesystem::path& to, const std::function<void()>& copyRest = [] {});

} // namespace lantern
