// Carries a whole world over to another home, from a file to a database or back: documents, accounts and open sessions,
// so that its players notice nothing.
#pragma once

#include <filesystem>
#include <functional>

namespace lantern {

// Refuses while somebody is in the world. `to` must hold none yet. Everything is read again and compared before this
// returns. `takeAlong` brings what else belongs to the world: when it throws, nothing was carried.
void TransferWorld(
    const std::filesystem::path& from, const std::filesystem::path& to, const std::function<void()>& takeAlong = [] {});

} // namespace lantern
