#include "net/WorldService.h"

#include "engine/device/Clock.h"
#include "net/Outcome.h"
#include "net/Wire.h"

#include <utility>

namespace lantern {

namespace {

constexpr std::chrono::seconds LongestSilence{15}; // of the database, until games are better sent elsewhere

} // namespace

WorldService::WorldService(ServiceSettings settings)
    : m_settings(std::move(settings)),
      m_gate(m_settings),
      m_world(m_gate.Guard(m_settings.world)),
      m_audience(m_settings.place, m_world),
      m_calls(m_settings, m_gate, m_audience),
      m_workers(m_settings.place, m_world, m_settings.workers)
{
}

WorldService::~WorldService() = default;

void WorldService::Meet(std::shared_ptr<Conversation> conversation)
{
    Listen(std::make_shared<Visitor>(std::move(conversation)));
}

void WorldService::Listen(std::shared_ptr<Visitor> visitor)
{
    Conversation& conversation = *visitor->conversation;
    const size_t most = visitor->IsKnown() ? LargestRequest : m_settings.largestOfStranger;
    conversation.Read(most,
                      [this, visitor = std::move(visitor)](const std::string& message) { Take(visitor, message); });
}

// One call after the other: whoever sends more waits for the first. Whoever sends what nobody can read is let go of.
void WorldService::Take(std::shared_ptr<Visitor> visitor, const std::string& message)
{
    const auto call = std::make_shared<wire::Call>();
    if (!call->ParseFromString(message))
        return;
    const auto finish = [=, this, begin = std::chrono::steady_clock::now()](std::string_view name,
                                                                            wire::Answer answer) {
        m_meter.Count(name, GetName(answer.outcome()), std::chrono::steady_clock::now() - begin);
        answer.set_number(call->number());
        answer.set_time(Clock::Get().GetUtcNow().time_since_epoch().count());
        visitor->conversation->Write(visitor->conversation->Keep(answer.SerializeAsString()));
        Listen(visitor);
    };
    std::string_view name = "unknown";
    try {
        const WorldCalls::Offer& offer = m_calls.Find(*visitor, call->kind());
        name = offer.name;
        m_gate.CheckCall(*visitor, offer.isSignIn);
        const auto work = [=, this, &offer](WorldFile& world) {
            wire::Answer answer;
            const double cost = WorldWorkers::Measure([&] {
                try {
                    answer.set_content(offer.answer(world, *visitor, call->request()));
                } catch (...) {
                    answer = MakeRefusal(std::current_exception());
                }
            });
            m_gate.Charge(*visitor, cost);
            finish(offer.name, std::move(answer));
        };
        if (!m_workers.Add(visitor->conversation->GetNetwork(), work))
            throw TooBusy("the world has too much to do");
    } catch (...) {
        finish(name, MakeRefusal(std::current_exception()));
    }
}

bool WorldService::IsWell() const
{
    return m_workers.GetSilence() < LongestSilence;
}

std::string WorldService::WriteMetrics() const
{
    std::vector<ServiceMeter::Figure> figures{
        {"players_connected", "Games that listen.", static_cast<double>(m_audience.GetCount())},
        {"jobs_waiting", "Calls that no thread has taken yet.", static_cast<double>(m_workers.CountWaiting())},
        {"conflicts", "Commits since the start that came too late and were sent again by their games.",
         static_cast<double>(m_calls.GetConflicts())},
        {"database_silent_seconds", "Since the database last answered.", m_workers.GetSilence().count()}};
    if (const UtcTime tended = m_workers.GetTendTime(); tended != UtcTime())
        figures.push_back({"upkeep_age_seconds",
                           "Since rankings were last drawn up. Only the process that does it tells.",
                           std::chrono::duration<double>(Clock::Get().GetUtcNow() - tended).count()});
    return m_meter.Write(figures);
}

} // namespace lantern
