#include "engine/web/WebServer.h"

#include "engine/device/Log.h"
#include "engine/web/WebConnection.h"

#include <boost/asio/ssl.hpp>
#include <fmt/format.h>
#include <stdexcept>
#include <sys/resource.h>
#include <thread>
#include <vector>

namespace lantern {

namespace {

namespace asio = boost::asio;
using Tcp = asio::ip::tcp;
using Error = boost::system::error_code;

constexpr int MostNewcomers = 100;                        // connections without a slot in the limits yet
constexpr std::chrono::milliseconds PauseAfterFault{100}; // in accept
// File descriptors that connections leave free for the server itself.
constexpr rlim_t OwnFiles = 100;

// ALPN: the first of these that the client offers.
int ChooseProtocol(SSL*, const unsigned char** chosen, unsigned char* length, const unsigned char* offered,
                   unsigned offeredLength, void*)
{
    static constexpr unsigned char known[] = "\x08http/1.1\x02h2"; // the choice is a part of it
    const int found = SSL_select_next_proto(const_cast<unsigned char**>(chosen), length, known, sizeof(known) - 1,
                                            offered, offeredLength);
    return found == OPENSSL_NPN_NEGOTIATED ? SSL_TLSEXT_ERR_OK : SSL_TLSEXT_ERR_NOACK;
}

asio::ssl::context ReadCertificate(const WebServerSettings& settings)
{
    asio::ssl::context tls(asio::ssl::context::tls_server);
    tls.set_options(asio::ssl::context::default_workarounds | asio::ssl::context::no_tlsv1 |
                    asio::ssl::context::no_tlsv1_1);
    tls.use_certificate_chain_file(settings.certificate.string());
    tls.use_private_key_file(settings.key.string(), asio::ssl::context::pem);
    if (SSL_CTX_check_private_key(tls.native_handle()) != 1) // a key of another type loads without an error
        throw std::runtime_error("the certificate doesn't match the key");
    // All clients support these. Others cost up to a hundred times as much CPU time, and a client could insist on them.
    SSL_CTX_set1_groups_list(tls.native_handle(), "X25519:P-256");
    SSL_CTX_set_session_cache_mode(tls.native_handle(), SSL_SESS_CACHE_OFF);
    if (settings.answerHttp2)
        SSL_CTX_set_alpn_select_cb(tls.native_handle(), ChooseProtocol, nullptr);
    return tls;
}

} // namespace

struct WebServer::Parts
{
    // Carries its connections on one thread, so that their steps need no locks.
    struct Carrier
    {
        asio::io_context loop{1};
        asio::executor_work_guard<asio::io_context::executor_type> work{loop.get_executor()};
        std::jthread thread{[this] { loop.run(); }};
    };

    Parts(const WebServerSettings& given, PageHandler givenShow, ConnectionHandler givenMeet)
        : context{given, std::move(givenShow), std::move(givenMeet), ConnectionLimits(given.connectionLimits),
                  asio::thread_pool(given.threads)}
    {
        if (IsSecure())
            RenewCertificate();
        Listen();
        port = acceptor.local_endpoint().port();
        for (int i = 0; i < settings.ioThreads; ++i)
            carriers.push_back(std::make_unique<Carrier>());
        Accept();
        thread = std::jthread([this] { loop.run(); });
    }
    ~Parts()
    {
        End();
        context.workers.join();
        for (const auto& carrier : carriers)
            carrier->loop.stop();
        for (const auto& carrier : carriers)
            carrier->thread.join();
    }

    void End()
    {
        loop.stop();
        if (thread.joinable())
            thread.join();
        acceptor.close();
        context.limits.Close(settings.shutdownTimeout);
        // Waits for the last handlers of closed connections, in two rounds since a handler may post another one.
        for (int round = 0; round < 2; ++round)
            for (const auto& carrier : carriers)
                asio::post(carrier->loop, asio::use_future).wait();
    }

