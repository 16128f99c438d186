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

constexpr const char* Meant[] = {
    // Marks and headings that the game writes alike in every language, as road signs are.
    "STAGE", "EP.", "Chapter.", "Max Lv.", "MaxLv.", "Lv.", "Level ", "KILL", "DPS", "DAMAGE", "RATING", "START!",
    "FREE",
    // The name of players who have none yet.
    "No Name",
    // Players and a guild of these tests.
    "Ember", "Halcyon", "Wanderwillow", "Night Owlets",
    // A dialogue that isn't due has no words; only tests open it.
    "NULL"};

bool IsLetter(char letter)
{
    return std::isalpha(static_cast<unsigned char>(letter));
}

// Of two letters and more. Those behind a number are its unit; what stands in <> belongs to the look.
std::vector<std::string> SplitWords(std::string_view text)
{
    std::vector<std::string> words;
    for (std::size_t place = 0; place < text.size(); ++place) {
        if (text[place] == '<') {
            place = std::min(text.find('>', place), text.size());
            continue;
        }
        const std::size_t start = place;
        while (place < text.size() && IsLetter(text[place]))
            ++place;
        const bool bUnit = start > 0 && std::isdigit(static_cast<unsigned char>(text[start - 1]));
        if (place - start > 1 && !bUnit)
            words.emplace_back(text.substr(start, place - start));
        if (place > start)
            --place;
    }
    return words;
}

std::string LeaveOutWhatIsMeant(std::string text)
{
    for (const std::string_view words : Meant)
        for (std::size_t place; (place = text.find(words)) != std::string::npos;)
            text.replace(place, words.size(), " ");
    return text;
}

} // namespace

UntranslatedWords::UntranslatedWords(LanguageType language)
{
    const auto learn = [this](std::string_view text) {
        for (std::string& word : SplitWords(text))
            m_known.insert(std::move(word));
    };
    for (const LanguageType other : EnumMembers<LanguageType>())
        learn(GameOptions::GetLanguageName(other)); // as its speakers call it
    const TableFileReader tables(Paths::Get().assets / "tables");
    for (const auto& row : nlohmann::json::parse(tables.LoadTableText("Text")))
        learn(row.value(GetTextColumn(language), ""));
}

std::set<std::string> UntranslatedWords::FindIn(const SceneObject& screen) const
{
    std::set<std::string> found;
    if (const Text* text = screen.GetComponent<Text>(); text && text->GetLook().style.parseTags)
        for (const std::string& word : SplitWords(LeaveOutWhatIsMeant(text->GetText())))
            if (!m_known.contains(word))
                found.insert(fmt::format("{} says \"{}\": {}", screen.GetPath(), word, text->GetText()));
    for (const auto& child : screen.GetChildren())
        found.merge(FindIn(*child));
    return found;
}

} // namespace lantern
