#include "engine/device/Log.h"

#include "engine/device/Clock.h"

#include <cstdint>
#include <cstdio>
#include <fmt/chrono.h>
#include <mutex>
#include <unordered_map>
#include <utility>

namespace lantern {

namespace {

struct LoggedMessage
{
    UtcTime time;
    uint64_t omitted = 0; // repetitions since then
};

struct Log
{
    std::mutex mutex;
    std::function<void(const std::string&)> sink;
    std::unordered_map<std::string, LoggedMessage> logged;
};

Log& GetLog()
{
    static Log log;
    return log;
}

constexpr size_t MaxRemembered = 1000;
constexpr size_t MaxMessageLength = 1000;
constexpr std::chrono::minutes RepeatInterval{1};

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
    line.erase(line.find_last_not_of(' ') + 1); // many libraries end their messages with a line break
    return line;
}

} // namespace

void LogProblem(const std::string& problem, const std::string& example)
{
    const std::string message = MakeLine(problem);
    const UtcTime now = Clock::Get().GetUtcNow();
    Log& log = GetLog();
    std::lock_guard lock(log.mutex);
    if (log.logged.size() >= MaxRemembered)
        log.logged.clear();
    const auto [entry, isNew] = log.logged.try_emplace(message, now);
    LoggedMessage& last = entry->second;
    if (!isNew && std::chrono::abs(now - last.time) < RepeatInterval) {
        ++last.omitted;
        return;
    }
    std::string line = message;
    if (!example.empty())
        line += fmt::format(" ({})", MakeLine(example));
    if (last.omitted > 0)
        line += fmt::format(" ({} more since {:%F %H:%M} UTC)", last.omitted, fmt::gmtime(last.time));
    last = {now};
    if (log.sink)
        log.sink(line);
    else
        std::fprintf(stderr, "%s\n", line.c_str());
}

void SetLogSink(std::function<void(const std::string&)> sink)
{
    std::lock_guard lock(GetLog().mutex);
    GetLog().sink = std::move(sink);
    GetLog().logged.clear();
}

} // namespace lantern