    bool IsSecure() const { return !settings.certificate.empty(); }

    // Reloads the files when they have changed. A failed attempt is repeated even if their times stay the same.
    void RenewCertificate()
    {
        const std::pair times(last_write_time(settings.certificate), last_write_time(settings.key));
        if (certificateTimes == times)
            return;
        tls = ReadCertificate(settings);
        certificateTimes = times;
    }

    void Listen()
    {
        const auto listen = [&](const asio::ip::address& address) {
            const Tcp::endpoint place(address, settings.port);
            acceptor = Tcp::acceptor(loop, place.protocol());
            acceptor.set_option(Tcp::acceptor::reuse_address(true));
            if (const int yes = 1; settings.sharesPort)
                setsockopt(acceptor.native_handle(), SOL_SOCKET, SO_REUSEPORT, &yes, sizeof(yes));
            if (place.protocol() == Tcp::v6())
                acceptor.set_option(asio::ip::v6_only(false)); // dual stack: IPv4, too
            acceptor.bind(place);
            acceptor.listen();
        };
        if (!settings.listenAt.empty())
            return listen(asio::ip::make_address(settings.listenAt));
        if (!IsSecure())
            return listen(asio::ip::address_v4::loopback());
        try {
            listen(asio::ip::address_v6::any());
        } catch (const boost::system::system_error& error) {
            if (error.code() == asio::error::address_in_use)
                throw;
            listen(asio::ip::address_v4::any());
        }
    }

    void Accept()
    {
        Carrier& carrier = *carriers[nextCarrier++ % carriers.size()];
        acceptor.async_accept(carrier.loop, [this](const Error& error, Tcp::socket socket) {
            if (error) {
                pause.expires_after(PauseAfterFault);
                return pause.async_wait([this](const Error&) { Accept(); });
            }
            if (Welcome(std::move(socket)))
                Accept();
        });
    }

    bool Welcome(Tcp::socket socket); // false: pause accepting until a carrier catches up

    WebServerContext context;
    const WebServerSettings& settings = context.settings;
    std::vector<std::unique_ptr<Carrier>> carriers;
    uint16_t port = 0;

    // Used by `thread`, which accepts connections.
    asio::ssl::context tls{asio::ssl::context::tls_server};
    std::pair<std::filesystem::file_time_type, std::filesystem::file_time_type> certificateTimes;
    size_t nextCarrier = 0;
    std::atomic<int> newcomers = 0; // connections that their carriers haven't begun yet
    asio::io_context loop{1};
    asio::executor_work_guard<asio::io_context::executor_type> work{loop.get_executor()}; // also while accepting pauses
    Tcp::acceptor acceptor{loop};
    asio::steady_timer pause{loop};
    std::jthread thread;
};

bool WebServer::Parts::Welcome(Tcp::socket socket)
{
    rlimit files{};
    getrlimit(RLIMIT_NOFILE, &files);
    if (static_cast<rlim_t>(socket.native_handle()) + OwnFiles >= files.rlim_cur) // the lowest free number is used
        return true;
    try {
        if (IsSecure())
            RenewCertificate();
    } catch (const std::exception& error) { // it may be half written; the old one stays in use
        LogProblem(fmt::format("{}: {}", settings.certificate.string(), error.what()));
    }
    const bool hasTime = ++newcomers < MostNewcomers;
    ServeConnection(context, std::move(socket), IsSecure() ? tls.native_handle() : nullptr, [this] {
        if (newcomers-- == MostNewcomers)
            asio::post(loop, [this] { Accept(); });
    });
    return hasTime;
}

WebServer::WebServer(const WebServerSettings& settings, PageHandler show, ConnectionHandler meet)
    : m_parts(std::make_unique<Parts>(settings, std::move(show), std::move(meet)))
{
}

WebServer::~WebServer() = default;

uint16_t WebServer::GetPort() const
{
    return m_parts->port;
}

void WebServer::End()
{
    m_parts->End();
}

} // namespace lantern
