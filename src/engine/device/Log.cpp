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

} // namespace

void LogProblem(const std::string& message)
{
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
