#include "engine/documents/Sql.h"

#include "engine/documents/Postgres.h"
#include "engine/documents/Sqlite.h"

#include <algorithm>
#include <fstream>
#include <utf8proc.h>

namespace lantern {

namespace {

// An SQLite world must not be opened here: closing it would release the locks that this process holds on it.
std::string ReadAddress(const std::filesystem::path& file)
{
    constexpr std::uintmax_t minWorldSize = 4096;
    std::string address;
    std::error_code isMissing;
    if (std::filesystem::file_size(file, isMissing) < minWorldSize)
        std::getline(std::ifstream(file), address);
    return address;
}

// Valid UTF-8 without zero bytes.
bool IsText(std::string_view text)
{
    const auto isPlain = [](char character) { return character > 0 && character < 0x7f; };
    while (!text.empty()) {
        text.remove_prefix(std::ranges::find_if_not(text, isPlain) - text.begin());
        utf8proc_int32_t character = 1;
        const auto* bytes = reinterpret_cast<const utf8proc_uint8_t*>(text.data());
        const auto length = utf8proc_iterate(bytes, static_cast<utf8proc_ssize_t>(text.size()), &character);
        if (length < 0 || character == 0)
            return false;
        text.remove_prefix(length);
    }
    return true;
}

} // namespace

SqlValue BindText(std::string_view text)
{
    if (!IsText(text))
        throw AccessDenied("names must be valid UTF-8 without zero bytes");
    return text;
}

SqlValue BindValue(const Value& value)
{
    if (const std::string* text = value.As<std::string>())
        return BindText(*text);
    if (const int64_t* whole = value.As<int64_t>())
        return *whole;
    if (const double* fraction = value.As<double>())
        return *fraction;
    throw StoreError("queries compare only numbers and texts");
}

std::unique_ptr<Sql> OpenSql(const std::filesystem::path& path)
{
    const std::string& name = path.native();
    if (const std::string address = Postgres::IsAddress(name) ? name : ReadAddress(path); Postgres::IsAddress(address))
        return std::make_unique<Postgres>(address);
    return std::make_unique<Sqlite>(path);
}

bool IsInPostgres(const std::filesystem::path& path)
{
    return Postgres::IsAddress(path.native()) || Postgres::IsAddress(ReadAddress(path));
}

} // namespace lantern
