// The client's end of a connection to a world's service: a WebSocket over TLS, used only once the certificate has been
// checked against the world's address. Thousands of them may share a thread.
#pragma once

#include "engine/documents/WorldAddress.h"
#include "net/Calls.h"

#include <chrono>
#include <exception>
#include <functional>
#include <memory>
#include <string>
#include <type_traits>
#include <utility>

namespace lantern {

// The first message of a connection. Without a session the client is unauthenticated.
wire::Handshake MakeHandshake(const std::string& session = {});

// An I/O thread for any number of connections. It outlives them.
class ConnectionThread
{
public:
    ConnectionThread();
    ~ConnectionThread();
    ConnectionThread(const ConnectionThread&) = delete;
    ConnectionThread& operator=(const ConnectionThread&) = delete;

private:
    friend class WorldConnection;
    struct Impl;
    const std::unique_ptr<Impl> m_impl;
};

// Thread-safe. May be destroyed at any moment.
class WorldConnection
{
public:
    // The result of a call. When the service refuses the connection, all its calls get this result.
    struct Reply
    {
        enum Status
        {
            Answered,
            Disconnected, // the open connection has ended, as when a service restarts: try again
            Failed,
            WrongServer // the server isn't the world that the address names, or is of another version
        };
        Status status = Answered;
        wire::Answer answer = {};
        std::exception_ptr fault = {}; // a StoreError, when there is no answer

        bool IsFine() const { return status == Answered && answer.outcome() == wire::Answer::OK; }
        std::string GetProblem() const; // an error message for logs; empty when it is fine
    };

    struct Settings
    {
        WorldAddress address;
        wire::Handshake handshake = MakeHandshake();
        std::chrono::milliseconds answerTimeout = std::chrono::seconds(15);
        std::string sourceAddress = {}; // IP address to connect from; empty: any of this machine
        // Called on the connection's thread. What it throws ends the connection.
        std::function<void(const wire::DocumentUpdate&)> onUpdate = [](const wire::DocumentUpdate&) {};
    };

    WorldConnection(ConnectionThread& thread, Settings settings);
    ~WorldConnection();
    WorldConnection(const WorldConnection&) = delete;
    WorldConnection& operator=(const WorldConnection&) = delete;

    // `done` is called once, on the connection's thread, perhaps after this object was destroyed.
    template <class Request, class Answer>
    void Ask(const Call<Request, Answer>& call, const Request& request,
             std::type_identity_t<std::function<void(Reply, Answer)>> done);
    void Send(uint32_t kind, std::string request, std::function<void(Reply)> done);

    bool IsOpen() const;         // the handshake is done
    const Reply* GetEnd() const; // why the connection has ended; none while it exists
    bool WasOpen() const;
    wire::HandshakeAnswer GetHandshakeAnswer() const; // empty unless it was

private:
    struct Impl;
    std::shared_ptr<Impl> m_impl;
};

template <class Request, class Answer>
void WorldConnection::Ask(const Call<Request, Answer>& call, const Request& request,
                          std::type_identity_t<std::function<void(Reply, Answer)>> done)
{
    Send(call.kind, request.SerializeAsString(), [done = std::move(done)](Reply reply) {
        Answer answer;
        if (reply.IsFine() && !answer.ParseFromString(reply.answer.content()))
            reply.answer.set_outcome(wire::Answer::UNREADABLE);
        done(std::move(reply), std::move(answer));
    });
}

} // namespace lantern
