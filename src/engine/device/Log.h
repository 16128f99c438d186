// The log of problems that the program survives, such as a picture that can't be read. For operators and developers.
#pragma once

#include <functional>
#include <string>

namespace lantern {

// Logs a message as one line of limited length; repeated messages only once. Any thread may call it.
void LogProblem(const std::string& message);

// Where messages go; without a sink they go to the standard error output.
void SetLogSink(std::function<void(const std::string&)> sink);

} // namespace lantern
