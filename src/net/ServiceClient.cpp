#include "net/ServiceClient.h"

#include "engine/async/Scheduler.h"
#include "net/Outcome.h"

#include <algorithm>
#include <condition_variable>
#include <mutex>

namespace lantern {

namespace {

constexpr std::chrono::seconds ShutdownTimeout{2}; // for the answer, once the store is closing
constexpr std::chrono::seconds MaxWorkWait{10};    // see Scheduler::ReportStalledWork
constexpr std::chrono::milliseconds FirstRetryDelay{100};
constexpr std::chrono::milliseconds MaxRetryDelay{5000};
constexpr std::chrono::milliseconds MaxReconnectDelay{3000}; // of subscribers
constexpr std::chrono::seconds ClockTolerance{2};
constexpr size_t CallHeaderBytes = 32; // around a request

} // namespace

ServiceClient::ServiceClient(WorldAddress address, BackendStatus& status, std::chrono::seconds timeout)
    : m_address(std::move(address)),
      m_status(status),
      m_timeout(timeout)
{
}

void ServiceClient::SetSession(const std::string& session)
{
    if (session == m_session)
        return;
    m_connection.reset();
    m_session = session;
    m_process.clear();
    m_written = 0; // another session has written nothing yet
}

void ServiceClient::HandleSignIn(std::string session)
{
    m_session = std::move(session);
    m_isSignedIn = true;
    m_subscribed->Clear();
    ++m_connectionCount; // this user may see other things
}

int ServiceClient::Connect()
{
    if (m_connection && !m_connection->GetEnd())
        return m_connectionCount;
    if (m_connection && !m_connection->GetHandshakeAnswer().process().empty())
        m_process = m_connection->GetHandshakeAnswer().process();
    m_subscribed = std::make_shared<SubscribedDocuments>();
    WorldConnection::Settings settings{
        .address = m_address, .handshake = MakeHandshake(m_session), .answerTimeout = m_timeout * 3 / 4};
    if (m_written != 0 && !m_session.empty()) {
        settings.handshake.set_process(m_process);
        settings.handshake.set_written(m_written);
    }
    settings.onUpdate = [subscribed = m_subscribed](const wire::DocumentUpdate& update) {
        subscribed->ApplyUpdate(update);
    };
    m_connection.emplace(m_thread, std::move(settings));
    m_isSignedIn = false;
    m_nextTry = {};
    return ++m_connectionCount;
}

// --- calls ---

std::string ServiceClient::CallWithRetries(uint32_t kind, const std::string& request, Retries retries)
{
    if (request.size() > MaxRequestBytes - CallHeaderBytes)
        throw StoreError("the request is too large");
    if (m_hasGivenUp)
        throw ConnectionLost("the server wasn't reached before the game quit");
    const auto begin = Time::now();
    auto silentSince = begin;
    for (int attempt = 0;; ++attempt) {
        Reply reply = TryCall(kind, request);
        const wire::Answer::Outcome outcome = reply.answer.outcome();
        // The service refuses most calls of an unauthenticated client, and closes the connection at large ones.
        if (IsSessionOver() &&
            (outcome == wire::Answer::REFUSED || (reply.status == Reply::Disconnected && attempt > 0)))
            throw SessionOver("the session has ended");
        if (reply.status == Reply::Answered && outcome != wire::Answer::UNAVAILABLE) {
            m_hasAnswered = m_status.isReachable = true;
            if (outcome == wire::Answer::OK)
                return std::move(*reply.answer.mutable_content());
            if (outcome != wire::Answer::BUSY) // try again
                Throw(reply.answer);
            silentSince = Time::now();
        } else if (reply.status != Reply::Disconnected || attempt > 0) {
            m_status.isReachable = false;
        }
        // An address that never answered is likely to be wrong.
        const bool isTimedOut = Time::now() - silentSince > (m_hasAnswered ? m_timeout : m_timeout * 3 / 10) ||
                                (reply.status == Reply::WrongServer && !m_hasAnswered);
        m_hasGivenUp = m_status.ending.stop_requested();
        if (m_hasGivenUp || (isTimedOut && (retries == Retries::UntilTimeout || !m_hasAnswered))) {
            if (reply.fault)
                std::rethrow_exception(reply.fault);
            Throw(reply.answer);
        }
        if (Time::now() - begin > MaxWorkWait)
            Scheduler::Get().ReportStalledWork();
        // Exponential backoff with jitter, so that clients don't all come back at the same moment.
        const auto delay = std::min(FirstRetryDelay * (1 << std::min(attempt, 10)), MaxRetryDelay);
        Wait(delay * std::uniform_int_distribution(50, 100)(m_random) / 100);
    }
}

bool ServiceClient::IsSessionOver() const
{
    return !m_session.empty() && !m_isSignedIn && m_connection->WasOpen() &&
           m_connection->GetHandshakeAnswer().user_id().empty();
}

ServiceClient::Reply ServiceClient::TryCall(uint32_t kind, const std::string& request)
{
    struct Exchange // outlives this call, which may give up before the reply
    {
        std::mutex mutex;
        std::condition_variable_any wake;
        std::optional<Reply> reply;
    };
    const auto exchange = std::make_shared<Exchange>();
    const auto hasCome = [&] { return exchange->reply.has_value(); };
    Connect();
    const auto begin = Time::now();
    const UtcTime calledAt = Clock::Get().GetUtcNow();
    m_connection->Send(kind, request, [exchange](Reply reply) {
        const std::lock_guard lock(exchange->mutex);
        exchange->reply = std::move(reply);
        exchange->wake.notify_one();
    });
    std::unique_lock lock(exchange->mutex);
    if (!exchange->wake.wait(lock, m_status.ending, hasCome) &&
        !exchange->wake.wait_for(lock, ShutdownTimeout, hasCome))
        return {Reply::Failed,
                {},
                std::make_exception_ptr(ConnectionLost("the server didn't answer before the game quit"))};
    if (exchange->reply->answer.time() != 0) {
        m_lastAnswer = exchange->reply->answer.time();
        SyncClock(calledAt, Time::now() - begin);
    }
    return std::move(*exchange->reply);
}

// Sets the game's clock by the service's. The service answered at some moment of the call, so a clock that showed that
// time during the call is left alone, as are small differences.
void ServiceClient::SyncClock(UtcTime calledAt, Time::duration roundTrip)
{
    const UtcTime answered{std::chrono::milliseconds(m_lastAnswer)};
    const auto length = std::chrono::duration_cast<std::chrono::milliseconds>(roundTrip);
    const auto [first, last] = std::minmax({calledAt, calledAt + length, Clock::Get().GetUtcNow()});
    if (answered >= first - ClockTolerance && answered <= last + ClockTolerance)
        return;
    Scheduler::Get().Post([now = answered + length / 2, arrived = Time::now()] {
        Clock::Get().SetUtcNow(now + std::chrono::duration_cast<std::chrono::milliseconds>(Time::now() - arrived));
    });
}

void ServiceClient::Wait(Time::duration pause)
{
    std::mutex mutex;
    std::unique_lock lock(mutex);
    std::condition_variable_any().wait_for(lock, m_status.ending, pause, [] { return false; });
}

// --- subscriptions ---

std::optional<SubscribedDocuments::State> ServiceClient::GetUpdate(const DocumentReference& document,
                                                                   const std::optional<DocumentVersion>& seen)
{
    Connect();
    if (m_subscribed->Add(document)) {
        wire::Document request;
        ToWire(document, request);
        m_connection->Ask(
            Calls::Watch, request, [subscribed = m_subscribed, document](const Reply& reply, const wire::Nothing&) {
                if (!reply.IsFine() && reply.answer.outcome() != wire::Answer::REFUSED) // it may be busy now
                    subscribed->Remove(document);
            });
    }
    return m_subscribed->FindUpdate(document, seen);
}

bool ServiceClient::HasUpdates()
{
    const Reply* end = m_connection ? m_connection->GetEnd() : nullptr;
    m_status.isRolledBack = end && end->answer.outcome() == wire::Answer::ROLLED_BACK;
    if (!m_connection || m_status.isRolledBack) // no updates before the next sign-in
        return false;
    if (!end && m_status.isReachable && !m_subscribed->mustRepeat)
        return m_subscribed->CheckForUpdates();

    // A random delay, so that thousands of clients don't all come back at the same moment.
    if (m_nextTry == Time::time_point())
        m_nextTry = Time::now() + MaxReconnectDelay * std::uniform_int_distribution(0, 100)(m_random) / 100;
    if (Time::now() < m_nextTry)
        return false;
    m_nextTry = {};
    m_subscribed->mustRepeat = false;
    if (!m_status.isReachable) {
        Connect();
        m_connection->Ask(Calls::FindUser, wire::Nothing(), [&status = m_status](const Reply& reply, const auto&) {
            if (reply.status == Reply::Answered && reply.answer.outcome() != wire::Answer::UNAVAILABLE)
                status.isReachable = true;
        });
    }
    return true;
}

} // namespace lantern
