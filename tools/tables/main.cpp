// tables: looks after the data tables.
//
//     tables pack FOLDER      checks the sources and writes the shipped tables into FOLDER; part of the build
//     tables check            says what is wrong with the sources
//     tables show TABLE [ID]  prints rows of a shipped table
#include "engine/device/Paths.h"
#include "Sources.h"
#include "tables/TableFileReader.h"
#include "tables/TableManager.h"
#include "tables/TableRow.h"

#include <algorithm>
#include <cstdio>
#include <fmt/format.h>
#include <fstream>
#include <random>

namespace lantern {

namespace {

void WriteFile(const std::filesystem::path& path, std::string_view text)
{
    std::ofstream file(path, std::ios::binary);
    file << text;
    file.close();
    if (!file)
        throw TableError(fmt::format("{} can't be written.", path.string()));
}

// The key is made once for each build folder.
void MakeKey(const std::filesystem::path& path)
{
    if (std::filesystem::exists(path))
        return;
    constexpr std::string_view Letters = "abcdefghijklmnopqrstuvwxyz0123456789";
    constexpr std::size_t Length = 39;
    std::random_device random;
    std::uniform_int_distribution<std::size_t> letter(0, Letters.size() - 1);
    std::string key(Length, '\0');
    std::ranges::generate(key, [&] { return Letters[letter(random)]; });
    WriteFile(path, key);
}

int Pack(const std::filesystem::path& folder)
{
    const Sources sources(LANTERNROAD_ASSET_SOURCES);
    std::filesystem::create_directories(folder);
    MakeKey(folder / "key");
    const TableFileReader reader(folder);
    for (const std::string_view name : TableNames)
        WriteFile(folder / name, reader.Encrypt(sources.GetTable(name).dump()));
    return 0;
}

int Show(std::string_view table, std::string_view id)
{
    const TableFileReader reader(Paths::Get().assets / "tables");
    for (const nlohmann::json& row : ParseTable(table, reader.LoadTableText(table)))
        if (id.empty() || (row.contains("id") && row["id"].dump() == id))
            std::puts(row.dump().c_str());
    return 0;
}

int Run(const std::vector<std::string_view>& words)
{
    if (words.size() == 2 && words[0] == "pack")
        return Pack(words[1]);
    if (words.size() >= 2 && words.size() <= 3 && words[0] == "show")
        return Show(words[1], words.size() == 3 ? words[2] : "");
    std::puts("tables pack FOLDER | check | show TABLE [ID]");
    return 2;
}

} // namespace

} // namespace lantern

int main(int count, char** words)
{
    try {
        return lantern::Run({words + 1, words + count});
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
