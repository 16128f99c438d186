// A call that comes in pieces, as no library of a game would send it.
#pragma once

#include "engine/device/Owned.h"

#include <array>
#include <csignal>
#include <fmt/format.h>
#include <openssl/bio.h>
#include <openssl/ssl.h>
#include <stdexcept>
#include <string>
#include <string_view>

namespace lantern {

class HalfSentCall
{
public:
    // Says that a request of so many bytes follows, but sends none of them yet.
    HalfSentCall(uint16_t port, std::string_view path, uint32_t size)
        : m_context(SSL_CTX_new(TLS_client_method())),
          m_connection(BIO_new_ssl_connect(m_context.get()))
    {
        std::signal(SIGPIPE, SIG_IGN); // whoever writes after the end is told so
        SSL* tls = nullptr;
        BIO_get_ssl(m_connection.get(), &tls);
        SSL_set_alpn_protos(tls, reinterpret_cast<const unsigned char*>("\x02h2"), 3);
        BIO_set_conn_hostname(m_connection.get(), fmt::format("127.0.0.1:{}", port).c_str());
        Write("PRI * HTTP/2.0\r\n\r\nSM\r\n\r\n");
        WriteFrame(Settings, 0, 0, {});
        std::string head;
        for (const auto& [name, value] : {std::pair<std::string_view, std::string_view>{":method", "POST"},
                                          {":scheme", "https"},
                                          {":path", path},
                                          {":authority", "localhost"},
                                          {"content-type", "application/grpc"},
                                          {"te", "trailers"},
                                          {"protocol", "1"}})
            head += '\0' + MakeText(name) + MakeText(value);
        WriteFrame(Headers, EndOfHeaders, 1, head);
        WriteFrame(Data, 0, 1, '\0' + MakeNumber(size, 4));
    }

    void Send(std::string_view bytes, bool isLast = false) { WriteFrame(Data, isLast, 1, bytes); }

    // Waits for the end of the call, and tells the last words of the service.
    std::string ReadEnd()
    {
        for (;;) {
            const std::string head = Read(9);
            const auto byte = [&](size_t place) { return static_cast<unsigned char>(head[place]); };
            const std::string content = Read(byte(0) << 16 | byte(1) << 8 | byte(2));
            if (byte(3) == Reset || (byte(3) == Headers && (byte(4) & EndOfStream)))
                return content;
        }
    }

private:
    enum Kind : char
    {
        Data = 0,
        Headers = 1,
        Reset = 3,
        Settings = 4
    };
    static constexpr char EndOfStream = 1, EndOfHeaders = 4;

    static std::string MakeNumber(uint32_t number, int bytes)
    {
        std::string text;
        while (bytes-- > 0)
            text += static_cast<char>(number >> 8 * bytes);
        return text;
    }
    static std::string MakeText(std::string_view text)
    {
        return MakeNumber(static_cast<uint32_t>(text.size()), 1).append(text);
    }

    void WriteFrame(Kind kind, char flags, uint32_t stream, std::string_view content)
    {
        const auto size = static_cast<uint32_t>(content.size());
        Write(MakeNumber(size, 3) + static_cast<char>(kind) + flags + MakeNumber(stream, 4) + std::string(content));
    }
    void Write(std::string_view bytes)
    {
        if (BIO_write(m_connection.get(), bytes.data(), static_cast<int>(bytes.size())) <= 0)
            throw std::runtime_error("the connection has ended");
    }
    std::string Read(size_t size)
    {
        std::string bytes(size, '\0');
        for (size_t done = 0; done < size;) {
            const int read = BIO_read(m_connection.get(), bytes.data() + done, static_cast<int>(size - done));
            if (read <= 0)
                throw std::runtime_error("the connection has ended");
            done += read;
        }
        return bytes;
    }

    const Owned<SSL_CTX, SSL_CTX_free> m_context;
    const Owned<BIO, BIO_free_all> m_connection;
};

} // namespace lantern
