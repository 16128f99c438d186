// Tables whose rows follow a rule: long climbs, dungeons and passes. What differs stands in assets/tables/ladders.json.
#pragma once

#include <nlohmann/json.hpp>
#include <string_view>

namespace lantern {

// The rows of a table that the file describes.
nlohmann::json BuildLadderTable(std::string_view table, const nlohmann::json& ladders);

} // namespace lantern
