/*
 * Gathers the words that a language may use, from its column of the text table and the names of
 * the languages, and reports words on a screen that aren't among them. The constructor builds this
 * vocabulary once; FindIn then only reads it. Both cut their texts with SplitWords, so the words
 * are comparable.
 */
#include "UntranslatedWords.h"

#include "core/GameOptions.h"
#include "engine/device/Paths.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Text.h"
#include "tables/TableFileReader.h"
#include "tables/TableText.h"

#include <algorithm>
#include <cctype>
#include <fmt/format.h>
#include <nlohmann/json.hpp>
#include <vector>

namespace lantern {

namespace {

// Removed in this order, so longer entries must precede those they contain: with "Lv." first, "Max
// Lv." would leave "Max" behind.
constexpr const char* Allowed[] = {
    // The same in every language.
    "STAGE", "EP.", "Chapter.", "Max Lv.", "MaxLv.", "Lv.", "Level ", "KILL", "DPS", "DAMAGE", "RATING", "START!",
    "FREE",
    // The default nickname.
    "No Name",
    // Names of players and a guild in these tests.
    "Ember", "Halcyon", "Wanderwillow", "Night Owlets",
    // A dialogue without a current story step, which only tests open.
    "NULL"};

bool IsLetter(char letter)
{
    // The cast is needed because negative values are undefined for isalpha.
    return std::isalpha(static_cast<unsigned char>(letter));
}

// Words of two letters or more, without tags in <> and units after numbers.
std::vector<std::string> SplitWords(std::string_view text)
{
    std::vector<std::string> words;
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (text[i] == '<') {
            // A tag that isn't closed ends the search, as find then gives npos and min the end of
            // the text.
            i = std::min(text.find('>', i), text.size());
            continue;
        }
        const std::size_t start = i;
        while (i < text.size() && IsLetter(text[i]))
            ++i;
        const bool bUnit = start > 0 && std::isdigit(static_cast<unsigned char>(text[start - 1]));
        if (i - start > 1 && !bUnit)
            words.emplace_back(text.substr(start, i - start));
        // The loop steps on by itself and would skip the character after the word. In "AB<color>"
        // it would miss the bracket and report "color".
        if (i > start)
            --i;
    }
    return words;
}

std::string RemoveAllowedWords(std::string text)
{
    for (const std::string_view words : Allowed)
        for (std::size_t i; (i = text.find(words)) != std::string::npos;)
            text.replace(i, words.size(), " ");
    // Each entry became a space, so its neighbours didn't join into a new word.
    return text;
}

} // namespace

UntranslatedWords::UntranslatedWords(LanguageType language)
{
    const auto addWords = [this](std::string_view text) {
        for (std::string& word : SplitWords(text))
            m_words.insert(std::move(word));
    };
    for (const LanguageType other : EnumMembers<LanguageType>())
        addWords(GameOptions::GetLanguageName(other));
    const TableFileReader tables(Paths::Get().assets / "tables");
    // Rows without this column add nothing.
    for (const auto& row : nlohmann::json::parse(tables.LoadTableText("Text")))
        addWords(row.value(GetTextColumn(language), ""));
}

std::set<std::string> UntranslatedWords::FindIn(const SceneObject& screen) const
{
    std::set<std::string> found;
    // Texts that don't parse tags are left out. Inactive objects are searched too.
    if (const Text* text = screen.GetComponent<Text>(); text && text->GetLook().style.parseTags)
        for (const std::string& word : SplitWords(RemoveAllowedWords(text->GetText())))
            if (!m_words.contains(word))
                found.insert(fmt::format("{} says \"{}\": {}", screen.GetPath(), word, text->GetText()));
    for (const auto& child : screen.GetChildren())
        found.merge(FindIn(*child));
    return found;
}

} // namespace lantern
