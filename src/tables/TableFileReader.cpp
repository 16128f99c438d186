/*
 * Reads the key file once when constructed, then turns table files into JSON text and back with
 * that key. Loading undoes Base64 first and AES second, and Encrypt applies them in the opposite
 * order. Failures while reading are reported as TableError with the path.
 */
#include "tables/TableFileReader.h"

#include "engine/device/Crypto.h"
#include "engine/device/Paths.h"
#include "tables/TableRow.h"

namespace lantern {

namespace {

constexpr std::size_t KeySize = 16; // further bytes of the key file are ignored

std::string ReadTableFile(const std::filesystem::path& path)
{
    if (auto text = ReadFile(path))
        return *std::move(text);
    throw TableError(fmt::format("The table file {} is missing or can't be read.", path.string()));
}

} // namespace

TableFileReader::TableFileReader(std::filesystem::path folder) : m_folder(std::move(folder))
{
    // Read here rather than with the first table, so that a missing key stops the load at once.
    m_key = ReadTableFile(m_folder / "key");
    if (m_key.size() < KeySize)
        throw TableError(fmt::format("The table key {} is damaged.", (m_folder / "key").string()));
    // Every later call passes the whole string as the key, so extra bytes, such as a line break at
    // the end, must go.
    m_key.resize(KeySize);
}

std::string TableFileReader::LoadTableText(std::string_view name) const
{
    const std::filesystem::path path = m_folder / name;
    const auto cipher = DecodeBase64(ReadTableFile(path));
    // Text that is not Base64 skips the decryption and ends in the same error as a failed
    // decryption.
    auto text = cipher ? DecryptAes(m_key, *cipher) : std::nullopt;
    if (!text)
        throw TableError(fmt::format("The table file {} is damaged or doesn't fit its key.", path.string()));
    return *std::move(text);
}

std::string TableFileReader::Encrypt(std::string_view text) const
{
    return EncodeBase64(EncryptAes(m_key, text));
}

} // namespace lantern
