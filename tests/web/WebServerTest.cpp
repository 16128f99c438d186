// An HTTP server and its clients, some of which are slow or break the protocol.
#include "engine/web/WebServer.h"

#include <arpa/inet.h>
#include <future>
#include <gtest/gtest.h>
#include <netinet/tcp.h>
#include <sys/socket.h>
#include <thread>
#include <unistd.h>

namespace lantern {
namespace {

WebPage HandlePageRequest(const PageRequest& request)
{
    if (request.path != "/page")
        return {};
    return {"Title", request.form ? request.form->at("name") : "no form", "http://127.0.0.1/<", {{"a", "\"b\""}}};
}

std::string MakeUrl(const WebServer& server, const char* path)
{
    return "http://127.0.0.1:" + std::to_string(server.GetPort()) + path;
}

class Connection
{
public:
    explicit Connection(const WebServer& server, const char* from = "127.0.0.1")
        : m_socket(socket(AF_INET, SOCK_STREAM, 0))
    {
        sockaddr_in place{.sin_family = AF_INET, .sin_addr = {inet_addr(from)}};
        EXPECT_EQ(bind(m_socket, reinterpret_cast<sockaddr*>(&place), sizeof(place)), 0);
        place.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        place.sin_port = htons(server.GetPort());
        EXPECT_EQ(connect(m_socket, reinterpret_cast<sockaddr*>(&place), sizeof(place)), 0);
    }
    ~Connection() { close(m_socket); }
    Connection(const Connection&) = delete;
    Connection& operator=(const Connection&) = delete;

    bool Send(std::string_view text) const
    {
        return send(m_socket, text.data(), text.size(), MSG_NOSIGNAL) == static_cast<ssize_t>(text.size());
    }
    // Until the server ends the connection.
    std::string Receive() const
    {
        std::string received;
        char buffer[4096];
        for (ssize_t count; (count = read(m_socket, buffer, sizeof(buffer))) > 0;)
            received.append(buffer, count);
        return received;
    }

    int GetMaxSegmentBytes() const
    {
        int bytes = 0;
        socklen_t size = sizeof(bytes);
        EXPECT_EQ(getsockopt(m_socket, IPPROTO_TCP, TCP_MAXSEG, &bytes, &size), 0);
        return bytes;
    }

