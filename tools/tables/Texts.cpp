/*
 * Reads tab-separated text lists into one map per language, then joins these maps into the rows of
 * the text table. English is spread over several lists that share one map, while other languages
 * have one list each. Later steps take the first language as English, so the enum must begin with
 * it.
 */
#include "Texts.h"

#include "tables/TableRow.h"
#include "tables/TableText.h"

#include <charconv>
#include <fmt/format.h>
#include <fstream>

namespace lantern {

namespace {

// Replaces \n by a line break.
std::string Unescape(std::string text)
{
    // The search resumes at the new line break, which can't begin another match.
    for (auto position = text.find("\\n"); position != text.npos; position = text.find("\\n", position))
        text.replace(position, 2, "\n");
    return text;
}

// The first column holds the id, the last one the text.
void ReadList(const std::filesystem::path& path, std::map<int, std::string>& texts)
{
    std::ifstream file(path);
    std::string line;
    std::getline(file, line); // column names
    // Reached with a failed stream if the file is missing or has no first line.
    if (!file)
        throw TableError(fmt::format("The text list {} can't be read.", path.string()));
    for (int number = 2; std::getline(file, line); ++number) {
        if (line.ends_with('\r')) // of an editor on Windows
            line.pop_back();
        int id = 0;
        const auto [end, error] = std::from_chars(line.data(), line.data() + line.size(), id);
        // Without a tab, end may point at the string's terminating null, which is still readable.
        // "12\tnote\tHello" gives id 12 and the text "Hello".
        const bool hasId = error == std::errc() && *end == '\t';
        // The id is inserted only if it was parsed; emplace refuses one already used, even in
        // another English list.
        if (!hasId || !texts.emplace(id, Unescape(line.substr(line.rfind('\t') + 1))).second)
            throw TableError(fmt::format("{}, line {}: the id is {}.", path.string(), number,
                                         hasId ? "used twice" : "not a number"));
    }
}

} // namespace

std::vector<TextList> ReadTexts(const std::filesystem::path& folder)
{
    std::vector<TextList> languages;
    for (const LanguageType language : EnumMembers<LanguageType>()) {
        TextList& list = languages.emplace_back(language, std::string(GetTextColumn(language)));
        if (language == LanguageType::ENG)
            for (const char* name : {"screens.tsv", "heroes.tsv", "world.tsv"})
                ReadList(folder / name, list.texts);
        else
            ReadList(folder / "translations" / (list.column + ".tsv"), list.texts);
    }
    return languages;
}

nlohmann::json BuildTextTable(const std::vector<TextList>& languages)
{
    nlohmann::json rows = nlohmann::json::array();
    // English ids decide the rows, so an id found only in a translation gets none.
    for (const auto& [id, english] : languages.front().texts) {
        nlohmann::json row = {{"id", id}};
        for (const TextList& list : languages) {
            const auto text = list.texts.find(id);
            row[list.column] = text != list.texts.end() ? text->second : english;
        }
        rows.push_back(std::move(row));
    }
    return rows;
}

} // namespace lantern
