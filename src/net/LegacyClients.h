// Old clients call over gRPC. Their only answer is an error that says that they are too old for the world.
#pragma once

#include <string>
#include <string_view>

namespace lantern {

// Returns what to send to such a client after all that it has sent so far; empty: nothing yet.
std::string AnswerLegacyClient(std::string_view received);

} // namespace lantern
