#include "net/WorldConnection.h"

#include "engine/device/Owned.h"
#include "engine/documents/StoreError.h"
#include "net/Certificates.h"
#include "net/Wire.h"

#include <algorithm>
#include <atomic>
#include <boost/asio.hpp>
#include <boost/asio/ssl.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/http.hpp>
#include <boost/beast/ssl.hpp>
#include <boost/beast/websocket.hpp>
#include <boost/beast/websocket/ssl.hpp>
#include <deque>
#include <fmt/format.h>
#include <linux/sockios.h>
#include <map>
#include <mutex>
#include <netinet/tcp.h>
#include <sys/ioctl.h>
#include <thread>
#include <vector>

namespace lantern {

namespace {

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace http = beast::http;
namespace websocket = beast::websocket;
using Tcp = asio::ip::tcp;
using Error = boost::system::error_code;
using Time = std::chrono::steady_clock;

constexpr std::chrono::seconds ConnectTimeout{3}; // to one of the host's endpoints
constexpr std::chrono::seconds PingInterval{15};  // pings, by which both sides notice a dead connection
constexpr std::chrono::seconds RouteInterval{2};  // while an answer is awaited; see HasMoved
constexpr size_t MaxAnswerHeaderBytes = 64;
constexpr size_t MaxIdleBufferBytes = 16 << 10; // kept for the next answer; larger ones are rare

// The address as a browser writes it.
std::string GetName(const WorldAddress& address)
{
    const bool isIpv6 = address.host.find(':') != std::string::npos;
    return fmt::format("{}{}{}:{}", isIpv6 ? "[" : "", address.host, isIpv6 ? "]" : "", address.port);
}

std::string WriteCertificates(STACK_OF(X509) * chain)
{
    const Owned<BIO, BIO_free> text(BIO_new(BIO_s_mem()));
    for (int i = 0; i < sk_X509_num(chain); ++i)
        PEM_write_bio_X509(text.get(), sk_X509_value(chain, i));
    char* data = nullptr;
    const long size = BIO_get_mem_data(text.get(), &data);
    return {data, static_cast<size_t>(size)};
}

// Throws UntrustedWorld unless the certificates match the address.
void VerifyCertificate(const std::string& certificates, const WorldAddress& address)
{
    try {
        if (address.fingerprint.empty())
            VerifyCertificateChain(certificates, address.host);
        else if (GetFingerprint(certificates) != address.fingerprint)
            throw UntrustedWorld("the server's certificate doesn't match the fingerprint in its address");
    } catch (const UntrustedWorld&) {
        throw;
    } catch (const std::exception& error) {
        throw UntrustedWorld(error.what());
    }
}

} // namespace

wire::Handshake MakeHandshake(const std::string& session)
{
    wire::Handshake handshake;
    handshake.set_protocol(WireProtocol);
    handshake.set_session(session);
    return handshake;
}

// --- the thread ---

struct ConnectionThread::Impl
{
    Impl()
    {
        tls.set_verify_mode(asio::ssl::verify_none); // VerifyCertificate does, and can say what is wrong
        SSL_CTX_set_min_proto_version(tls.native_handle(), TLS1_2_VERSION);
        SSL_CTX_set_mode(tls.native_handle(), SSL_MODE_RELEASE_BUFFERS);
        constexpr std::string_view protocol = "\x08http/1.1";
        SSL_CTX_set_alpn_protos(tls.native_handle(), reinterpret_cast<const unsigned char*>(protocol.data()),
                                static_cast<unsigned>(protocol.size()));
        thread = std::jthread([this] { loop.run(); });
    }
    ~Impl() { work.reset(); } // the thread ends with the last connection
    Impl(const Impl&) = delete;
    Impl& operator=(const Impl&) = delete;

    asio::io_context loop{1};
    asio::executor_work_guard<asio::io_context::executor_type> work = asio::make_work_guard(loop);
    asio::ssl::context tls{asio::ssl::context::tls_client};
    std::jthread thread; // last: ends first
};

ConnectionThread::ConnectionThread() : m_impl(std::make_unique<Impl>()) {}

ConnectionThread::~ConnectionThread() = default;

// --- the connection ---

// Lives while one of its operations is pending. Everything but the atomic members is used only on its thread.
struct WorldConnection::Impl : std::enable_shared_from_this<Impl>
{
    Impl(ConnectionThread::Impl& thread, Settings given)
        : settings(std::move(given)),
          source(settings.sourceAddress.empty() ? asio::ip::address() : asio::ip::make_address(settings.sourceAddress)),
          loop(thread.loop),
          stream(thread.loop, thread.tls),
          answerTimer(thread.loop),
          pingTimer(thread.loop)
    {
    }

