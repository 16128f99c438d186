// Texts that nobody can guess, the hashes by which they are known elsewhere, and files that only their owner reads.
#pragma once

#include <filesystem>
#include <string>
#include <string_view>

namespace lantern {

// Random letters and digits.
std::string MakeSecret(size_t length);

// SHA-256 in hexadecimal digits.
std::string HashSecret(std::string_view secret);

// The secret in the file; a fresh one is put there first when there is none. Two games that ask at once get the same.
std::string KeepSecret(const std::filesystem::path& file);

// Replaces the file as a whole. ReadSecret returns an empty text when there is none.
void WriteSecret(const std::filesystem::path& file, std::string_view secret);
std::string ReadSecret(const std::filesystem::path& file);

} // namespace lantern
