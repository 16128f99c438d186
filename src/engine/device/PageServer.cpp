#include "engine/device/PageServer.h"

#include "engine/device/Log.h"

#include <boost/asio.hpp>
#include <boost/asio/ssl.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/http.hpp>
#include <boost/beast/ssl.hpp>
#include <fmt/format.h>
#include <set>
#include <thread>

namespace lantern {

namespace {

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace http = beast::http;
using Tcp = asio::ip::tcp;
using Plain = beast::tcp_stream;
using Secure = beast::ssl_stream<beast::tcp_stream>;
using Error = boost::system::error_code;

constexpr std::chrono::seconds LongestQueue{20}; // until a thread has time; browsers don't wait for long
constexpr uint32_t LargestPart = 16 << 10;       // of a request: what the browser says of itself, and the form
constexpr size_t MostConnections = 2000;
constexpr std::chrono::milliseconds PauseAfterFault{100}; // such as no more files

std::string Escape(std::string_view text)
{
    std::string escaped;
    for (const char letter : text)
        if (std::string_view("&<>\"'").find(letter) == std::string_view::npos)
            escaped += letter;
        else
            escaped += fmt::format("&#{};", static_cast<int>(letter));
    return escaped;
}

std::string WritePage(const WebPage& page)
{
    std::string text = fmt::format(
        R"(<!doctype html><meta charset="utf-8"><meta name="viewport" content="width=device-width">
<title>{}</title>
<body style="margin:0;display:grid;place-content:center;height:100vh;background:#141a2e;color:#ffd98a;
font:24px sans-serif;text-align:center"><p style="margin:1em">{}</p>
)",
        Escape(page.title), Escape(page.text));
    if (page.next.empty())
        return text;
    text += fmt::format(R"(<form method="post" action="{}">)", Escape(page.next));
    for (const auto& [name, value] : page.form)
        text += fmt::format(R"(<input type="hidden" name="{}" value="{}">)", Escape(name), Escape(value));
    return text + fmt::format("<button style=\"font:inherit\">{}</button></form>\n"
                              "<script>document.forms[0].submit()</script>\n",
                              Escape(page.title));
}

// Behind the first half of an address of IPv6 everybody has as many as he likes.
std::string FindNetwork(const Tcp::socket& socket)
{
    Error hasGone;
    const asio::ip::address address = socket.remote_endpoint(hasGone).address();
    if (address.is_v4() || address.to_v6().is_v4_mapped())
        return address.to_string();
    const auto bytes = address.to_v6().to_bytes();
    return {bytes.begin(), bytes.begin() + bytes.size() / 2};
}

} // namespace

struct PageServer::Parts
{
    template <class Stream>
    class Connection;

    Parts(PageServerSettings given, Show givenShow)
        : settings(std::move(given)),
          show(std::move(givenShow)),
          workers(settings.threads)
    {
        if (IsSecure())
            ReadCertificate();
        Listen(settings.port);
        port = acceptor.local_endpoint().port();
        Accept();
        thread = std::jthread([this] { loop.run(); });
    }
    ~Parts()
    {
        asio::post(loop, [this] {
            isEnding = true; // whoever comes now comes too late
            EndIfIdle();
        });
        thread.join();
        workers.join();
    }
    void EndIfIdle()
    {
        if (isEnding && asked == 0)
            loop.stop();
    }

    bool IsSecure() const { return !settings.certificate.empty(); }

    // There may be a new one.
    void ReadCertificate()
    {
        const auto time = std::filesystem::last_write_time(settings.certificate);
        if (time == certificateTime)
            return;
        asio::ssl::context read(asio::ssl::context::tls_server);
        read.use_certificate_chain_file(settings.certificate.string());
        read.use_private_key_file(settings.key.string(), asio::ssl::context::pem);
        tls = std::move(read);
        certificateTime = time;
    }

    void Listen(uint16_t port)
    {
        const auto listen = [&](const Tcp::endpoint& place) {
            acceptor = Tcp::acceptor(loop, place.protocol());
            acceptor.set_option(Tcp::acceptor::reuse_address(true));
            if (place.protocol() == Tcp::v6())
                acceptor.set_option(asio::ip::v6_only(false)); // where there is more than one kind of networks, on all
            acceptor.bind(place);
            acceptor.listen();
        };
        if (!IsSecure())
            return listen({asio::ip::address_v4::loopback(), port});
        try {
            listen({Tcp::v6(), port});
        } catch (const boost::system::system_error&) {
            listen({Tcp::v4(), port});
        }
    }

    void Accept()
    {
        acceptor.async_accept([this](const Error& error, Tcp::socket socket) {
            if (error) {
                pause.expires_after(PauseAfterFault);
                return pause.async_wait([this](const Error&) { Accept(); });
            }
            Welcome(std::move(socket));
            Accept();
        });
    }