    // --- the end ---

    // What fails ends the connection.
    auto Then(void (Impl::*step)())
    {
        return [self = shared_from_this(), step](const Error& error, size_t = 0) {
            if (self->IsOver())
                return;
            if (error)
                self->Fail<ConnectionLost>("the connection to the server failed: " + error.message(),
                                           self->state == Open ? Reply::Disconnected : Reply::Failed);
            else
                ((*self).*step)();
        };
    }

    template <class Fault>
    void Fail(const std::string& text, Reply::Status status = Reply::Failed)
    {
        End({status, {}, std::make_exception_ptr(Fault(text))});
    }

    void End(Reply reason)
    {
        if (IsOver())
            return;
        end = std::move(reason);
        state = Over;
        if (hostLookup) {
            const std::lock_guard lock(hostLookup->mutex);
            hostLookup->connection = nullptr;
        }
        beast::get_lowest_layer(stream).close();
        answerTimer.cancel();
        pingTimer.cancel();
        for (const auto& [number, done] : std::exchange(pendingCalls, {}))
            done(end);
    }

    // --- steps to an open connection ---

    void Begin()
    {
        Add(Calls::Begin.kind, settings.handshake.SerializeAsString(),
            [this](Reply reply) { HandleHandshakeAnswer(std::move(reply)); });
        Error noAddress;
        const auto number = asio::ip::make_address(settings.address.host, noAddress);
        hasHostName = noAddress.failed();
        if (hasHostName)
            return ResolveHost();
        endpoints = {{number, settings.address.port}};
        Connect();
    }

    // Looking up the host's name may take long and can't be cancelled, so it runs on a detached thread.
    void ResolveHost()
    {
        hostLookup = std::make_shared<HostLookup>();
        hostLookup->connection = this;
        const auto ask = [hostLookup = hostLookup, host = settings.address.host, port = settings.address.port] {
            asio::io_context none;
            Error error;
            const auto found = Tcp::resolver(none).resolve(host, std::to_string(port), error);
            const std::lock_guard lock(hostLookup->mutex);
            if (!hostLookup->connection)
                return;
            asio::post(hostLookup->connection->loop, [self = hostLookup->connection->shared_from_this(), error, found] {
                if (error)
                    return self->Fail<ConnectionLost>("can't resolve the server's address: " + error.message());
                self->endpoints.assign(found.begin(), found.end());
                self->Connect();
            });
        };
        try {
            std::thread(ask).detach();
        } catch (const std::system_error& error) {
            Fail<ConnectionLost>(error.what());
        }
    }

    // Tries the endpoints one after the other.
    void Connect()
    {
        if (IsOver())
            return;
        auto& socket = beast::get_lowest_layer(stream);
        const Tcp::endpoint endpoint = endpoints.front();
        if (!source.is_unspecified()) {
            if (source.is_v4() != endpoint.address().is_v4() && endpoints.size() > 1)
                return ConnectToNext();
            Error error;
            socket.socket().open(endpoint.protocol(), error);
            socket.socket().bind({source, 0}, error);
            if (error)
                return Fail<ConnectionLost>(
                    fmt::format("can't connect from {}: {}", source.to_string(), error.message()));
        }
        socket.expires_after(ConnectTimeout);
        socket.async_connect(endpoint, [self = shared_from_this()](const Error& error) {
            if (!error || self->endpoints.size() == 1)
                return self->Then(&Impl::Encrypt)(error);
            beast::get_lowest_layer(self->stream).close();
            self->ConnectToNext();
        });
    }

    void ConnectToNext()
    {
        endpoints.erase(endpoints.begin());
        Connect();
    }

    void Encrypt()
    {
        auto& socket = beast::get_lowest_layer(stream);
        socket.expires_never(); // from here on `answerTimer` is the timeout, and then `pingTimer`
        Error ignored;
        socket.socket().set_option(Tcp::no_delay(true), ignored);
        if (hasHostName)
            SSL_set_tlsext_host_name(GetTls(), settings.address.host.c_str());
        stream.next_layer().async_handshake(asio::ssl::stream_base::client, Then(&Impl::Upgrade));
    }

    void Upgrade()
    {
        try {
            VerifyCertificate(WriteCertificates(SSL_get_peer_cert_chain(GetTls())), settings.address);
        } catch (const UntrustedWorld&) {
            return End({Reply::WrongServer, {}, std::current_exception()});
        }
        stream.control_callback([this](auto, auto) { isSilent = false; });
        stream.read_message_max(MaxAnswerBytes + MaxAnswerHeaderBytes);
        stream.auto_fragment(false); // one frame tells the service the size of the message
        stream.binary(true);
        stream.async_handshake(response, GetName(settings.address), "/world", [self = shared_from_this()](Error error) {
            if (!error || self->IsOver() || !self->IsOtherVersion(error))
                return self->Then(&Impl::SendHandshake)(error);
            self->Fail<OtherVersion>("not a Lanternroad server, or one of another version", Reply::WrongServer);
        });
    }

