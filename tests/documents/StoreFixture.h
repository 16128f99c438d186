// A world in a folder of its own, and a game's frames run by hand.
#pragma once

#include "engine/device/Crypto.h"
#include "engine/documents/DocumentStore.h"

#include <chrono>
#include <filesystem>
#include <gtest/gtest.h>
#include <optional>
#include <stdexcept>
#include <thread>
#include <utility>

namespace lantern {

class TestFolder
{
public:
    TestFolder() : path(std::filesystem::temp_directory_path() / ("lanternroad-" + ToHex(RandomBytes(6))))
    {
        std::filesystem::create_directories(path);
    }
    ~TestFolder() { std::filesystem::remove_all(path); }
    const std::filesystem::path path;
};

// Runs frames until `isDone`, or gives up after a minute: a busy machine is slow, not wrong.
template <class Condition>
bool RunFramesUntil(Condition isDone)
{
    const auto start = std::chrono::steady_clock::now();
    while (!isDone()) {
        const std::chrono::duration<double> elapsed = std::chrono::steady_clock::now() - start;
        if (elapsed.count() > 60)
            return false;
        Scheduler::Get().Tick(0, elapsed.count());
        std::this_thread::sleep_for(std::chrono::microseconds(200));
    }
    return true;
}

// The result of a task, whose end may take some frames.
template <class T>
T Finish(Task<T> task)
{
    if (!RunFramesUntil([&] { return task.IsDone(); }))
        throw std::runtime_error("the task doesn't end");
    return task.Result();
}

// Everybody may do everything.
class OpenRules : public DocumentRules
{
    Refusal CheckRead(const DocumentRequest&, const DocumentReference&, Document&) const override { return {}; }
    Refusal CheckWrite(const DocumentRequest&, std::span<const DocumentChange>) const override { return {}; }
};

} // namespace lantern
