// A client connection that breaks the protocol: it sends anything, at any speed, and reads only on demand.
#pragma once

#include "net/Calls.h"

#include <boost/asio.hpp>
#include <boost/asio/ssl.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/ssl.hpp>
#include <boost/beast/websocket.hpp>
#include <csignal>
#include <string>
#include <string_view>

namespace lantern {

class MisbehavingClient
{
public:
    // Connects and completes the TLS handshake.
    explicit MisbehavingClient(uint16_t port, const char* protocol = nullptr, const char* groups = nullptr)
    {
        std::signal(SIGPIPE, SIG_IGN); // writing to a closed connection returns an error instead
        if (protocol)
            SSL_set_alpn_protos(m_stream.next_layer().native_handle(), reinterpret_cast<const unsigned char*>(protocol),
                                std::char_traits<char>::length(protocol));
        if (groups)
            SSL_set1_groups_list(m_stream.next_layer().native_handle(), groups);
        GetSocket().connect({boost::asio::ip::address_v4::loopback(), port});
        m_stream.next_layer().handshake(boost::asio::ssl::stream_base::client);
    }

    void UpdateKeys(int times)
    {
        for (SSL* tls = m_stream.next_layer().native_handle(); times > 0; --times) {
            SSL_key_update(tls, SSL_KEY_UPDATE_NOT_REQUESTED);
            Write("x");
        }
    }
    void Write(std::string_view text)
    {
        boost::system::error_code end; // ignored: the service may have disconnected
        boost::asio::write(m_stream.next_layer(), boost::asio::buffer(text), end);
    }

    void Open()
    {
        m_stream.binary(true);
        m_stream.auto_fragment(false);
        m_stream.handshake("localhost", "/world");
    }
    // Sends a fragment of a message. The service may have disconnected.
    void SendFragment(std::string_view text, bool isLast)
    {
        boost::system::error_code end;
        m_stream.write_some(isLast, boost::asio::buffer(text), end);
    }
    template <class Request, class Answer>
    void Ask(const Call<Request, Answer>& call, const Request& request)
    {
        wire::Call message;
        message.set_number(1);
        message.set_kind(call.kind);
        message.set_request(request.SerializeAsString());
        SendFragment(message.SerializeAsString(), true);
    }

    wire::Answer Read()
    {
        boost::beast::flat_buffer buffer;
        m_stream.read(buffer);
        wire::Answer answer;
        answer.ParseFromArray(buffer.cdata().data(), static_cast<int>(buffer.size()));
        return answer;
    }
    // Reads until the service disconnects; without decryption.
    std::string ReadAll()
    {
        std::string text;
        boost::system::error_code end;
        boost::asio::read(GetSocket(), boost::asio::dynamic_buffer(text), end);
        return text;
    }
    std::string ReadDecrypted()
    {
        std::string text;
        boost::system::error_code end;
        boost::asio::read(m_stream.next_layer(), boost::asio::dynamic_buffer(text), end);
        return text;
    }

private:
    boost::asio::ip::tcp::socket& GetSocket() { return boost::beast::get_lowest_layer(m_stream); }

    boost::asio::io_context m_loop;
    boost::asio::ssl::context m_tls{boost::asio::ssl::context::tls_client};
    boost::beast::websocket::stream<boost::beast::ssl_stream<boost::asio::ip::tcp::socket>> m_stream{m_loop, m_tls};
};

} // namespace lantern
