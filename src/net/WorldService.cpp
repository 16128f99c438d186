#include "net/WorldService.h"

#include "engine/device/Clock.h"
#include "engine/device/CpuTime.h"
#include "net/Outcome.h"
#include "net/Wire.h"

#include <utility>

namespace lantern {

namespace {

constexpr std::chrono::seconds MaxDatabaseOutage{15}; // until /health fails

} // namespace

WorldService::WorldService(ServiceSettings settings)
    : m_settings(std::move(settings)),
      m_admission(m_settings),
      m_world(m_admission.AddKeyCheck(m_settings.world)),
      m_subscriptions(m_settings.worldFile, m_world),
      m_handlers(m_settings, m_admission, m_subscriptions),
      m_workers(m_settings.worldFile, m_world, m_settings.workers)
{
}

WorldService::~WorldService() = default;

void WorldService::AddClient(std::shared_ptr<MessageConnection> connection)
{
    ReadNextCall(std::make_shared<ClientSession>(std::move(connection)));
}

void WorldService::ReadNextCall(std::shared_ptr<ClientSession> session)
{
    MessageConnection& connection = *session->connection;
    const size_t maxBytes = session->IsAuthenticated() ? MaxRequestBytes : m_settings.maxUnauthenticatedMessageBytes;
    connection.Read(maxBytes,
                    [this, session = std::move(session)](const std::string& message) { HandleCall(session, message); });
}

// Handles one call of a client at a time: the next message is read after the answer. A malformed message closes the
// connection.
void WorldService::HandleCall(std::shared_ptr<ClientSession> session, const std::string& message)
{
    const auto call = std::make_shared<wire::Call>();
    if (!call->ParseFromString(message))
        return;
    const auto finish = [=, this, begin = std::chrono::steady_clock::now()](std::string_view name,
                                                                            wire::Answer answer) {
        m_metrics.Count(name, GetName(answer.outcome()), std::chrono::steady_clock::now() - begin);
        answer.set_number(call->number());
        answer.set_time(Clock::Get().GetUtcNow().time_since_epoch().count());
        session->connection->Write(session->connection->TrackMessage(answer.SerializeAsString()));
        ReadNextCall(session);
    };
    std::string_view name = "unknown";
    try {
        const CallHandlers::CallHandler& handler = m_handlers.Find(*session, call->kind());
        name = handler.name;
        m_admission.CheckCall(*session, handler.isSignIn);
        const auto work = [=, this, &handler](DatabaseWorld& world) {
            wire::Answer answer;
            const double cost = MeasureCpuTime([&] {
                try {
                    answer.set_content(handler.answer(world, *session, call->request()));
                } catch (...) {
                    answer = MakeRefusal(std::current_exception(), handler.name, session->user);
                }
            });
            m_admission.Charge(*session, cost);
            finish(handler.name, std::move(answer));
            return cost;
        };
        if (!m_workers.Add(session->connection->GetRateLimitKey(), work))
            throw TooBusy("the server is overloaded");
    } catch (...) {
        finish(name, MakeRefusal(std::current_exception(), name, session->user));
    }
}

bool WorldService::IsHealthy() const
{
    return m_workers.GetDatabaseOutage() < MaxDatabaseOutage;
}

std::string WorldService::WriteMetrics() const
{
    std::vector<ServiceMetrics::Gauge> gauges{
        {"players_connected", "Clients that are subscribed to updates.",
         static_cast<double>(m_subscriptions.GetCount())},
        {"jobs_waiting", "Calls that wait for a worker.", static_cast<double>(m_workers.CountWaiting())},
        {"conflicts", "Transactions that conflicted, and were repeated by their clients.",
         static_cast<double>(m_handlers.GetConflicts())},
        {"database_silent_seconds", "Time since the database last answered.", m_workers.GetDatabaseOutage().count()}};
    if (const UtcTime updated = m_workers.GetLastMaintenance(); updated != UtcTime())
        gauges.push_back(
            {"upkeep_age_seconds",
             "Time since the last update of the rankings. Only the process that runs the maintenance reports it.",
             std::chrono::duration<double>(Clock::Get().GetUtcNow() - updated).count()});
    return m_metrics.Write(gauges);
}

} // namespace lantern
