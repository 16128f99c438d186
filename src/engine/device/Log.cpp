#include "engine/device/Log.h"

#include <cstdio>
#include <mutex>
#include <unordered_set>
#include <utility>

namespace lantern {

namespace {

struct Log
{
    std::mutex mutex;
    std::function<void(const std::string&)> sink;
    std::unordered_set<std::string> said;
};

Log& GetLog()
{
    static Log log;
    return log;
}

constexpr size_t MostRemembered = 1000;
constexpr size_t LongestMessage = 1000;

// One line without control characters, which players could put into names.
std::string MakeLine(const std::string& message)
{
    std::string line = message.substr(0, LongestMessage);
    for (size_t place = 0; place < line.size(); ++place) {
        const auto letter = static_cast<unsigned char>(line[place]);
        const bool isLateControl = letter >= 0x80 && letter < 0xa0 && place > 0 && line[place - 1] == '\xc2';
        if (letter < ' ' || letter == 0x7f || isLateControl)
            line[place] = ' ';
    }
    return line;
}

} // namespace

void LogProblem(const std::string& problem)
{
    const std::string message = MakeLine(problem);
    Log& log = GetLog();
    std::lock_guard lock(log.mutex);
    if (log.said.size() >= MostRemembered)
        log.said.clear();
    if (!log.said.insert(message).second)
        return;
    if (log.sink)
        log.sink(message);
    else
        std::fprintf(stderr, "%s\n", message.c_str());
}

void SetLogSink(std::function<void(const std::string&)> sink)
{
    std::lock_guard lock(GetLog().mutex);
    GetLog().sink = std::move(sink);
    GetLog().said.clear();
}

} // namespace lantern
