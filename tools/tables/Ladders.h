// Generates the tables of stage ladders, dungeons and passes from the rules in assets/tables/ladders.json.
#pragma once

#include <nlohmann/json.hpp>
#include <string_view>

namespace lantern {

// `ladders` is the content of that file.
nlohmann::json BuildLadderTable(std::string_view table, const nlohmann::json& ladders);

} // namespace lantern
