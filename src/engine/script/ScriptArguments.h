// Reads the arguments of script words. What makes no sense ends in a ScriptError.
#pragma once

#include "engine/scene/Geometry.h"

#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>

namespace lantern {

// What went wrong in a script, in a sentence.
struct ScriptError : std::runtime_error
{
    using std::runtime_error::runtime_error;
};

// Takes the first word off a line.
std::string TakeWord(std::string& line);

std::optional<double> ReadNumber(std::string_view text); // also "12,000"
std::optional<Vec2> ReadPlace(std::string_view text);    // "540,-300"
double ReadSeconds(std::string_view text);               // "90", "90s", "5m", "26h", "2d"

} // namespace lantern
