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

constexpr std::chrono::seconds LongestQueue{20}; // until a worker is free; browsers don't wait for long
constexpr std::chrono::minutes LongestTalk{30};  // then the client reconnects, perhaps to a server that was added since
constexpr uint32_t LargestPart = 16 << 10;       // of a request: its header, and its body
constexpr size_t MaxHandshakeBytes = 160 << 10;  // TLS allocates as much as the client announces
// A buffer grows with the data received, whatever length was announced.
constexpr size_t ReadFirst = 2 << 10, ReadAhead = 64 << 10;

// Lives while one of its operations is pending, or its user holds it.
class WebConnection : public MessageConnection, public std::enable_shared_from_this<WebConnection>
{
public:
    WebConnection(WebServerContext& context, Tcp::socket socket, SSL_CTX* tls)
        : m_context(context),
          m_stream(std::move(socket), tls),
          m_clock(m_stream.get_executor()),
          m_request(std::in_place)
    {
        m_request->header_limit(LargestPart);
        m_request->body_limit(LargestPart);
    }

    auto GetExecutor() { return m_stream.get_executor(); }

    void Begin()
    {
        Error hasGone;
        m_address = GetSocket().remote_endpoint(hasGone).address();
        GetSocket().set_option(Tcp::no_delay(true), hasGone);
        GiveTime(m_context.settings.requestTimeout);
        m_context.settings.isBehindBalancer ? Introduce() : Enter();
    }

    // --- messages ---

    const std::string& GetNetwork() const override { return m_slot->GetNetwork(); }
    void SetAuthenticated() override { m_slot->SetAuthenticated(); }

