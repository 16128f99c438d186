#include "engine/documents/Sql.h"

#include "engine/documents/Postgres.h"
#include "engine/documents/Sqlite.h"

#include <fstream>

namespace lantern {

namespace {

// A world itself must not be opened here: closing it would take away the locks that this process holds on it.
std::string ReadAddress(const std::filesystem::path& file)
{
    constexpr std::uintmax_t smallestWorld = 4096;
    std::string address;
    std::error_code isMissing;
    if (std::filesystem::file_size(file, isMissing) < smallestWorld)
        std::getline(std::ifstream(file), address);
    return address;
}

} // namespace

SqlValue BindText(std::string_view text)
{
    if (text.find('\0') != std::string_view::npos)
        throw AccessDenied("names can't hold a zero byte");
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
    throw StoreError("only numbers and texts can be looked up");
}

std::unique_ptr<Sql> OpenSql(const std::filesystem::path& place)
{
    const std::string& name = place.native();
    if (const std::string address = Postgres::IsAddress(name) ? name : ReadAddress(place); Postgres::IsAddress(address))
        return std::make_unique<Postgres>(address);
    return std::make_unique<Sqlite>(place);
}

bool StandsInPostgres(const std::filesystem::path& place)
{
    return Postgres::IsAddress(place.native()) || Postgres::IsAddress(ReadAddress(place));
}

} // namespace lantern
