// The log of problems, for operators and developers: a picture that can't be read, a layout with a fault. The game goes
// on with a placeholder.
#pragma once

#include <functional>
#include <string>

namespace lantern {

// Logs a message only once, however often it comes, as one line of limited length. Any thread may call it.
void LogProblem(const std::string& message);

// Where messages go; without a sink they go to the standard error output.
void SetLogSink(std::function<void(const std::string&)> sink);

} // namespace lantern