    // The server answers like a web page, or hasn't negotiated HTTP/1.1 by ALPN, as today's services do.
    bool IsOtherVersion(const Error& error)
    {
        if (error == websocket::condition::handshake_failed)
            return http::to_status_class(response.result()) != http::status_class::server_error; // else a balancer
        const unsigned char* protocol = nullptr;
        unsigned length = 0;
        SSL_get0_alpn_selected(GetTls(), &protocol, &length);
        return length == 0;
    }

    void SendHandshake()
    {
        WriteFirst();
        Read();
        SendPing();
    }

    void HandleHandshakeAnswer(Reply reply)
    {
        if (IsOver())
            return;
        if (!reply.IsFine())
            return End(std::move(reply));
        handshakeAnswer.ParseFromString(reply.answer.content());
        wasOpen = true;
        state = Open;
        Write();
    }

    // --- calls and answers ---

    void Add(uint32_t kind, std::string request, std::function<void(Reply)> done)
    {
        if (IsOver())
            return done(end);
        wire::Call call;
        call.set_number(++lastNumber);
        call.set_kind(kind);
        call.set_request(std::move(request));
        out.push_back(call.SerializeAsString());
        if (pendingCalls.empty())
            waitingSince = Time::now();
        pendingCalls.emplace(lastNumber, std::move(done));
        if (!std::exchange(isTimed, true))
            CheckTimeout();
        Write();
    }

    void Write()
    {
        if (state == Open && !isWriting && !out.empty())
            WriteFirst();
    }

    void WriteFirst()
    {
        isWriting = true;
        stream.async_write(asio::buffer(out.front()), Then(&Impl::FinishFirstWrite));
    }

    void FinishFirstWrite()
    {
        out.pop_front();
        FinishWriting();
    }

    void FinishWriting()
    {
        isWriting = false;
        Write();
    }

    // When the server's machine last confirmed a part of what is being sent, or was when this was called before.
    Time::time_point GetUploadTime()
    {
        const int socket = beast::get_lowest_layer(stream).socket().native_handle();
        int unconfirmed = 0;
        ioctl(socket, SIOCOUTQ, &unconfirmed);
        if (std::exchange(isUploading, unconfirmed != 0) || isUploading) {
            tcp_info info{};
            socklen_t size = sizeof(info);
            getsockopt(socket, IPPROTO_TCP, TCP_INFO, &info, &size);
            uploadedAt = Time::now() - std::chrono::milliseconds(info.tcpi_last_ack_recv);
        }
        return uploadedAt;
    }

    // Sends a ping. Not by Beast's own timeouts, whose pings may outlive the stream.
    void SendPing()
    {
        if (std::exchange(isSilent, true) && Time::now() - GetUploadTime() >= PingInterval)
            return Fail<ConnectionLost>("the server stopped answering", Reply::Disconnected);
        if (!std::exchange(isWriting, true))
            stream.async_ping({}, Then(&Impl::FinishWriting));
        pingTimer.expires_after(PingInterval);
        pingTimer.async_wait(Then(&Impl::SendPing));
    }

    void Read() { stream.async_read_some(in, 0, Then(&Impl::HandleData)); }

    void HandleData()
    {
        isSilent = false;
        if (stream.is_message_done())
            return HandleAnswer();
        waitingSince = Time::now(); // on a slow connection, a large answer takes longer than the timeout
        Read();
    }

    void HandleAnswer()
    {
        wire::Answer answer;
        const bool isReadable = answer.ParseFromArray(in.data().data(), static_cast<int>(in.size()));
        in.consume(in.size());
        if (in.capacity() > MaxIdleBufferBytes)
            in.shrink_to_fit();
        const auto call = pendingCalls.find(answer.number());
        if (isReadable && answer.number() == 0)
            HandleUpdate(answer);
        else if (!isReadable || call == pendingCalls.end())
            Fail<ConnectionLost>("malformed message from the server");
        else {
            waitingSince = Time::now();
            const auto done = std::move(call->second);
            pendingCalls.erase(call);
            done({Reply::Answered, std::move(answer)});
        }
        if (!IsOver())
            Read();
    }

    void HandleUpdate(const wire::Answer& answer)
    {
        try {
            wire::DocumentUpdate update;
            if (!update.ParseFromString(answer.content()))
                throw ConnectionLost("malformed update from the server");
            settings.onUpdate(update);
        } catch (const std::exception& error) {
            Fail<ConnectionLost>(error.what());
        }
    }

