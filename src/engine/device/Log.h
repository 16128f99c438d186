// The log of problems that the program survives, such as a picture that can't be read. For operators and developers.
#pragma once

#include <functional>
#include <string>

namespace lantern {

// Logs a message as one line of limited length. A repeated message is logged once a minute, with the number of those
// omitted. `example`, such as the player concerned, is added in parentheses; messages that differ only in it count as
// repeated. Any thread may call this.
void LogProblem(const std::string& message, const std::string& example = {});

// Where messages go; without a sink they go to the standard error output.
void SetLogSink(std::function<void(const std::string&)> sink);

} // namespace lantern
