#include "net/WorldWorkers.h"

#include "engine/device/CpuTime.h"
#include "engine/device/Log.h"

#include <fmt/format.h>
#include <utility>

namespace lantern {

namespace {

constexpr size_t QueueCapacity = 8000; // jobs
constexpr std::chrono::seconds MaintenanceInterval{1};

WorldDefinition ExcludeDocumentCreation(WorldDefinition world)
{
    if (world.onDocumentCreated)
        world.onDocumentCreated = [onCreated = std::move(world.onDocumentCreated)](auto& documents,
                                                                                   const DocumentReference& document) {
            ExcludeFromCpuTime([&] { onCreated(documents, document); });
        };
    return world;
}

} // namespace

WorldWorkers::WorldWorkers(const std::filesystem::path& worldFile, const WorldDefinition& world, int count)
    : m_jobs(QueueCapacity)
{
    WorldDefinition own = ExcludeDocumentCreation(world);
    for (int i = 0; i < count; ++i, ++own.seed) // each picks others at random
        m_worlds.push_back(std::make_unique<DatabaseWorld>(worldFile, own));
    for (const auto& each : m_worlds)
        m_threads.emplace_back([this, &each = *each](std::stop_token stop) { Work(stop, each); });
    m_threads.emplace_back([=, this](std::stop_token stop) { Maintain(stop, worldFile, world); });
}

WorldWorkers::~WorldWorkers() = default;

bool WorldWorkers::Add(const std::string& network, Job job)
{
    {
        std::lock_guard lock(m_mutex);
        if (!m_jobs.Push(network, std::move(job)))
            return false;
    }
    m_wake.notify_one();
    return true;
}

void WorldWorkers::Work(std::stop_token stop, DatabaseWorld& world)
{
    for (;;) {
        std::unique_lock lock(m_mutex);
        m_wake.wait(lock, stop, [this] { return m_jobs.GetSize() != 0; });
        if (stop.stop_requested())
            return;
        const auto [network, job] = m_jobs.Pop();
        lock.unlock();
        double seconds = job(world);
        seconds += MeasureCpuTime([&] { world.ReleaseMemory(); });
        const std::lock_guard finishLock(m_mutex); // released before the job is destroyed
        m_jobs.Finish(network, seconds);
    }
}

void WorldWorkers::Maintain(std::stop_token stop, const std::filesystem::path& worldFile, const WorldDefinition& world)
{
    std::mutex mutex;
    std::unique_lock lock(mutex);
    std::unique_ptr<DatabaseWorld> backend;
    do {
        try {
            if (!backend)
                backend = std::make_unique<DatabaseWorld>(worldFile, world);
            backend->Maintain();
            m_lastMaintenance = backend->GetLastMaintenance();
            backend->FindUser("nobody"); // the database answers
            m_lastAnswer = std::chrono::steady_clock::now();
        } catch (const std::exception& error) {
            LogProblem(fmt::format("World maintenance failed: {}", error.what()));
        }
        std::condition_variable_any().wait_for(lock, stop, MaintenanceInterval, [] { return false; });
    } while (!stop.stop_requested());
}

size_t WorldWorkers::CountWaiting() const
{
    std::lock_guard lock(m_mutex);
    return m_jobs.GetSize();
}

std::chrono::duration<double> WorldWorkers::GetDatabaseOutage() const
{
    return std::chrono::steady_clock::now() - m_lastAnswer.load();
}

} // namespace lantern
