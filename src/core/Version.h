// The version of the game. Hosts can refuse older ones.
#pragma once

namespace lantern {

inline constexpr const char* ApplicationVersion = "1.1.0";

} // namespace lantern
