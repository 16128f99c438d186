#include "net/ServiceLink.h"

#include "engine/async/Scheduler.h"
#include "engine/device/Clock.h"
#include "net/ServiceTrust.h"

#include <algorithm>
#include <charconv>
#include <condition_variable>
#include <fmt/format.h>
#include <mutex>
#include <random>

namespace lantern {

namespace {

using namespace std::chrono_literals;

constexpr std::chrono::seconds LongestCall{15};
constexpr std::chrono::seconds PatienceOnTheWay{20};
constexpr std::chrono::seconds PatienceAtFirst{6}; // an address that never answered is likely to be wrong
constexpr std::chrono::seconds PatienceAtTheEnd{2};
constexpr std::chrono::seconds Silence{10}; // what is longer than that may be for ever
constexpr std::chrono::milliseconds FirstPause{100};
constexpr std::chrono::milliseconds LongestPause{5000};
constexpr std::chrono::seconds ClockTolerance{2};

std::shared_ptr<grpc::Channel> Connect(const WorldAddress& address, std::shared_ptr<ServiceTrust> trust)
{
    grpc::ChannelArguments arguments;
    arguments.SetMaxReceiveMessageSize(LargestAnswer);
    arguments.SetInt(GRPC_ARG_ENABLE_PER_MESSAGE_DECOMPRESSION, 0); // see WorldHost
    arguments.SetInt(GRPC_ARG_USE_LOCAL_SUBCHANNEL_POOL, 1);
    arguments.SetInt(GRPC_ARG_INITIAL_RECONNECT_BACKOFF_MS, 200);
    arguments.SetInt(GRPC_ARG_MIN_RECONNECT_BACKOFF_MS, 2000); // how long an attempt may take, too
    arguments.SetInt(GRPC_ARG_MAX_RECONNECT_BACKOFF_MS, 5000);
    arguments.SetInt(GRPC_ARG_KEEPALIVE_TIME_MS, 30000); // notices a connection that died without a word
    arguments.SetInt(GRPC_ARG_KEEPALIVE_TIMEOUT_MS, 10000);
    const bool isNumber6 = address.host.find(':') != std::string::npos;
    const std::string host = isNumber6 ? "[" + address.host + "]" : address.host;
    return grpc::CreateCustomChannel(fmt::format("{}:{}", host, address.port),
                                     ServiceTrust::MakeCredentials(std::move(trust)), arguments);
}

// Everybody who lost the same service comes back at a moment of his own.
std::chrono::milliseconds DrawPause(int attempt)
{
    thread_local std::minstd_rand random{std::random_device()()};
    const auto longest = std::min(FirstPause * (1 << std::min(attempt, 10)), LongestPause);
    return std::chrono::milliseconds(
        std::uniform_int_distribution<int64_t>(longest.count() / 2, longest.count())(random));
}

bool IsTemporary(grpc::StatusCode code)
{
    return code == grpc::StatusCode::UNAVAILABLE || code == grpc::StatusCode::DEADLINE_EXCEEDED ||
           code == grpc::StatusCode::RESOURCE_EXHAUSTED || code == grpc::StatusCode::CANCELLED;
}

std::string GetEntry(const grpc::ClientContext& context, const char* name) // that came with the answer
{
    const auto& entries = context.GetServerTrailingMetadata();
    const auto entry = entries.find(name);
    return entry == entries.end() ? "" : std::string(entry->second.data(), entry->second.size());
}

[[noreturn]] void Throw(const grpc::Status& status)
{
    switch (status.error_code()) {
    case grpc::StatusCode::PERMISSION_DENIED:
        throw AccessDenied(status.error_message());
    case grpc::StatusCode::UNAUTHENTICATED:
        throw SessionOver(status.error_message());
    case grpc::StatusCode::NOT_FOUND:
        throw NoNewAccount(status.error_message());
    case grpc::StatusCode::ABORTED:
        throw WorldWentBack(status.error_message());
    case grpc::StatusCode::FAILED_PRECONDITION:
        throw OtherVersion(status.error_message());
    case grpc::StatusCode::UNIMPLEMENTED:
        throw OtherVersion("what answers there is no world of this game, or one of another version");
    default:
        throw StoreError(fmt::format("the world can't do it: {}", status.error_message()));
    }
}

} // namespace

ServiceLink::ServiceLink(const WorldAddress& address, WorldContact& contact)
    : m_contact(contact),
      m_trust(std::make_shared<ServiceTrust>(address)),
      m_stub(wire::World::NewStub(Connect(address, m_trust)))
{
}

void ServiceLink::AddEntries(grpc::ClientContext& context, const std::string& session, const std::string& written)
{
    context.AddMetadata(ProtocolEntry, std::to_string(WireProtocol));
    if (!session.empty())
        context.AddMetadata(SessionEntry, session);
    if (!written.empty())
        context.AddMetadata(WrittenEntry, written);
}

std::string ServiceLink::GetWritten(const std::string& session) const
{
    return session.empty() || session != m_writer ? "" : m_written.process + " " + m_written.time;
}

void ServiceLink::NoteWrite(const std::string& session)
{
    m_writer = session;
    m_written = m_answer;
}

void ServiceLink::Repeat(const std::string& session, Patience patience, const Start& start)
{
    if (m_hasGivenUp)
        throw ConnectionLost("the world couldn't be reached before the game ended");
    const auto begin = Time::now();
    auto silentSince = begin;
    for (int attempt = 0;; ++attempt) {
        const grpc::Status status = Try(session, start);
        const bool isBusy = status.error_code() == grpc::StatusCode::RESOURCE_EXHAUSTED; // it says: come again
        if (isBusy || !IsTemporary(status.error_code())) {
            m_hasAnswered = m_contact.isReachable = true;
            if (status.ok())
                return;
            if (!isBusy)
                Throw(status);
            silentSince = Time::now();
        } else {
            m_contact.isReachable = false;
            ++m_breakCount;
        }
        const std::exception_ptr fault = m_trust->GetFault();
        const bool isTooLong = Time::now() - silentSince > (m_hasAnswered ? PatienceOnTheWay : PatienceAtFirst) ||
                               (fault && !m_hasAnswered);
        m_hasGivenUp = m_contact.ending.stop_requested();
        if (m_hasGivenUp || (isTooLong && (patience == Patience::Some || !m_hasAnswered))) {
            if (fault)
                std::rethrow_exception(fault);
            if (status.error_code() == grpc::StatusCode::DEADLINE_EXCEEDED)
                throw TimedOut("the world doesn't answer in time");
            throw ConnectionLost("the world can't be reached: " + status.error_message());
        }
        if (Time::now() - begin > Silence)
            Scheduler::Get().StopWaiting();
        Wait(DrawPause(attempt));
    }
}

grpc::Status ServiceLink::Try(const std::string& session, const Start& start)
{
    grpc::ClientContext context;
    AddEntries(context, session, GetWritten(session));
    context.set_deadline(std::chrono::system_clock::now() + LongestCall);

    std::mutex mutex;
    std::condition_variable_any wake;
    std::optional<grpc::Status> answer;
    const auto isAnswered = [&] { return answer.has_value(); };
    const auto begin = Time::now();
    const UtcTime asked = Clock::Get().GetUtcNow();
    start(context, [&](grpc::Status status) {
        std::lock_guard lock(mutex);
        answer = std::move(status);
        wake.notify_one();
    });
    std::unique_lock lock(mutex);
    if (!wake.wait(lock, m_contact.ending, isAnswered) && !wake.wait_for(lock, PatienceAtTheEnd, isAnswered))
        context.TryCancel();
    wake.wait(lock, isAnswered);
    if (const std::string time = GetEntry(context, TimeEntry); !time.empty()) {
        m_answer = {GetEntry(context, ProcessEntry), time};
        if (answer->ok() && session == m_writer)
            m_written.process = m_answer.process;
        TakeTime(asked, Time::now() - begin);
    }
    return *answer;
}

// The service's time is the game's. It answered at some moment of the call, so a clock that showed that time meanwhile
// is left alone, as are small differences: nothing jumps.
void ServiceLink::TakeTime(UtcTime asked, Time::duration roundTrip)
{
    const std::string& time = m_answer.time;
    int64_t milliseconds = 0;
    if (std::from_chars(time.data(), time.data() + time.size(), milliseconds).ec != std::errc())
        return;
    const UtcTime answered{std::chrono::milliseconds(milliseconds)};
    const auto length = std::chrono::duration_cast<std::chrono::milliseconds>(roundTrip);
    const auto [first, last] = std::minmax({asked, asked + length, Clock::Get().GetUtcNow()});
    if (answered >= first - ClockTolerance && answered <= last + ClockTolerance)
        return;
    Scheduler::Get().Post([now = answered + length / 2, arrived = Time::now()] {
        Clock::Get().SetUtcNow(now + std::chrono::duration_cast<std::chrono::milliseconds>(Time::now() - arrived));
    });
}

void ServiceLink::Wait(Time::duration pause)
{
    std::mutex mutex;
    std::unique_lock lock(mutex);
    std::condition_variable_any().wait_for(lock, m_contact.ending, pause, [] { return false; });
}

} // namespace lantern
