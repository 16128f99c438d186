// The shipped form of the tables: one file for each, the Base64 text of its enciphered JSON. The key lies beside them
// in the file `key`, which the packing tool makes; it is in no source and in no program.
#pragma once

#include <filesystem>
#include <string>
#include <string_view>

namespace lantern {

class TableFileReader
{
public:
    // Throws a TableError when the folder has no usable key.
    explicit TableFileReader(std::filesystem::path folder);

    // The rows of a table as JSON text. Throws a TableError that names the file when it is missing or damaged.
    std::string LoadTableText(std::string_view name) const;

    // The same text as the packing tool writes it.
    std::string Encrypt(std::string_view text) const;

private:
    std::filesystem::path m_folder;
    std::string m_key;
};

} // namespace lantern
