// The client of a world's service: one connection at a time, reopened when it is needed. Calls are repeated until they
// are answered, so every call may arrive twice. Used on the store's thread.
#pragma once

#include "engine/device/Clock.h"
#include "engine/documents/WorldBackend.h"
#include "net/SubscribedDocuments.h"
#include "net/WorldConnection.h"

#include <chrono>
#include <optional>
#include <random>
#include <string>

namespace lantern {

class ServiceClient
{
public:
    ServiceClient(WorldAddress address, BackendStatus& status, std::chrono::seconds timeout);

    // For the calls that follow. None at first.
    void SetSession(const std::string& session);
    // To be called when a sign-in has authenticated the connection with this session.
    void HandleSignIn(std::string session);
    // Returns the number of the connection. What was read on an older one may be wrong, since the world may have been
    // restored from a backup meanwhile.
    int Connect();

    enum class Retries
    {
        UntilTimeout, // then ConnectionLost
        Endless       // until the store closes; for a service that has answered before
    };
    template <class Request, class Answer>
    Answer Ask(const Call<Request, Answer>& call, const Request& request, Retries retries = Retries::UntilTimeout)
    {
        Answer answer;
        if (!answer.ParseFromString(CallWithRetries(call.kind, request.SerializeAsString(), retries)))
            throw StoreError("malformed answer from the server");
        return answer;
    }

    // To be called when the last call has written something for this session. A world that lacks this write, since it
    // was restored from a backup, refuses the session from now on: WorldRolledBack.
    void NoteWrite() { m_written = m_lastAnswer; }

    // What is new in a document since it was `seen`. The first call subscribes to the document.
    std::optional<SubscribedDocuments::State> GetUpdate(const DocumentReference& document,
                                                        const std::optional<DocumentVersion>& seen);
    // Whether to call GetUpdate again: an update has arrived, or the connection is new and has no subscriptions yet.
    // Call this regularly, since it also reconnects after an outage.
    bool HasUpdates();

private:
    using Reply = WorldConnection::Reply;
    using Time = std::chrono::steady_clock;

    std::string CallWithRetries(uint32_t kind, const std::string& request, Retries retries);
    Reply TryCall(uint32_t kind, const std::string& request);
    bool IsSessionOver() const; // the service doesn't know the session
    void Wait(Time::duration pause);
    void SyncClock(UtcTime calledAt, Time::duration roundTrip);

    const WorldAddress m_address;
    BackendStatus& m_status;
    const std::chrono::milliseconds m_timeout;
    ConnectionThread m_thread;
    std::optional<WorldConnection> m_connection;
    int m_connectionCount = 0;
    std::shared_ptr<SubscribedDocuments> m_subscribed; // on this connection
    bool m_isSignedIn = false;                         // the session was signed in on it

    std::string m_session;
    std::string m_process;    // the service's, when it last answered the session
    int64_t m_lastAnswer = 0; // the service's time in its last answer
    int64_t m_written = 0;    // the same for the session's last write

    bool m_hasAnswered = false;
    bool m_hasGivenUp = false;  // the store is closing, and a call has failed since
    Time::time_point m_nextTry; // see HasUpdates
    std::minstd_rand m_random{std::random_device()()};
};

} // namespace lantern
