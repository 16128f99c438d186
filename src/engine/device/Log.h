// Messages about what is broken, for whoever runs or changes the game: a picture that can't be read, a layout with a
// fault. The game goes on with a stand-in.
#pragma once

#include <functional>
#include <string>

namespace lantern {

// Says a message once, however often it comes, on one line that isn't too long. Any thread may call it.
void LogProblem(const std::string& message);

// Where messages go; without a sink they go to the standard error output.
void SetLogSink(std::function<void(const std::string&)> sink);

} // namespace lantern
