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
    std::unordered_set<std::string> logged;
};

Log& GetLog()
{
    static Log log;
    return log;
}

constexpr size_t MaxRemembered = 1000;
constexpr size_t MaxMessageLength = 1000;

// One line without control characters, which players could put into names.
std::string MakeLine(const std::string& message)
{
    std::string line = message.substr(0, MaxMessageLength);
    for (size_t i = 0; i < line.size(); ++i) {
        const auto letter = static_cast<unsigned char>(line[i]);
        const bool isLateControl = letter >= 0x80 && letter < 0xa0 && i > 0 && line[i - 1] == '\xc2';
        if (letter < ' ' || letter == 0x7f || isLateControl)
            line[i] = ' ';
    }
    return line;
}

} // namespace

void LogProblem(const std::string& problem)
{
    const std::string message = MakeLine(problem);
    Log& log = GetLog();
    std::lock_guard lock(log.mutex);
    if (log.logged.size() >= MaxRemembered)
        log.logged.clear();
    if (!log.logged.insert(message).second)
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
    GetLog().logged.clear();
}

} // namespace lantern
