// A world in a temporary folder, and functions that run a game's frames.
#pragma once

#include "../core/TempFolder.h"
#include "engine/device/Crypto.h"
#include "engine/documents/DocumentDatabase.h"
#include "engine/documents/DocumentStore.h"
#include "engine/documents/Postgres.h"

#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <optional>
#include <stdexcept>
#include <thread>
#include <utility>

namespace lantern {

// The address of a PostgreSQL database, which then holds the worlds of all tests (see tests/with_postgres); else null.
inline const char* GetTestDatabase()
{
    return std::getenv("LANTERNROAD_TEST_DATABASE");
}

class TestFolder : public TempFolder
{
public:
    TestFolder()
    {
        if (GetTestDatabase()) { // each in a schema of its own
            const std::string schema = "world_" + ToHex(RandomBytes(6));
            Postgres(GetTestDatabase()).RunScript("CREATE SCHEMA " + schema);
            std::ofstream(path / "world.db") << GetTestDatabase() << "&options=-csearch_path%3D" << schema;
        }
    }
};

// Runs frames until `isDone`. The timeout is long, since a busy machine is slow, not wrong.
template <class Condition>
bool RunFramesUntil(Condition isDone)
{
    constexpr std::chrono::minutes timeout{10};
    const auto start = std::chrono::steady_clock::now();
    while (!isDone()) {
        const std::chrono::duration<double> elapsed = std::chrono::steady_clock::now() - start;
        if (elapsed > timeout)
            return false;
        Scheduler::Get().Tick(0, elapsed.count());
        std::this_thread::sleep_for(std::chrono::microseconds(200));
    }
    return true;
}

// Runs frames until the task ends, and returns its result.
template <class T>
T Finish(Task<T> task)
{
    if (!RunFramesUntil([&] { return task.IsDone(); }))
        throw std::runtime_error("the task doesn't end");
    return task.Result();
}

// Runs all maintenance and migration steps.
inline void RunMaintenanceNow(DocumentDatabase& database, const WorldDefinition& world)
{
    const auto runSteps = [&](const auto& plan) {
        MaintenanceSteps steps;
        database.Read([&](DocumentReader& documents) { steps = plan(documents); });
        for (const auto& step : steps)
            database.Write(step);
        return !steps.empty();
    };
    for (const auto& plan : world.maintenance)
        runSteps([&](DocumentReader& documents) { return plan(documents, Clock::Get().GetUtcNow()); });
    while (world.migrate && runSteps(world.migrate)) {
    }
}

// Allows everything.
class OpenRules : public DocumentRules
{
    Refusal CheckRead(const AccessContext&, const DocumentReference&, Document&) const override { return {}; }
    Refusal CheckWrite(const AccessContext&, std::span<const DocumentChange>) const override { return {}; }
};

} // namespace lantern
