#include "engine/documents/Sql.h"

#include "engine/documents/Sqlite.h"

namespace lantern {

SqlValue BindText(std::string_view text)
{
    if (text.find('\0') != std::string_view::npos)
        throw StoreError("names can't hold a zero byte");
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
    return std::make_unique<Sqlite>(place);
}

} // namespace lantern
