// Decrypts the shipped table files: Base64 of AES-encrypted JSON, one file for each table. The file `key` beside them,
// which the packing tool generates, holds the key.
#pragma once

#include <filesystem>
#include <string>
#include <string_view>

namespace lantern {

class TableFileReader
{
public:
    // Throws a TableError if the key is missing or too short.
    explicit TableFileReader(std::filesystem::path folder);

    // The rows of a table as JSON. Throws a TableError if the file is missing or damaged.
    std::string LoadTableText(std::string_view name) const;

    // For the packing tool.
    std::string Encrypt(std::string_view text) const;

private:
    std::filesystem::path m_folder;
    std::string m_key;
};

} // namespace lantern
