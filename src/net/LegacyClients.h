// Games of before called over HTTP/2. They still understand one thing: that they are too old for the world.
#pragma once

#include <string>
#include <string_view>

namespace lantern {

// What to write to such a game when it has said all this.
std::string AnswerLegacyClient(std::string_view said);

} // namespace lantern
