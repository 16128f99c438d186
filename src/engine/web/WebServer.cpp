#include "engine/web/WebServer.h"

#include "engine/device/Log.h"
#include "engine/web/WebConnection.h"

#include <boost/asio/ssl.hpp>
#include <fmt/format.h>
#include <netinet/tcp.h>
#include <stdexcept>
#include <sys/resource.h>
#include <thread>
#include <vector>

namespace lantern {

namespace {

namespace asio = boost::asio;
using Tcp = asio::ip::tcp;
using Error = boost::system::error_code;

constexpr int MaxStartingConnections = 100; // connections without a slot in the limits yet
constexpr std::chrono::milliseconds AcceptRetryDelay{100};
constexpr int MaxSegmentBytes = 1220; // of TCP
// File descriptors that connections leave free for the process itself.
constexpr rlim_t ReservedFiles = 100;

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

struct WebServer::Impl
{
    // Each connection stays on one thread, so that its steps need no locks.
    struct IoThread
    {
        asio::io_context loop{1};
        asio::executor_work_guard<asio::io_context::executor_type> work{loop.get_executor()};
        std::jthread thread{[this] { loop.run(); }};

        ~IoThread() { loop.stop(); } // also when the server can't start
    };

    Impl(const WebServerSettings& given, PageHandler givenOnPageRequest, ConnectionHandler givenOnConnection)
        : context{given, std::move(givenOnPageRequest), std::move(givenOnConnection),
                  ConnectionLimits(given.connectionLimits), asio::thread_pool(given.threads)}
    {
        if (IsSecure())
            ReloadCertificate();
        Listen();
        port = acceptor.local_endpoint().port();
        for (int i = 0; i < settings.ioThreads; ++i)
            ioThreads.push_back(std::make_unique<IoThread>());
        Accept();
        thread = std::jthread([this] { loop.run(); });
    }
    ~Impl()
    {
        Stop();
        context.workers.join();
        for (const auto& ioThread : ioThreads)
            ioThread->loop.stop();
        for (const auto& ioThread : ioThreads)
            ioThread->thread.join();
    }

    void Stop()
    {
        loop.stop();
        if (thread.joinable())
            thread.join();
        acceptor.close();
        context.limits.Close(settings.shutdownTimeout);
        // Waits for the last handlers of closed connections, in two rounds since a handler may post another one.
        for (int round = 0; round < 2; ++round)
            for (const auto& ioThread : ioThreads)
                asio::post(ioThread->loop, asio::use_future).wait();
    }

    bool IsSecure() const { return !settings.certificate.empty(); }

    // Reloads the files when they have changed. A failed attempt is repeated even if their times stay the same.
    void ReloadCertificate()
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
            const Tcp::endpoint endpoint(address, settings.port);
            acceptor = Tcp::acceptor(loop, endpoint.protocol());
            acceptor.set_option(Tcp::acceptor::reuse_address(true));
            if (const int yes = 1; settings.sharesPort)
                setsockopt(acceptor.native_handle(), SOL_SOCKET, SO_REUSEPORT, &yes, sizeof(yes));
            if (endpoint.protocol() == Tcp::v6())
                acceptor.set_option(asio::ip::v6_only(false)); // dual stack: IPv4, too
            // Packets of 1,280 bytes pass everywhere. On some paths, such as VPNs, larger ones get lost without notice.
            setsockopt(acceptor.native_handle(), IPPROTO_TCP, TCP_MAXSEG, &MaxSegmentBytes, sizeof(MaxSegmentBytes));
            acceptor.bind(endpoint);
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
        IoThread& ioThread = *ioThreads[nextIoThread++ % ioThreads.size()];
        acceptor.async_accept(ioThread.loop, [this](const Error& error, Tcp::socket socket) {
            if (error) {
                retryTimer.expires_after(AcceptRetryDelay);
                return retryTimer.async_wait([this](const Error&) { Accept(); });
            }
            if (StartConnection(std::move(socket)))
                Accept();
        });
    }

    bool StartConnection(Tcp::socket socket); // false: accept no more until an I/O thread catches up

    WebServerContext context;
    const WebServerSettings& settings = context.settings;
    std::vector<std::unique_ptr<IoThread>> ioThreads;
    uint16_t port = 0;

    // Used by `thread`, which accepts connections.
    asio::ssl::context tls{asio::ssl::context::tls_server};
    std::pair<std::filesystem::file_time_type, std::filesystem::file_time_type> certificateTimes;
    size_t nextIoThread = 0;
    std::atomic<int> startingConnections = 0; // connections that their I/O threads haven't begun yet
    asio::io_context loop{1};
    asio::executor_work_guard<asio::io_context::executor_type> work{loop.get_executor()}; // also while accepting pauses
    Tcp::acceptor acceptor{loop};
    asio::steady_timer retryTimer{loop};
    std::jthread thread;
};

bool WebServer::Impl::StartConnection(Tcp::socket socket)
{
    rlimit files{};
    getrlimit(RLIMIT_NOFILE, &files);
    if (static_cast<rlim_t>(socket.native_handle()) + ReservedFiles >= files.rlim_cur) // the lowest free number is used
        return true;
    try {
        if (IsSecure())
            ReloadCertificate();
    } catch (const std::exception& error) { // it may be half written; the old one stays in use
        LogProblem(fmt::format("{}: {}", settings.certificate.string(), error.what()));
    }
    const bool canAccept = ++startingConnections < MaxStartingConnections;
    ServeConnection(context, std::move(socket), IsSecure() ? tls.native_handle() : nullptr, [this] {
        if (startingConnections-- == MaxStartingConnections)
            asio::post(loop, [this] { Accept(); });
    });
    return canAccept;
}

WebServer::WebServer(const WebServerSettings& settings, PageHandler onPageRequest, ConnectionHandler onConnection)
    : m_impl(std::make_unique<Impl>(settings, std::move(onPageRequest), std::move(onConnection)))
{
}

WebServer::~WebServer() = default;

uint16_t WebServer::GetPort() const
{
    return m_impl->port;
}

void WebServer::Stop()
{
    m_impl->Stop();
}

} // namespace lantern
