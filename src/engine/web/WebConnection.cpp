#include "engine/web/WebConnection.h"

#include "engine/device/Log.h"
#include "engine/web/ClientAddress.h"
#include "engine/web/WebStream.h"

#include <algorithm>
#include <boost/beast/core.hpp>
#include <boost/beast/http.hpp>
#include <boost/beast/websocket.hpp>
#include <deque>
#include <fmt/format.h>
#include <optional>

namespace lantern {

namespace {

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace http = beast::http;
namespace websocket = beast::websocket;
using Tcp = asio::ip::tcp;
using Error = boost::system::error_code;
using Time = std::chrono::steady_clock;

constexpr std::chrono::seconds MaxQueueTime{20}; // until a worker is free; browsers don't wait for long
constexpr std::chrono::minutes MaxConnectionAge{
    30}; // then the client reconnects, perhaps to a server that was added since
constexpr uint32_t MaxRequestPartBytes = 16 << 10; // of a request: its header, and its body
constexpr size_t MaxHandshakeBytes = 160 << 10;    // TLS allocates as much as the client announces
// A buffer grows with the data received, whatever length was announced.
constexpr size_t FirstReadBytes = 2 << 10, MaxReadBytes = 64 << 10;

// Lives while one of its operations is pending, or its user holds it.
class WebConnection : public MessageConnection, public std::enable_shared_from_this<WebConnection>
{
public:
    WebConnection(WebServerContext& context, Tcp::socket socket, SSL_CTX* tls)
        : m_context(context),
          m_stream(std::move(socket), tls),
          m_timer(m_stream.get_executor()),
          m_request(std::in_place)
    {
        m_request->header_limit(MaxRequestPartBytes);
        m_request->body_limit(MaxRequestPartBytes);
    }

    auto GetExecutor() { return m_stream.get_executor(); }

    void Begin()
    {
        Error ignored;
        m_address = GetSocket().remote_endpoint(ignored).address();
        GetSocket().set_option(Tcp::no_delay(true), ignored);
        SetTimeout(m_context.settings.requestTimeout);
        m_context.settings.isBehindBalancer ? ReadProxyHeader() : AcquireSlot();
    }

    // --- messages ---

    const std::string& GetRateLimitKey() const override { return m_slot->GetRateLimitKey(); }
    void SetAuthenticated() override { m_slot->SetAuthenticated(); }

    void Read(size_t maxBytes, MessageHandler onMessage) override
    {
        if (m_isClosed) // `onMessage` is destroyed at once: its owner may end now
            return;
        asio::post(GetExecutor(), [self = Self(), maxBytes, onMessage = std::move(onMessage)]() mutable {
            self->m_slot->SetReceived(0);
            if (self->m_isClosed || self->m_context.limits.IsClosed()) // what is unsent still goes out
                return;
            self->m_slot->SetBusy(!self->m_unsent.empty());
            self->SetTimeout(self->m_context.settings.idleTimeout);
            self->m_onMessage = std::move(onMessage);
            self->m_stream.read_message_max(maxBytes);
            self->m_message.clear();
            if (self->m_unsent.empty())
                self->ReadSome();
            else // back pressure: the client has to take an answer first
                self->m_readsLater = true;
        });
    }

    std::shared_ptr<const std::string> TrackMessage(std::string message) override
    {
        return m_context.limits.TrackMessage(std::move(message));
    }

    void Write(std::shared_ptr<const std::string> message) override
    {
        m_slot->AddUnsent(message->size());
        asio::post(GetExecutor(), [self = Self(), message = std::move(message)]() mutable {
            self->m_unsent.push_back(std::move(message));
            if (self->m_unsent.size() == 1)
                self->WriteFirst();
            else if (Time::now() - self->m_writeBegin > self->m_context.settings.idleTimeout)
                self->Close();
        });
    }

private:
    Tcp::socket& GetSocket() { return m_stream.next_layer().next_layer(); }
    SSL* GetTls() { return m_stream.next_layer().GetTls(); }
    std::shared_ptr<WebConnection> Self() { return shared_from_this(); }

    // What fails ends the connection.
    auto Then(void (WebConnection::*step)())
    {
        return [self = Self(), step](const Error& error, size_t = 0) {
            if (!error && !self->m_isClosed)
                ((*self).*step)();
        };
    }

