// How a client handles services that misbehave.
#include "net/WorldConnection.h"

#include "engine/documents/StoreError.h"
#include "net/Certificates.h"
#include "net/Wire.h"

#include <boost/asio.hpp>
#include <boost/asio/ssl.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/ssl.hpp>
#include <boost/beast/websocket.hpp>
#include <boost/beast/websocket/ssl.hpp>
#include <future>
#include <gtest/gtest.h>
#include <thread>

namespace lantern {
namespace {

namespace asio = boost::asio;
namespace beast = boost::beast;
using Tcp = asio::ip::tcp;
using Stream = beast::websocket::stream<beast::ssl_stream<Tcp::socket>>;
using Reply = WorldConnection::Reply;

// Runs the test's handler for each connection, one after the other, until it throws or returns.
class ScriptedService
{
public:
    explicit ScriptedService(std::function<void(Stream&)> serve, bool speaksOldProtocol = false)
        : m_serve(std::move(serve))
    {
        const CertificatePair pair = MakeSelfSignedCertificate();
        m_tls.use_certificate_chain(asio::buffer(pair.certificate));
        m_tls.use_private_key(asio::buffer(pair.key), asio::ssl::context::pem);
        const auto choose = [](SSL*, const unsigned char** chosen, unsigned char* size, const unsigned char* offered,
                               unsigned, void*) {
            *chosen = offered + 1;
            *size = *offered;
            return SSL_TLSEXT_ERR_OK;
        };
        if (!speaksOldProtocol)
            SSL_CTX_set_alpn_select_cb(m_tls.native_handle(), choose, nullptr);
        address.port = m_acceptor.local_endpoint().port();
        address.fingerprint = GetFingerprint(pair.certificate);
        m_thread = std::jthread([this](const std::stop_token& stop) {
            while (!stop.stop_requested())
                try {
                    Stream stream(m_acceptor.accept(), m_tls);
                    stream.next_layer().handshake(asio::ssl::stream_base::server);
                    m_serve(stream);
                } catch (const std::exception&) {
                }
        });
    }
    ~ScriptedService()
    {
        m_thread.request_stop();
        Tcp::socket last(m_loop);
        last.connect(m_acceptor.local_endpoint()); // wakes it
    }

