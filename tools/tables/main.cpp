// Checks the sources of the data tables, packs them for the game, and prints packed tables.
#include "Checker.h"
#include "engine/app/CommandLine.h"
#include "engine/device/Paths.h"
#include "Sources.h"
#include "tables/TableFileReader.h"
#include "tables/TableManager.h"
#include "tables/TableRow.h"

#include <algorithm>
#include <fmt/ranges.h>
#include <fstream>
#include <random>

namespace lantern {
namespace {

// Prints the texts that lack translations, and returns their number. The game shows them in English.
int ReportUntranslated(const std::vector<TextList>& languages)
{
    // Counts texts, not gaps: a text missing in three languages adds one.
    int count = 0;
    for (const auto& [id, english] : languages.front().texts) {
        std::vector<std::string_view> missing;
        for (const TextList& list : languages)
            if (!list.texts.contains(id))
                missing.push_back(list.column);
        if (missing.empty())
            continue;
        ++count;
        fmt::print("Text {} lacks translations ({}): the game shows it in English.\n", id, fmt::join(missing, ", "));
    }
    return count;
}

// The result becomes the exit code: 1 for errors in the tables, and for untranslated texts only if
// translations are required. The "check" task requires them; packing doesn't, as BuildTextTable
// fills the gaps with English.
int Check(const Sources& sources, bool requireTranslations)
{
    const int errors = Checker(sources).Run();
    const int untranslated = ReportUntranslated(sources.GetTexts());
    std::size_t rows = 0;
    for (const std::string_view name : TableNames)
        rows += sources.GetTable(name).size();
    fmt::print("{} tables, {} rows, {} errors, {} texts to translate\n", TableNames.size(), rows, errors, untranslated);
    return errors > 0 || (requireTranslations && untranslated > 0) ? 1 : 0;
}

std::string MakeKey()
{
    constexpr std::string_view Letters = "abcdefghijklmnopqrstuvwxyz0123456789";
    std::random_device random;
    // Both bounds are inclusive, so the highest index is the size minus one: 35 for these 36
    // characters.
    std::uniform_int_distribution<std::size_t> letter(0, Letters.size() - 1);
    std::string key(39, '\0');
    std::ranges::generate(key, [&] { return Letters[letter(random)]; });
    return key;
}

void WriteFile(const std::filesystem::path& path, const std::string& text)
{
    std::ofstream file(path, std::ios::binary);
    file << text;
    // Closing flushes the buffer, so a write that fails only at this point is still seen by the
    // test below.
    file.close();
    if (!file)
        throw TableError(fmt::format("{} can't be written.", path.string()));
}

int Pack(const Sources& sources, const std::filesystem::path& folder)
{
    // A failed check ends the task before anything is written, which leaves earlier packed tables
    // as they were.
    if (const int result = Check(sources, false))
        return result;
    std::filesystem::create_directories(folder);
    // A key already in the folder is kept when packing again. A new one is written before the
    // reader for this folder is created.
    if (!std::filesystem::exists(folder / "key"))
        WriteFile(folder / "key", MakeKey());
    const TableFileReader reader(folder);
    for (const std::string_view name : TableNames)
        WriteFile(folder / name, reader.Encrypt(sources.GetTable(name).dump()));
    return 0;
}

int Show(std::string_view table, std::string_view id)
{
    // Reads the packed tables among the game's assets, so the --sources option has no effect here.
    const TableFileReader reader(Paths::Get().assets / "tables");
    // An empty id selects all rows. Otherwise the id is compared with the JSON text of the field:
    // 12 matches the number 12, while a string id would have to be given with its quotes.
    for (const nlohmann::json& row : ParseTable(table, reader.LoadTableText(table)))
        if (id.empty() || (row.contains("id") && row["id"].dump() == id))
            fmt::print("{}\n", row.dump());
    return 0;
}

int Run(const std::vector<std::string>& words, const std::filesystem::path& sources)
{
    // Without words the task is empty and matches none of the cases, which leads to the usage
    // message. So does a wrong number of words.
    const std::string task = words.empty() ? "" : words[0];
    if (task == "check" && words.size() == 1)
        return Check(Sources(sources), true);
    if (task == "pack" && words.size() == 2)
        return Pack(Sources(sources), words[1]);
    if (task == "show" && (words.size() == 2 || words.size() == 3))
        return Show(words[1], words.size() == 3 ? words[2] : "");
    throw ArgumentError("Usage: tables check | pack FOLDER | show TABLE [ID]");
}

} // namespace
} // namespace lantern

// Exit codes: 0 for success, 1 for a check that failed, 2 for an exception from the task, such as
// an unreadable source or wrong usage.
int main(int argc, char** argv)
{
    using namespace lantern;
    std::vector<std::string> words;
    std::filesystem::path sources = LANTERNROAD_ASSET_SOURCES;
    CommandLine line("Checks, packs and prints the game's data tables.");
    line.AddPositional("check | pack FOLDER | show TABLE [ID]",
                       "report errors, write packed tables, or print rows of a packed table", words);
    line.Add("--sources", "FOLDER", "folder whose tables/ and texts/ are checked or packed", sources);
    line.Parse(argc, argv);
    try {
        return Run(words, sources);
    } catch (const std::exception& error) {
        fmt::print(stderr, "{}\n", error.what());
        return 2;
    }
}