    // Closes the connection after this time, unless the timeout is set again.
    void SetTimeout(std::chrono::milliseconds timeout)
    {
        m_timer.expires_after(timeout);
        m_timer.async_wait([self = weak_from_this()](const Error&) {
            if (const auto connection = self.lock();
                connection && connection->m_timer.expiry() <= Time::now()) // else it was extended
                connection->Close();
        });
    }

    // --- handshake ---

    void ReadProxyHeader()
    {
        GetSocket().async_read_some(m_buffer.prepare(FirstReadBytes), [self = Self()](const Error& error, size_t size) {
            if (error)
                return;
            self->m_buffer.commit(size);
            const auto text = self->m_buffer.cdata();
            try {
                const auto header = ParseProxyHeader({static_cast<const char*>(text.data()), text.size()});
                if (!header)
                    return self->ReadProxyHeader();
                self->m_address = header->client.value_or(self->m_address);
                self->m_buffer.consume(header->size);
                self->m_stream.next_layer().PutBack(beast::buffers_to_string(self->m_buffer.cdata()));
                self->m_buffer = {};
                self->AcquireSlot();
            } catch (const std::exception& invalid) { // a direct client, or a balancer without the protocol
                LogProblem(invalid.what());
            }
        });
    }

    void AcquireSlot()
    {
        m_slot.emplace(m_context.limits, lantern::GetRateLimitKey(m_address), [self = weak_from_this()] {
            auto connection = self.lock();
            if (!connection)
                return;
            const auto executor = connection->GetExecutor(); // where it is also destroyed
            asio::post(executor, [connection = std::move(connection)] { connection->CloseUnlessBusy(); });
        });
        if (GetTls())
            m_stream.next_layer().async_wait_readable(Then(&WebConnection::Handshake));
        else
            ReadRequest();
    }

    void Handshake()
    {
        m_slot->SetReceived(MaxHandshakeBytes);
        m_stream.next_layer().async_handshake(Then(&WebConnection::ChooseHttpVersion));
    }

    void ChooseHttpVersion()
    {
        m_slot->SetReceived(0);
        IsOverHttp2() ? AnswerHttp2() : ReadRequest();
    }

    // While the server drains, a request that has come in the meantime is still answered.
    void CloseUnlessBusy()
    {
        if (m_context.limits.IsDraining() && m_slot->IsBusy())
            return;
        Close();
    }

    bool IsOverHttp2()
    {
        const unsigned char* chosen = nullptr;
        unsigned length = 0;
        SSL_get0_alpn_selected(GetTls(), &chosen, &length);
        return length == 2;
    }

    // Repeated until the deadline.
    void AnswerHttp2()
    {
        const auto received = m_buffer.cdata();
        m_message = m_context.settings.answerHttp2({static_cast<const char*>(received.data()), received.size()});
        if (m_message.empty())
            return ReadHttp2();
        asio::async_write(m_stream.next_layer(), asio::buffer(m_message), Then(&WebConnection::ReadHttp2));
    }

    void ReadHttp2()
    {
        if (m_buffer.size() > MaxRequestPartBytes)
            return;
        m_stream.next_layer().async_read_some(m_buffer.prepare(MaxRequestPartBytes),
                                              [self = Self()](const Error& error, size_t size) {
                                                  self->m_buffer.commit(size);
                                                  if (!error)
                                                      self->AnswerHttp2();
                                              });
    }

    void ReadRequest()
    {
        http::async_read(m_stream.next_layer(), m_buffer, *m_request, Then(&WebConnection::HandleRequest));
    }

    void HandleRequest()
    {
        if (!websocket::is_upgrade(m_request->get()) || !m_context.onConnection)
            return RunPageHandler();
        // Clients send the pings. Beast could send them, too, but such a ping may outlive its stream.
        m_stream.control_callback([this](auto, auto) {
            if (m_stream.is_message_done())
                SetTimeout(m_context.settings.idleTimeout);
        });
        m_stream.binary(true);
        m_stream.auto_fragment(false);
        m_stream.async_accept(m_request->get(), Then(&WebConnection::StartMessages));
    }

    void StartMessages()
    {
        m_request.reset();
        m_buffer = {};
        SetTimeout(m_context.settings.idleTimeout);
        m_context.onConnection(Self());
    }

    // --- a page ---

