// Presets for the option --player, made from the current tables: "starter" has just begun, "late" has unlocked every
// feature and has something to do in each, "grown" has the largest amounts that screens have to show.
#pragma once

#include <memory>
#include <string_view>

namespace lantern {

class PlayerData;

std::unique_ptr<PlayerData> MakePlayerPreset(std::string_view name); // null for an unknown name

} // namespace lantern
