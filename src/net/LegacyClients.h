// Old clients call over HTTP/2. All that they get is the answer that they are too old for the world.
#pragma once

#include <string>
#include <string_view>

namespace lantern {

// What to write to such a client, from which all this has come so far.
std::string AnswerLegacyClient(std::string_view said);

} // namespace lantern
