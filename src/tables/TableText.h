// Every visible text by its id, in the language of the player.
#pragma once

#include "core/AppTypes.h"

#include <nlohmann/json_fwd.hpp>
#include <string>
#include <string_view>
#include <unordered_map>

namespace lantern {

class TableText
{
public:
    void Load(const nlohmann::json& rows, LanguageType language);
    const std::string& GetText(int id) const; // "NULL" for an id that is not there

private:
    std::unordered_map<int, std::string> m_texts;
};

// The column of the text table that holds a language; English for every other value.
std::string_view GetTextColumn(LanguageType language);

} // namespace lantern
