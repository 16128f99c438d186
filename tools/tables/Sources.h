// The data of the game as people edit it, in assets/tables and assets/texts.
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
    // Reads everything below `folder`. Throws a TableError for a file that can't be read.
    explicit Sources(const std::filesystem::path& folder);

    const nlohmann::json& GetTable(std::string_view name) const { return m_tables.find(name)->second; }
    const std::vector<TextList>& GetTexts() const { return m_texts; }
    const nlohmann::json& GetWorth() const { return m_worth; } // of each kind of goods, in crystals

private:
    std::map<std::string, nlohmann::json, std::less<>> m_tables;
    std::vector<TextList> m_texts;
    nlohmann::json m_worth;
};

} // namespace lantern
