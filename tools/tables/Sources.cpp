#include "Sources.h"

#include "Ladders.h"
#include "tables/TableManager.h"
#include "tables/TableRow.h"

#include <fmt/format.h>
#include <fstream>

namespace lantern {

namespace {

nlohmann::json ReadJson(const std::filesystem::path& path)
{
    std::ifstream file(path);
    if (!file)
        throw TableError(fmt::format("{} is missing.", path.string()));
    try {
        return nlohmann::json::parse(file, nullptr, true, true); // with comments
    } catch (const nlohmann::json::parse_error& error) {
        throw TableError(fmt::format("{}: {}", path.string(), error.what()));
    }
}

} // namespace

Sources::Sources(const std::filesystem::path& folder) : m_texts(ReadTexts(folder / "texts"))
{
    const nlohmann::json ladders = ReadJson(folder / "tables" / "ladders.json");
    for (const std::string_view name : TableNames) {
        nlohmann::json rows = name == "Text" ? BuildTextTable(m_texts) : BuildLadderTable(name, ladders);
        if (rows.is_null())
            rows = ReadJson(folder / "tables" / fmt::format("{}.json", name));
        m_tables.emplace(name, std::move(rows));
    }
}

} // namespace lantern
