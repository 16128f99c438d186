// Parses the arguments of script commands.
#pragma once

#include "engine/scene/Geometry.h"

#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>

namespace lantern {

// An error in a script, with a message for the user.
struct ScriptError : std::runtime_error
{
    using std::runtime_error::runtime_error;
};

// Removes the first word of a line, and returns it.
std::string TakeWord(std::string& line);

std::optional<double> ParseNumber(std::string_view text); // also "12,000"
std::optional<Vec2> ParsePosition(std::string_view text); // "540,-300"
double ParseSeconds(std::string_view text);               // "90", "90s", "5m", "26h", "2d"; throws ScriptError

} // namespace lantern