    // Ends the connection when an answer is overdue.
    void CheckTimeout()
    {
        isTimed = !pendingCalls.empty();
        if (!isTimed)
            return;
        const auto late = std::max(waitingSince, GetUploadTime()) + settings.answerTimeout;
        if (Time::now() >= late)
            return Fail<TimedOut>("the server didn't answer in time");
        if (Time::now() - waitingSince >= RouteInterval && HasMoved())
            return Fail<ConnectionLost>("this machine is in another network now", Reply::Disconnected);
        answerTimer.expires_at(std::min<Time::time_point>(late, Time::now() + RouteInterval));
        answerTimer.async_wait([self = shared_from_this()](const Error&) {
            if (!self->IsOver())
                self->CheckTimeout();
        });
    }

    // Whether a new connection to the server would have another source address, as in another Wi-Fi network. This one
    // is dead then, but neither side is told.
    bool HasMoved()
    {
        if (state != Open || !source.is_unspecified())
            return false;
        Error error;
        const auto own = beast::get_lowest_layer(stream).socket().local_endpoint(error).address();
        for (const Tcp::endpoint& endpoint : endpoints) { // a network without IPv6 has no route to the first one
            asio::ip::udp::socket route(loop);
            route.connect({endpoint.address(), endpoint.port()}, error); // sends nothing
            if (!error)
                return route.local_endpoint(error).address() != own;
        }
        return false; // no network: it may come back as it was
    }

    enum State
    {
        Opening,
        Open,
        Over
    };
    bool IsOver() const { return state == Over; }
    SSL* GetTls() { return stream.next_layer().native_handle(); }

    Settings settings;
    const asio::ip::address source;
    asio::io_context& loop;
    bool hasHostName = false; // not only an IP address
    struct HostLookup
    {
        std::mutex mutex;
        Impl* connection = nullptr; // guarded; none once the connection is gone
    };
    std::shared_ptr<HostLookup> hostLookup;
    std::vector<Tcp::endpoint> endpoints; // of the host: the one in use, and those that remain
    websocket::stream<beast::ssl_stream<beast::tcp_stream>, false> stream;
    websocket::response_type response;

    std::deque<std::string> out; // calls that haven't been sent
    bool isWriting = false;      // the first of them
    beast::flat_buffer in;
    std::map<uint32_t, std::function<void(Reply)>> pendingCalls; // by number
    uint32_t lastNumber = 0;

    asio::steady_timer answerTimer;
    bool isTimed = false;
    Time::time_point waitingSince; // while calls wait
    bool isUploading = false;
    Time::time_point uploadedAt; // see GetUploadTime

    asio::steady_timer pingTimer; // after the handshake
    bool isSilent = false;        // since the last ping

    std::atomic<State> state = Opening;
    std::atomic<bool> wasOpen = false;
    wire::HandshakeAnswer handshakeAnswer; // stays as it is once the connection was open
    Reply end;                             // stays as it is once it is over
};

std::string WorldConnection::Reply::GetProblem() const
{
    try {
        if (fault)
            std::rethrow_exception(fault);
        return IsFine() ? "" : answer.content();
    } catch (const std::exception& error) {
        return error.what();
    }
}

WorldConnection::WorldConnection(ConnectionThread& thread, Settings settings)
    : m_impl(std::make_shared<Impl>(*thread.m_impl, std::move(settings)))
{
    asio::post(m_impl->loop, [impl = m_impl] { impl->Begin(); });
}

WorldConnection::~WorldConnection()
{
    asio::io_context& loop = m_impl->loop;
    asio::post(loop, [impl = std::move(m_impl)] { impl->Fail<ConnectionLost>("closed by the client"); });
}

void WorldConnection::Send(uint32_t kind, std::string request, std::function<void(Reply)> done)
{
    asio::post(m_impl->loop, [impl = m_impl, kind, request = std::move(request), done = std::move(done)]() mutable {
        impl->Add(kind, std::move(request), std::move(done));
    });
}

bool WorldConnection::IsOpen() const
{
    return m_impl->state == Impl::Open;
}

const WorldConnection::Reply* WorldConnection::GetEnd() const
{
    return m_impl->IsOver() ? &m_impl->end : nullptr;
}

bool WorldConnection::WasOpen() const
{
    return m_impl->wasOpen;
}

wire::HandshakeAnswer WorldConnection::GetHandshakeAnswer() const
{
    return m_impl->wasOpen ? m_impl->handshakeAnswer : wire::HandshakeAnswer();
}

} // namespace lantern