    void RunPageHandler()
    {
        m_timer.cancel();
        m_slot->SetBusy(true);
        const auto& request = m_request->get();
        PageRequest pageRequest{std::string(request.target()), std::nullopt, m_slot->GetRateLimitKey()};
        if (request.method() == http::verb::post)
            pageRequest.form = ReadForm(request.body());
        asio::post(m_context.workers,
                   [self = Self(), pageRequest = std::move(pageRequest), asked = Time::now()]() mutable {
                       PageResponse response;
                       try {
                           if (Time::now() - asked < MaxQueueTime)
                               response = self->m_context.onPageRequest(pageRequest);
                       } catch (const std::exception& error) {
                           LogProblem(fmt::format("An HTTP request failed: {}", error.what()));
                       }
                       const auto executor = self->GetExecutor(); // where it is also destroyed
                       asio::post(executor, [self = std::move(self), response = std::move(response)]() mutable {
                           self->SendResponse(std::move(response));
                       });
                   });
    }

    void SendResponse(PageResponse response)
    {
        m_response.emplace();
        m_response->result(response.status);
        m_response->set(http::field::content_type, response.type);
        m_response->set(http::field::cache_control, "no-store");
        m_response->body() = std::move(response.body);
        m_response->keep_alive(false);
        m_response->prepare_payload();
        SetTimeout(m_context.settings.requestTimeout);
        http::async_write(m_stream.next_layer(), *m_response, Then(&WebConnection::ShutDown));
    }

    void ShutDown()
    {
        m_stream.next_layer().async_shutdown([self = Self()](const Error&, size_t) {});
    }

    // --- reading and writing messages ---

    void ReadSome()
    {
        const size_t known = m_message.size();
        m_message.resize(
            known + std::min(m_stream.read_size_hint(FirstReadBytes), std::clamp(known, FirstReadBytes, MaxReadBytes)));
        m_slot->SetReceived(m_message.capacity());
        m_stream.async_read_some(asio::buffer(m_message.data() + known, m_message.size() - known),
                                 [self = Self(), known](const Error& error, size_t size) {
                                     self->m_message.resize(known + size);
                                     if (error || self->m_isClosed)
                                         self->Close();
                                     else if (self->m_stream.is_message_done())
                                         self->HandleMessage();
                                     else
                                         self->ReadSome();
                                 });
    }

    void HandleMessage()
    {
        m_slot->SetBusy(true);
        std::exchange(m_onMessage, nullptr)(std::move(m_message));
    }

    void WriteFirst()
    {
        if (m_isClosed)
            return m_unsent.clear();
        m_writeBegin = Time::now();
        const auto& message = *m_unsent.front();
        m_stream.async_write(asio::buffer(message), [self = Self()](const Error& error, size_t) {
            if (error) {
                self->m_unsent.clear();
                return self->Close();
            }
            self->m_slot->RemoveUnsent(self->m_unsent.front()->size());
            self->m_unsent.pop_front();
            if (std::exchange(self->m_readsLater, false))
                self->ReadSome();
            if (!self->m_unsent.empty())
                return self->WriteFirst();
            if (!self->m_onMessage)
                return;
            self->m_slot->SetBusy(false);
            if (Time::now() - self->m_connectedSince > MaxConnectionAge)
                self->m_slot->Close();
        });
    }

    void Close()
    {
        m_isClosed = true; // a message that has been read already is dropped
        GetSocket().close();
        const auto last = std::exchange(m_onMessage, nullptr);
    }

    WebServerContext& m_context;
    const Time::time_point m_connectedSince = Time::now();
    websocket::stream<WebStream, false> m_stream; // no compression: messages could unpack to a thousand times the size
    asio::steady_timer m_timer;                   // see SetTimeout
    asio::ip::address m_address;
    std::optional<ConnectionLimits::ConnectionSlot> m_slot;

    beast::flat_buffer m_buffer;
    std::optional<http::request_parser<http::string_body>> m_request;
    std::optional<http::response<http::string_body>> m_response;

    std::atomic<bool> m_isClosed = false;
    std::string m_message; // that is being read
    MessageConnection::MessageHandler m_onMessage;
    bool m_readsLater = false;                               // once an answer was sent
    std::deque<std::shared_ptr<const std::string>> m_unsent; // the first one is on its way
    Time::time_point m_writeBegin;                           // since then
};

} // namespace

void ServeConnection(WebServerContext& context, Tcp::socket socket, SSL_CTX* tls, std::function<void()> onStarted)
{
    auto connection = std::make_shared<WebConnection>(context, std::move(socket), tls);
    const auto executor = connection->GetExecutor();
    asio::post(executor, [connection = std::move(connection), onStarted = std::move(onStarted)] {
        connection->Begin();
        onStarted();
    });
}

} // namespace lantern
