// Loads the editable sources of the data tables from assets/tables and assets/texts.
#pragma once

#include "Texts.h"

#include <filesystem>
#include <map>
#include <nlohmann/json.hpp>
#include <string>
#include <string_view>

namespace lantern {

class Sources
{
public:
    // Throws a TableError for a missing or invalid file.
    explicit Sources(const std::filesystem::path& folder);

    const nlohmann::json& GetTable(std::string_view name) const { return m_tables.find(name)->second; }
    const std::vector<TextList>& GetTexts() const { return m_texts; }
    const nlohmann::json& GetWorth() const { return m_worth; } // value of each goods type in crystals

private:
    std::map<std::string, nlohmann::json, std::less<>> m_tables;
    std::vector<TextList> m_texts;
    nlohmann::json m_worth;
};

} // namespace lantern
