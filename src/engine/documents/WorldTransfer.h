// Copies a whole world from a file to a database or back: documents, accounts and open sessions, so that its players
// notice nothing.
#pragma once

#include <filesystem>
#include <functional>

namespace lantern {

// Throws while the world is in use, or when `to` holds one already. The copy is compared with the original before this
// returns. `takeAlong` copies what else belongs to the world: when it throws, nothing is copied.
void TransferWorld(
    const std::filesystem::path& from, const std::filesystem::path& to, const std::function<void()>& takeAlong = [] {});

} // namespace lantern