    WorldAddress address{"127.0.0.1"};

private:
    const std::function<void(Stream&)> m_serve;
    asio::io_context m_loop;
    asio::ssl::context m_tls{asio::ssl::context::tls_server};
    Tcp::acceptor m_acceptor{m_loop, {asio::ip::address_v4::loopback(), 0}};
    std::jthread m_thread;
};

wire::Call ReadCall(Stream& stream)
{
    beast::flat_buffer buffer;
    stream.read(buffer);
    wire::Call call;
    EXPECT_TRUE(call.ParseFromArray(buffer.data().data(), static_cast<int>(buffer.size())));
    return call;
}

void WriteAnswer(Stream& stream, const std::string& content, uint32_t number)
{
    wire::Answer answer;
    answer.set_number(number);
    answer.set_content(content);
    stream.binary(true);
    stream.write(asio::buffer(answer.SerializeAsString()));
}

void AcceptClient(Stream& stream)
{
    stream.accept();
    WriteAnswer(stream, "", ReadCall(stream).number());
}

Reply Ask(WorldConnection& connection, const std::string& request = "")
{
    const auto answer = std::make_shared<std::promise<Reply>>();
    connection.Send(Calls::Challenge.kind, request, [answer](Reply reply) { answer->set_value(std::move(reply)); });
    return answer->get_future().get();
}

template <class Fault>
bool Is(const Reply& reply)
{
    try {
        if (reply.fault)
            std::rethrow_exception(reply.fault);
    } catch (const Fault&) {
        return true;
    } catch (const std::exception&) {
    }
    return false;
}

TEST(WorldConnection, ReportsWhyServiceFails)
{
    struct Case
    {
        const char* name;
        std::function<void(Stream&)> serve;
        Reply::Status status;
        bool (*isFault)(const Reply&);
        bool speaksOldProtocol = false;
    };
    const Case cases[] = {
        {"a web page",
         [](Stream& stream) {
             beast::flat_buffer buffer;
             stream.next_layer().read_some(buffer.prepare(1000));
             const std::string page = "HTTP/1.1 200 OK\r\nContent-Length: 0\r\n\r\n";
             asio::write(stream.next_layer(), asio::buffer(page));
         },
         Reply::WrongServer, Is<OtherVersion>},
        {"a server of an older version", [](Stream&) {}, Reply::WrongServer, Is<OtherVersion>, true},
        {"closes during the handshake", [](Stream&) {}, Reply::Failed, Is<ConnectionLost>},
        {"never answers",
         [](Stream& stream) {
             AcceptClient(stream);
             for (;;)
                 ReadCall(stream);
         },
         Reply::Failed, Is<TimedOut>},
        {"closes before it answers",
         [](Stream& stream) {
             AcceptClient(stream);
             ReadCall(stream);
         },
         Reply::Disconnected, Is<ConnectionLost>},
        {"a malformed message",
         [](Stream& stream) {
             AcceptClient(stream);
             stream.write(asio::buffer(std::string("nonsense")));
             ReadCall(stream);
         },
         Reply::Failed, Is<ConnectionLost>},
        {"an oversized answer",
         [](Stream& stream) {
             AcceptClient(stream);
             WriteAnswer(stream, std::string(MaxAnswerBytes + 1000, 'x'), ReadCall(stream).number());
         },
         Reply::Disconnected, Is<ConnectionLost>},
        {"a malformed update",
         [](Stream& stream) {
             AcceptClient(stream);
             WriteAnswer(stream, "x", 0);
             ReadCall(stream);
         },
         Reply::Failed, Is<ConnectionLost>},
    };
    ConnectionThread thread;
    for (const Case& each : cases) {
        const ScriptedService service(each.serve, each.speaksOldProtocol);
        const bool isSilent = each.isFault == Is<TimedOut>;
        const std::chrono::milliseconds timeout = isSilent ? std::chrono::seconds(1) : std::chrono::minutes(10);
        WorldConnection connection(thread, {.address = service.address, .answerTimeout = timeout});
        const Reply reply = Ask(connection);
        EXPECT_EQ(reply.status, each.status) << each.name << ": " << reply.GetProblem();
        EXPECT_TRUE(each.isFault(reply)) << each.name << ": " << reply.GetProblem();
        EXPECT_EQ(Ask(connection).status, each.status) << each.name << ": later calls fail in the same way";
    }
}

TEST(WorldConnection, SlowTransferIsNoTimeout)
{
    static constexpr std::chrono::milliseconds pause{400};
    static constexpr size_t size = 1 << 20;
    const ScriptedService service([](Stream& stream) {
        AcceptClient(stream);
        beast::flat_buffer call;
        for (size_t step = 1; step <= 9; ++step) {
            std::this_thread::sleep_for(pause);
            while (call.size() < size / 9 * step)
                stream.read_some(call, 16 << 10);
        }
        while (!stream.is_message_done())
            stream.read_some(call, 16 << 10);
        std::this_thread::sleep_for(2 * pause); // the call has arrived, and isn't answered yet
        wire::Answer answer;
        answer.set_number(2);
        answer.set_content(std::string(100, 'x'));
        const std::string text = answer.SerializeAsString();
        for (size_t i = 0; i < text.size(); i += 12) {
            std::this_thread::sleep_for(pause);
            stream.write_some(i + 12 >= text.size(), asio::buffer(text.substr(i, 12)));
        }
        ReadCall(stream);
    });
    ConnectionThread thread;
    WorldConnection connection(thread, {.address = service.address, .answerTimeout = std::chrono::seconds(3)});
    const Reply reply = Ask(connection, std::string(size, 'x'));
    EXPECT_EQ(reply.answer.content(), std::string(100, 'x')) << reply.GetProblem();
}

TEST(WorldConnection, CanBeDestroyedAtAnyMoment)
{
    const ScriptedService service([](Stream& stream) {
        AcceptClient(stream);
        for (;;)
            WriteAnswer(stream, "", ReadCall(stream).number());
    });
    auto named = service.address;
    named.host = "localhost";
    for (int moment = 0; moment < 60; ++moment) {
        std::atomic<int> answers = 0;
        {
            ConnectionThread thread;
            WorldConnection connection(thread, {.address = moment % 2 ? named : service.address});
            for (int i = 0; i < 3; ++i)
                connection.Send(Calls::Challenge.kind, "", [&](const Reply&) { ++answers; });
            std::this_thread::sleep_for(std::chrono::microseconds(300 * moment));
        }
        EXPECT_EQ(answers, 3) << "each callback runs once";
    }
}

} // namespace
} // namespace lantern
