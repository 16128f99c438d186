// A random secret in a file that only its owner can read.
#pragma once

#include <filesystem>
#include <string>

namespace lantern {

// Creates the file if it is missing. Two games that do so at the same time get the same secret.
std::string LoadOrCreateSecret(const std::filesystem::path& file);

} // namespace lantern
