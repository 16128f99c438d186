// Loads the game's texts from their sources: lists of English texts by id, and one list of translations for each
// language.
#pragma once

#include "core/AppTypes.h"

#include <filesystem>
#include <map>
#include <nlohmann/json.hpp>
#include <string>
#include <string_view>
#include <vector>

namespace lantern {

struct TextList
{
    LanguageType language;
    std::string column; // of the text table
    std::map<int, std::string> texts;
};

// English first. Throws a TableError for an unreadable list or a duplicate id.
std::vector<TextList> ReadTexts(const std::filesystem::path& folder);

// Uses the English text for missing translations.
nlohmann::json BuildTextTable(const std::vector<TextList>& languages);

} // namespace lantern
