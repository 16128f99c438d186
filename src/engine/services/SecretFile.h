// A random secret that lives in a file which only its owner can read.
#pragma once

#include <filesystem>
#include <string>

namespace lantern {

// The secret in the file; a fresh one is put there when there is none. Two games that ask at once get the same.
std::string LoadOrCreateSecret(const std::filesystem::path& file);

} // namespace lantern
