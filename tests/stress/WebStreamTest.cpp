// Clients and a server exchange messages of all sizes, in both directions at once and in pieces of any length. Some
// clients are slow, and some disconnect without notice. The others receive everything in order.
#include "../core/TempFolder.h"
#include "engine/web/WebServer.h"
#include "net/WorldHost.h"
#include "Stress.h"

#include <boost/asio.hpp>
#include <boost/asio/ssl.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/websocket.hpp>
#include <boost/beast/websocket/ssl.hpp>
#include <cstdio>
#include <deque>
#include <gtest/gtest.h>
#include <random>

namespace lantern {
namespace {

namespace asio = boost::asio;
namespace beast = boost::beast;
using Tcp = asio::ip::tcp;
using Error = boost::system::error_code;
using Random = std::mt19937_64;

constexpr int Clients = 12;
constexpr int Messages = 12; // of a client
constexpr int AnswersPerMessage = 2;
constexpr size_t MaxMessageBytes = 2 << 20, MaxFragmentBytes = 64 << 10;

size_t PickSize(Random& random, size_t max) // small ones as often as large ones
{
    // Halves the limit 0 to 16 times, so each order of magnitude is equally likely: 2 MiB shrinks
    // to 32 bytes at the least, 64 KiB to 1. A limit below 64 KiB could become 0 here, and the
    // division below would fail.
    max >>= random() % 17;
    return 1 + random() % max;
}

// Both sides know what comes next.
std::string MakeMessage(Random& random)
{
    // One less than the picked size, so that empty messages occur, too. Each message takes three
    // numbers from the generator whatever its length, which keeps the generators of both sides in
    // step.
    std::string text(PickSize(random, MaxMessageBytes) - 1, '\0');
    for (auto state = static_cast<uint32_t>(random()); char& letter : text)
        letter = static_cast<char>((state = state * 1664525 + 1013904223) >> 24);
    return text;
}

// --- the server's side ---

struct Session
{
    std::shared_ptr<MessageConnection> connection;
    // Copies of the client's m_messages and m_answers: the first predicts what arrives, the second
    // makes the answers.
    Random client, server;
};

void ReadNext(const std::shared_ptr<Session>& session)
{
    // The callback holds the session, which keeps it alive while a read is pending. MakeMessage
    // advances the generator, so it must run exactly once for each message, and in the order of
    // arrival.
    session->connection->Read(MaxMessageBytes, [session](const std::string& message) {
        EXPECT_TRUE(message == MakeMessage(session->client)) << message.size();
        for (int i = 0; i < AnswersPerMessage; ++i)
            session->connection->Write(session->connection->TrackMessage(MakeMessage(session->server)));
        ReadNext(session);
    });
}

void StartSession(const std::shared_ptr<MessageConnection>& connection)
{
    // The client's first message is its seed in decimal. A seed of 141 starts the generator for
    // its messages at 141 and the one for the answers at 142, as in TestClient.
    connection->Read(100, [connection](const std::string& seed) {
        ReadNext(
            std::make_shared<Session>(Session{connection, Random(std::stoull(seed)), Random(std::stoull(seed) + 1)}));
    });
}

// --- the client's side ---

// How much a connection takes and gives at once.
class RandomFragments
{
public:
    Random random;

private:
    friend beast::rate_policy_access;
    // Asked before each transfer for the most it may move, here 1 byte to 64 KiB. It is never 0,
    // which would make the stream wait for its timer. No budget is used up, so the functions below
    // have nothing to do.
    size_t available_read_bytes() { return PickSize(random, MaxFragmentBytes); }
    size_t available_write_bytes() { return PickSize(random, MaxFragmentBytes); }
    void transfer_read_bytes(size_t) {}
    void transfer_write_bytes(size_t) {}
    void on_timer() {}
};

class TestClient
{
    template <class Step>
    auto Then(Step step)
    {
        // Serves handlers with and without a byte count. Closing the socket makes pending
        // operations complete with an error; the flag keeps these from being reported as failures
        // or continuing the chain.
        return [this, step](const Error& error, size_t = 0) {
            if (m_isClosed)
                return;
            EXPECT_FALSE(error) << error.message() << ", seed " << m_seed;
            error ? Disconnect() : step();
        };
    }

public:
    TestClient(asio::io_context& loop, asio::ssl::context& tls, const WebServer& server, bool isBehindBalancer,
               uint64_t seed)
        : m_seed(seed),
          m_random(seed + 2),
          m_stream(loop, tls)
    {
        auto& connection = beast::get_lowest_layer(m_stream);
        connection.rate_policy().random.seed(seed + 3);
        Tcp::socket& socket = connection.socket();
        // Opened by hand, because segment size and receive buffer must be set before connecting to
        // have their full effect on the connection.
        socket.open(Tcp::v4());
        if (const int segment = 1000; m_random() % 2) { // a slow one
            setsockopt(socket.native_handle(), IPPROTO_TCP, TCP_MAXSEG, &segment, sizeof(segment));
            socket.set_option(Tcp::socket::receive_buffer_size(16 << 10));
        }
        socket.connect({asio::ip::address_v4::loopback(), server.GetPort()});
        socket.set_option(Tcp::no_delay(true));
        // The header goes out in plain text ahead of TLS. Its 43 bytes leave out the terminating
        // zero of the literal.
        if (isBehindBalancer) // the header sometimes comes together with the client's first bytes
            socket.send(asio::buffer("PROXY TCP4 192.168.1.20 10.0.0.1 51234 80\r\n", 43),
                        m_random() % 4 ? MSG_MORE : 0);
        SSL_set_max_proto_version(GetTls(), m_random() % 3 ? TLS1_3_VERSION : TLS1_2_VERSION);
        // From 512 to 16384 bytes, the range that OpenSSL accepts for a record.
        SSL_set_max_send_fragment(GetTls(), 512 + m_random() % (SSL3_RT_MAX_PLAIN_LENGTH - 511));
        m_stream.next_layer().async_handshake(asio::ssl::stream_base::client, Then([this] { Upgrade(); }));
    }

private:
    SSL* GetTls() { return m_stream.next_layer().native_handle(); }

