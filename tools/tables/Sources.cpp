/*
 * Fills a map from table name to rows in the order of TableNames. The rows come from the text
 * lists, from the ladder rules, or from a JSON file named after the table. JSON that can't be
 * read, parsed or turned into a ladder ends as a TableError naming its source.
 */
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

nlohmann::json BuildLadder(std::string_view table, const nlohmann::json& ladders)
{
    try {
        return BuildLadderTable(table, ladders);
    } catch (const nlohmann::json::exception& error) {
        throw TableError(fmt::format("ladders.json, {}: {}", table, error.what()));
    }
}

} // namespace

Sources::Sources(const std::filesystem::path& folder)
    : m_texts(ReadTexts(folder / "texts")),
      m_worth(ReadJson(folder / "tables" / "worth.json"))
{
    const nlohmann::json ladders = ReadJson(folder / "tables" / "ladders.json");
    for (const std::string_view name : TableNames) {
        // Each name in TableNames gets its entry here. GetTable relies on that, as it dereferences
        // the result of find without a check.
        nlohmann::json& rows = m_tables[std::string(name)];
        if (name == "Text")
            rows = BuildTextTable(m_texts);
        else if (ladders.contains(name))
            rows = BuildLadder(name, ladders);
        else
            rows = ReadJson(folder / "tables" / fmt::format("{}.json", name));
    }
}

} // namespace lantern