    // Switches to WebSocket.
    void Upgrade() const
    {
        EXPECT_TRUE(Send("GET / HTTP/1.1\r\nHost: localhost\r\nUpgrade: websocket\r\nConnection: Upgrade\r\n"
                         "Sec-WebSocket-Key: AAAAAAAAAAAAAAAAAAAAAA==\r\nSec-WebSocket-Version: 13\r\n\r\n"));
        char letter = 0;
        for (std::string head; !head.ends_with("\r\n\r\n") && read(m_socket, &letter, 1) == 1;)
            head += letter;
    }

private:
    int m_socket;
};

TEST(WebServerTest, PagesEscapeUserInput)
{
    const WebServer server({}, HandlePageRequest);
    const std::string name = "<script>&\"' + ü";
    const std::string shown =
        RequestWebBlocking({.url = MakeUrl(server, "/page"), .body = WriteForm({{"name", name}, {"x", ""}})}).body;
    EXPECT_NE(shown.find("&#60;script&#62;&#38;&#34;&#39; + ü"), std::string::npos) << shown;
    EXPECT_NE(shown.find("value=\"&#34;b&#34;\""), std::string::npos) << shown;
    EXPECT_NE(shown.find("action=\"http://127.0.0.1/&#60;\""), std::string::npos) << shown;
    EXPECT_NE(RequestWebBlocking({.url = MakeUrl(server, "/page")}).body.find("no form"), std::string::npos);
    EXPECT_EQ(RequestWebBlocking({.url = MakeUrl(server, "/other")}).status, 404);
    EXPECT_EQ(RequestWebBlocking({.url = MakeUrl(server, "/page"), .body = "a=b"}).status, 404)
        << "the handler has thrown";
}

TEST(WebServerTest, ClientsSendPacketsThatPassTunnels)
{
    constexpr int MinPacketBytes = 1280; // of IPv6, which every path lets through
    constexpr int HeaderBytes = 60;
    const WebServer server({}, HandlePageRequest);
    EXPECT_LE(Connection(server).GetMaxSegmentBytes(), MinPacketBytes - HeaderBytes);
}

TEST(WebServerTest, ConnectionOverAddressLimitClosesOldest)
{
    const WebServer server(
        {.connectionLimits = {.maxUnauthenticatedPerNetwork = 2}, .requestTimeout = std::chrono::hours(1)},
        HandlePageRequest);
    const Connection first(server), second(server), third(server), other(server, "127.0.0.2");
    EXPECT_EQ(first.Receive(), "") << "closed in favour of the new connection";
    EXPECT_TRUE(other.Send("GET /page HTTP/1.1\r\n\r\n"));
    EXPECT_TRUE(other.Receive().starts_with("HTTP/1.1 200"));
}

TEST(WebServerTest, LimitsCountClientsBehindLoadBalancer)
{
    const WebServer server({.isBehindBalancer = true,
                            .connectionLimits = {.maxUnauthenticatedPerNetwork = 1},
                            .requestTimeout = std::chrono::hours(1)},
                           HandlePageRequest);
    const auto call = [&](const char* from) {
        auto connection = std::make_unique<Connection>(server);
        connection->Send("PROXY TCP4 " + std::string(from) + " 10.0.0.1 51234 80\r\n");
        return connection;
    };
    const auto first = call("192.168.1.20"), second = call("192.168.1.20"), other = call("192.168.1.21");
    EXPECT_EQ(first->Receive(), "") << "closed in favour of the new connection";
    for (const auto& welcome : {second.get(), other.get()}) {
        EXPECT_TRUE(welcome->Send("GET /page HTTP/1.1\r\n\r\n"));
        EXPECT_TRUE(welcome->Receive().starts_with("HTTP/1.1 200"));
    }
    const Connection past(server);
    EXPECT_TRUE(past.Send("GET /page HTTP/1.1\r\n\r\n"));
    EXPECT_EQ(past.Receive(), "") << "the client address is unknown";
}

TEST(WebServerTest, StoppedServerReleasesMessageHandlers)
{
    const auto kept = std::make_shared<int>();
    std::promise<void> asked;
    WebServer server({.shutdownTimeout = std::chrono::milliseconds(0)}, HandlePageRequest,
                     [&, kept](const std::shared_ptr<MessageConnection>& connection) {
                         connection->Read(100, [&asked, kept, connection](const std::string&) {
                             connection->Write(connection->TrackMessage(std::string(100 << 20, 'x')));
                             connection->Read(100, [kept, connection](const std::string&) {});
                             asked.set_value();
                         });
                     });
    const long before = kept.use_count();
    const Connection stalled(server);
    stalled.Upgrade();
    EXPECT_TRUE(stalled.Send(std::string("\x82\x80\0\0\0\0", 6)));
    asked.get_future().wait();
    server.Stop();
    EXPECT_EQ(kept.use_count(), before);
}

TEST(WebServerTest, UnfinishedMessageTimesOut)
{
    const WebServer server({.idleTimeout = std::chrono::milliseconds(100)}, HandlePageRequest,
                           [](const std::shared_ptr<MessageConnection>& connection) {
                               connection->Read(100, [connection](const std::string&) {});
                           });
    const Connection slow(server);
    slow.Upgrade();
    EXPECT_TRUE(slow.Send(std::string("\x82\x82\0\0\0\0x", 7)));
    EXPECT_EQ(slow.Receive(), "") << "it would wait for ever";
}

// The client never pauses for long, so a timeout for each read wouldn't stop it.
TEST(WebServerTest, SlowRequestTimesOut)
{
    const WebServer server({.requestTimeout = std::chrono::milliseconds(100)}, HandlePageRequest);
    const Connection slow(server);
    int letters = 0;
    while (letters < 2000 && slow.Send("x")) {
        ++letters;
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
    EXPECT_LT(letters, 2000);
}

} // namespace
} // namespace lantern