    void Welcome(Tcp::socket socket);

    const PageServerSettings settings;
    const Show show;
    uint16_t port = 0;

    // Used by `thread`.
    std::multiset<std::string> networks; // of the connections that are open
    int asked = 0;                       // pages that haven't been delivered
    bool isEnding = false;

    asio::ssl::context tls{asio::ssl::context::tls_server};
    std::filesystem::file_time_type certificateTime;
    asio::io_context loop{1};
    Tcp::acceptor acceptor{loop};
    asio::steady_timer pause{loop};
    asio::thread_pool workers;
    std::jthread thread;
};

// Lives for as long as one of its steps is under way.
template <class Stream>
class PageServer::Parts::Connection : public std::enable_shared_from_this<Connection<Stream>>
{
public:
    template <class... Rest>
    Connection(Parts& parts, std::multiset<std::string>::iterator place, Tcp::socket socket, Rest&... rest)
        : m_parts(parts),
          m_place(place),
          m_stream(std::move(socket), rest...)
    {
        m_request.header_limit(LargestPart);
        m_request.body_limit(LargestPart);
    }
    ~Connection() { m_parts.networks.erase(m_place); }
    Connection(const Connection&) = delete;
    Connection& operator=(const Connection&) = delete;

    void Begin()
    {
        beast::get_lowest_layer(m_stream).expires_after(m_parts.settings.longestRequest);
        if constexpr (std::is_same_v<Stream, Secure>)
            m_stream.async_handshake(asio::ssl::stream_base::server, Then(&Connection::Read));
        else
            Read();
    }

private:
    // What fails ends the connection.
    auto Then(void (Connection::*step)())
    {
        return [self = this->shared_from_this(), step](const Error& error, size_t = 0) {
            if (!error)
                ((*self).*step)();
        };
    }

    void Read() { http::async_read(m_stream, m_buffer, m_request, Then(&Connection::Answer)); }

    void Answer()
    {
        if (m_parts.isEnding)
            return;
        ++m_parts.asked;
        const auto& request = m_request.get();
        m_visit.path = std::string(request.target());
        if (request.method() == http::verb::post)
            m_visit.form = ReadForm(request.body());
        asio::post(m_parts.workers, [self = this->shared_from_this(), asked = Time::now()]() mutable {
            Parts& parts = self->m_parts;
            try {
                if (Time::now() - asked < LongestQueue)
                    self->m_page = parts.show(self->m_visit);
            } catch (const std::exception& error) {
                LogProblem(fmt::format("A page couldn't be shown: {}", error.what()));
            }
            asio::post(parts.loop, [self = std::move(self)] { self->Write(); }); // where it also ends
        });
    }

    void Write()
    {
        m_answer.result(m_page.title.empty() ? http::status::not_found : http::status::ok);
        m_answer.set(http::field::content_type, "text/html");
        m_answer.set(http::field::cache_control, "no-store");
        m_answer.body() = WritePage(m_page);
        m_answer.keep_alive(false);
        m_answer.prepare_payload();
        beast::get_lowest_layer(m_stream).expires_after(m_parts.settings.longestRequest);
        http::async_write(m_stream, m_answer, [self = this->shared_from_this()](const Error& error, size_t) {
            --self->m_parts.asked;
            self->m_parts.EndIfIdle();
            if constexpr (std::is_same_v<Stream, Secure>)
                if (!error)
                    self->m_stream.async_shutdown([self](const Error&) {});
        });
    }

    using Time = std::chrono::steady_clock;

    Parts& m_parts;
    const std::multiset<std::string>::iterator m_place;
    Stream m_stream;
    beast::flat_buffer m_buffer;
    http::request_parser<http::string_body> m_request;
    PageVisit m_visit;
    WebPage m_page;
    http::response<http::string_body> m_answer;
};

void PageServer::Parts::Welcome(Tcp::socket socket)
{
    const std::string network = FindNetwork(socket);
    if (networks.size() >= MostConnections || (settings.mostOfOne > 0 && networks.count(network) >= settings.mostOfOne))
        return;
    const auto place = networks.insert(network);
    if (!IsSecure())
        return std::make_shared<Connection<Plain>>(*this, place, std::move(socket))->Begin();
    try {
        ReadCertificate();
    } catch (const std::exception& error) { // half of it may be there; the old one serves on
        LogProblem(fmt::format("{}: {}", settings.certificate.string(), error.what()));
    }
    std::make_shared<Connection<Secure>>(*this, place, std::move(socket), tls)->Begin();
}

PageServer::PageServer(const PageServerSettings& settings, Show show)
    : m_parts(std::make_unique<Parts>(settings, std::move(show)))
{
}

PageServer::~PageServer() = default;

uint16_t PageServer::GetPort() const
{
    return m_parts->port;
}

} // namespace lantern