    void Read(size_t mostBytes, MessageHandler onMessage) override
    {
        if (m_isOver) // `onMessage` is destroyed at once: its owner may end now
            return;
        asio::post(GetExecutor(), [self = Self(), mostBytes, hear = std::move(onMessage)]() mutable {
            self->m_slot->SetRead(0);
            if (self->m_isOver || self->m_context.limits.IsClosed()) // what is unsent still goes out
                return;
            self->m_slot->SetBusy(!self->m_unsent.empty());
            self->GiveTime(self->m_context.settings.idleTimeout);
            self->m_onMessage = std::move(hear);
            self->m_stream.read_message_max(mostBytes);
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
                self->Leave();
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
            if (!error && !self->m_isOver)
                ((*self).*step)();
        };
    }

    // A deadline for what is under way; then the connection is closed.
    void GiveTime(std::chrono::milliseconds time)
    {
        m_clock.expires_after(time);
        m_clock.async_wait([self = weak_from_this()](const Error&) {
            if (const auto there = self.lock(); there && there->m_clock.expiry() <= Time::now()) // else it was extended
                there->Leave();
        });
    }

    // --- handshake ---

    void Introduce()
    {
        GetSocket().async_read_some(m_buffer.prepare(ReadFirst), [self = Self()](const Error& error, size_t size) {
            if (error)
                return;
            self->m_buffer.commit(size);
            const auto text = self->m_buffer.cdata();
            try {
                const auto header = ParseProxyHeader({static_cast<const char*>(text.data()), text.size()});
                if (!header)
                    return self->Introduce();
                self->m_address = header->caller.value_or(self->m_address);
                self->m_buffer.consume(header->size);
                self->m_stream.next_layer().PutBack(beast::buffers_to_string(self->m_buffer.cdata()));
                self->m_buffer = {};
                self->Enter();
            } catch (const std::exception& fault) { // a direct client, or a balancer without the protocol
                LogProblem(fault.what());
            }
        });
    }

    void Enter()
    {
        m_slot.emplace(m_context.limits, GetNetworkKey(m_address), [self = weak_from_this()] {
            auto there = self.lock();
            if (!there)
                return;
            const auto executor = there->GetExecutor(); // where it is also destroyed
            asio::post(executor, [there = std::move(there)] { there->HangUp(); });
        });
        if (GetTls())
            m_stream.next_layer().async_hear(Then(&WebConnection::Shake));
        else
            ReadRequest();
    }

    void Shake()
    {
        m_slot->SetRead(MaxHandshakeBytes);
        m_stream.next_layer().async_handshake(Then(&WebConnection::Greet));
    }

    void Greet()
    {
        m_slot->SetRead(0);
        IsOverHttp2() ? AnswerHttp2() : ReadRequest();
    }

    // While the server drains, a request that has come in the meantime is still answered.
    void HangUp()
    {
        if (m_context.limits.IsDraining() && m_slot->IsBusy())
            return;
        Leave();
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
        const auto said = m_buffer.cdata();
        m_message = m_context.settings.answerHttp2({static_cast<const char*>(said.data()), said.size()});
        if (m_message.empty())
            return ReadHttp2();
        asio::async_write(m_stream.next_layer(), asio::buffer(m_message), Then(&WebConnection::ReadHttp2));
    }

    void ReadHttp2()
    {
        if (m_buffer.size() > LargestPart)
            return;
        m_stream.next_layer().async_read_some(m_buffer.prepare(LargestPart),
                                              [self = Self()](const Error& error, size_t size) {
                                                  self->m_buffer.commit(size);
                                                  if (!error)
                                                      self->AnswerHttp2();
                                              });
    }

    void ReadRequest() { http::async_read(m_stream.next_layer(), m_buffer, *m_request, Then(&WebConnection::Answer)); }

    void Answer()
    {
        if (!websocket::is_upgrade(m_request->get()) || !m_context.meet)
            return Show();
        // Clients send the pings. Beast could send them, too, but such a ping may outlive its stream.
        m_stream.control_callback([this](auto, auto) {
            if (m_stream.is_message_done())
                GiveTime(m_context.settings.idleTimeout);
        });
        m_stream.binary(true);
        m_stream.auto_fragment(false);
        m_stream.async_accept(m_request->get(), Then(&WebConnection::Talk));
    }

    void Talk()
    {
        m_request.reset();
        m_buffer = {};
        GiveTime(m_context.settings.idleTimeout);
        m_context.meet(Self());
    }

    // --- a page ---

    void Show()
    {
        m_clock.cancel();
        m_slot->SetBusy(true);
        const auto& request = m_request->get();
        PageRequest pageRequest{std::string(request.target()), std::nullopt, m_slot->GetNetwork()};
        if (request.method() == http::verb::post)
            pageRequest.form = ReadForm(request.body());
        asio::post(m_context.workers,
                   [self = Self(), pageRequest = std::move(pageRequest), asked = Time::now()]() mutable {
                       PageResponse reply;
                       try {
                           if (Time::now() - asked < LongestQueue)
                               reply = self->m_context.show(pageRequest);
                       } catch (const std::exception& error) {
                           LogProblem(fmt::format("An HTTP request failed: {}", error.what()));
                       }
                       const auto executor = self->GetExecutor(); // where it is also destroyed
                       asio::post(executor, [self = std::move(self), reply = std::move(reply)]() mutable {
                           self->Deliver(std::move(reply));
                       });
                   });
    }

    void Deliver(PageResponse reply)
    {
        m_reply.emplace();
        m_reply->result(reply.status);
        m_reply->set(http::field::content_type, reply.type);
        m_reply->set(http::field::cache_control, "no-store");
        m_reply->body() = std::move(reply.body);
        m_reply->keep_alive(false);
        m_reply->prepare_payload();
        GiveTime(m_context.settings.requestTimeout);
        http::async_write(m_stream.next_layer(), *m_reply, Then(&WebConnection::Part));
    }

    void Part()
    {
        m_stream.next_layer().async_shutdown([self = Self()](const Error&, size_t) {});
    }

    // --- reading and writing messages ---

    void ReadSome()
    {
        const size_t known = m_message.size();
        m_message.resize(known + std::min(m_stream.read_size_hint(ReadFirst), std::clamp(known, ReadFirst, ReadAhead)));
        m_slot->SetRead(m_message.capacity());
        m_stream.async_read_some(asio::buffer(m_message.data() + known, m_message.size() - known),
                                 [self = Self(), known](const Error& error, size_t size) {
                                     self->m_message.resize(known + size);
                                     if (error || self->m_isOver)
                                         self->Leave();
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
        if (m_isOver)
            return m_unsent.clear();
        m_writeBegin = Time::now();
        const auto& message = *m_unsent.front();
        m_stream.async_write(asio::buffer(message), [self = Self()](const Error& error, size_t) {
            if (error) {
                self->m_unsent.clear();
                return self->Leave();
            }
            self->m_slot->TakeUnsent(self->m_unsent.front()->size());
            self->m_unsent.pop_front();
            if (std::exchange(self->m_readsLater, false))
                self->ReadSome();
            if (!self->m_unsent.empty())
                return self->WriteFirst();
            if (!self->m_onMessage)
                return;
            self->m_slot->SetBusy(false);
            if (Time::now() - self->m_begin > LongestTalk)
                self->m_slot->End();
        });
    }

    void Leave()
    {
        m_isOver = true; // a message that has been read already is dropped
        GetSocket().close();
        const auto last = std::exchange(m_onMessage, nullptr);
    }

    WebServerContext& m_context;
    const Time::time_point m_begin = Time::now();
    websocket::stream<WebStream, false> m_stream; // no compression: messages could unpack to a thousand times the size
    asio::steady_timer m_clock;                   // see GiveTime
    asio::ip::address m_address;
    std::optional<ConnectionLimits::ConnectionSlot> m_slot;

    beast::flat_buffer m_buffer;
    std::optional<http::request_parser<http::string_body>> m_request;
    std::optional<http::response<http::string_body>> m_reply;

    std::atomic<bool> m_isOver = false;
    std::string m_message; // that is being read
    MessageConnection::MessageHandler m_onMessage;
    bool m_readsLater = false;                               // once an answer was sent
    std::deque<std::shared_ptr<const std::string>> m_unsent; // the first one is on its way
    Time::time_point m_writeBegin;                           // since then
};

} // namespace

void ServeConnection(WebServerContext& context, Tcp::socket socket, SSL_CTX* tls, std::function<void()> begun)
{
    auto connection = std::make_shared<WebConnection>(context, std::move(socket), tls);
    const auto executor = connection->GetExecutor();
    asio::post(executor, [connection = std::move(connection), begun = std::move(begun)] {
        connection->Begin();
        begun();
    });
}

} // namespace lantern
