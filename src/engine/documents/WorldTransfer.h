// Carries a whole world over to another home, from a file to a database or back: documents, accounts and open sessions,
// so that its players notice nothing.
#pragma once

#include <filesystem>

namespace lantern {

// Nobody may use the world meanwhile. `to` must hold none yet. Everything is read again and compared before this
// returns.
void TransferWorld(const std::filesystem::path& from, const std::filesystem::path& to);

} // namespace lantern
