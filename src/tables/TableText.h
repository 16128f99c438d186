// Localized texts of one language by id.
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
    const std::string& GetText(int id) const; // "NULL" for an unknown id

private:
    std::unordered_map<int, std::string> m_texts;
};

// The column of a language in the text table; English for NONE and unknown numbers.
std::string_view GetTextColumn(LanguageType language);

} // namespace lantern