    void Upgrade()
    {
        m_stream.binary(true);
        m_stream.read_message_max(MaxMessageBytes);
        m_stream.async_handshake("localhost", "/", Then([this] {
                                     // The seed must be the first message, since the server needs
                                     // it to check the others. From here on, writing and reading
                                     // are two independent chains, so both directions are busy at
                                     // once.
                                     m_message = std::to_string(m_seed);
                                     m_stream.async_write(asio::buffer(m_message), Then([this] { WriteNext(); }));
                                     ReadNext();
                                 }));
    }

    void WriteNext()
    {
        // Called once more after the last message is written, which raises m_written to 13. More
        // than Messages therefore means that the last write has completed, not just begun.
        if (m_written++ == Messages)
            return CloseIfDone();
        // Only TLS 1.3 can change keys in mid-stream. Half of these updates ask the server to
        // change its keys as well.
        if (SSL_version(GetTls()) == TLS1_3_VERSION && m_random() % 3 == 0)
            SSL_key_update(GetTls(), m_random() % 2 ? SSL_KEY_UPDATE_REQUESTED : SSL_KEY_UPDATE_NOT_REQUESTED);
        m_message = MakeMessage(m_messages);
        m_stream.async_write(asio::buffer(m_message), Then([this] { WriteNext(); }));
    }

    void ReadNext()
    {
        // Comes before the check for the end, and never applies when m_lastAnswer is -1. With 0,
        // the client leaves without reading a single answer.
        if (m_received == m_lastAnswer)
            return Disconnect();
        if (m_received == Messages * AnswersPerMessage)
            return CloseIfDone();
        m_stream.async_read(m_answer, Then([this] {
                                EXPECT_TRUE(beast::buffers_to_string(m_answer.data()) == MakeMessage(m_answers))
                                    << "answer " << m_received << ", seed " << m_seed;
                                // Reading appends to the buffer, so the next answer would
                                // otherwise follow this one.
                                m_answer.clear();
                                ++m_received;
                                ReadNext();
                            }));
    }

    void CloseIfDone()
    {
        // Both chains call this at their end. The first finds the other unfinished and does
        // nothing, the second closes, so the closing handshake starts once and cuts nothing off.
        if (m_written > Messages && m_received == Messages * AnswersPerMessage)
            m_stream.async_close(beast::websocket::close_code::normal, Then([this] { Disconnect(); }));
    }

    void Disconnect()
    {
        // Set before closing, so that handlers still to come find it. There is no closing
        // handshake here, which is how some clients vanish without notice.
        m_isClosed = true;
        beast::get_lowest_layer(m_stream).close();
    }

    const uint64_t m_seed;
    Random m_random, m_messages{m_seed}, m_answers{m_seed + 1};
    beast::websocket::stream<asio::ssl::stream<beast::basic_stream<Tcp, asio::any_io_executor, RandomFragments>>>
        m_stream;
    // One client in eight leaves early, after 0 to 11 of its 24 answers. Must stay below m_random,
    // which it draws from during construction.
    const int m_lastAnswer =
        m_random() % 8 ? -1 : static_cast<int>(m_random() % Messages); // answer before it disconnects
    int m_written = 0, m_received = 0;
    std::string m_message;
    beast::flat_buffer m_answer;
    bool m_isClosed = false;
};

TEST(WebStream, DeliversMessagesThroughAnyFragmentation)
{
    const int rounds = GetStressOptions().count ? GetStressOptions().count : 2;
    const TempFolder folder;
    EnsureSelfSignedCertificate(folder.path);
    asio::ssl::context tls(asio::ssl::context::tls_client);
    for (int round = 0; round < rounds && !HasFailure(); ++round) {
        const bool isBehindBalancer = round % 2 == 0;
        const WebServer server(
            {.certificate = folder.path / SelfSignedCertificateFile,
             .key = folder.path / SelfSignedKeyFile,
             .listenAt = "127.0.0.1",
             .isBehindBalancer = isBehindBalancer,
             .ioThreads = 2,
             .requestTimeout = std::chrono::minutes(5),
             .idleTimeout = std::chrono::minutes(5)},
            [](const PageRequest&) { return PageResponse(); }, StartSession);
        asio::io_context loop;
        std::deque<TestClient> clients;
        for (int client = 0; client < Clients; ++client)
            clients.emplace_back(loop, tls, server, isBehindBalancer,
                                 GetStressOptions().seed + (round * Clients + client) * 10);
        // Returns when no client has an operation pending, so each has finished or disconnected
        // before the server goes.
        loop.run();
    }
    std::printf("%d rounds, seed %llu\n", rounds, static_cast<unsigned long long>(GetStressOptions().seed));
}

} // namespace
} // namespace lantern
