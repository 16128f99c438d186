// A stream for Boost.Beast over TCP, with or without TLS. Idle connections hold no buffers. Used by one thread.
#pragma once

#include "engine/device/Owned.h"

#include <boost/asio.hpp>
#include <boost/beast/core/role.hpp>
#include <openssl/ssl.h>
#include <optional>
#include <string>
#include <utility>

namespace lantern {

class WebStream
{
public:
    using Socket = boost::asio::ip::tcp::socket;
    using Error = boost::system::error_code;
    using executor_type = Socket::executor_type;

    WebStream(Socket socket, SSL_CTX* tls); // none: nothing is encrypted
    WebStream(const WebStream&) = delete;
    WebStream& operator=(const WebStream&) = delete;

    executor_type get_executor() { return m_socket.get_executor(); }
    Socket& next_layer() { return m_socket; }
    SSL* GetTls() const { return m_tls.get(); }

    void PutBack(std::string text) { m_putBack = std::move(text); } // it was read before the stream began

    // Waits until data arrives, without a buffer.
    template <class Handler>
    auto async_wait_readable(Handler&& handler)
    {
        const auto wait = [mustWait = m_putBack.empty()]() mutable {
            return std::exchange(mustWait, false) ? Outcome{.wait = Socket::wait_read} : Outcome();
        };
        return Repeat(wait, std::forward<Handler>(handler));
    }
    // With TLS this comes first.
    template <class Handler>
    auto async_handshake(Handler&& handler)
    {
        return Repeat([this] { return Handshake(); }, std::forward<Handler>(handler));
    }
    template <class Buffers, class Handler>
    auto async_read_some(const Buffers& buffers, Handler&& handler)
    {
        return Repeat([this, buffers] { return Read(FindFirst(buffers)); }, std::forward<Handler>(handler));
    }
    template <class Buffers, class Handler>
    auto async_write_some(const Buffers& buffers, Handler&& handler)
    {
        const auto write = [this, buffers] {
            char record[MaxRecordBytes]; // small buffers share a TLS record
            return Write({record, boost::asio::buffer_copy(boost::asio::buffer(record), buffers)});
        };
        return Repeat(write, std::forward<Handler>(handler));
    }
    template <class Handler>
    auto async_shutdown(Handler&& handler)
    {
        return Repeat([this] { return Shutdown(); }, std::forward<Handler>(handler));
    }

private:
    static constexpr size_t MaxRecordBytes = 16 << 10;

    // The result of a step.
    struct Outcome
    {
        size_t size = 0;
        Error error = {};
        std::optional<Socket::wait_type> wait = {}; // until the socket is ready for the same step
    };
    Outcome Handshake();
    Outcome Read(boost::asio::mutable_buffer buffer);
    Outcome Write(boost::asio::const_buffer buffer);
    Outcome Shutdown();

    template <class Buffers>
    static boost::asio::mutable_buffer FindFirst(const Buffers& buffers)
    {
        for (auto at = boost::asio::buffer_sequence_begin(buffers); at != boost::asio::buffer_sequence_end(buffers);
             ++at)
            if (const boost::asio::mutable_buffer buffer = *at; buffer.size() != 0)
                return buffer;
        return {};
    }

    template <class Step, class Handler>
    auto Repeat(Step step, Handler&& handler)
    {
        auto work = [this, step, outcome = std::optional<Outcome>()](auto& self, const Error& error = {}) mutable {
            const bool isFirst = !outcome;
            if (isFirst || outcome->wait)
                outcome = error ? Outcome{0, error} : step();
            if (outcome->wait)
                m_socket.async_wait(*outcome->wait, std::move(self));
            else if (isFirst) // a handler never runs inside the call that starts the operation
                boost::asio::post(get_executor(), std::move(self));
            else
                self.complete(outcome->error, outcome->size);
        };
        return boost::asio::async_compose<Handler, void(Error, size_t)>(std::move(work), handler, m_socket);
    }

    // The BIO that connects OpenSSL with the socket.
    static const BIO_METHOD* GetBioMethod();
    static int Receive(BIO* bio, char* data, int size);
    static int Send(BIO* bio, const char* data, int size);
    static void OnTlsMessage(int isOwn, int version, int kind, const void* message, size_t size, SSL* tls,
                             void* stream);
    size_t ReceiveSome(boost::asio::mutable_buffer buffer, Error& error);
    template <class Work>
    Outcome Try(Work work);
    static Outcome MakeOutcome(size_t size, const Error& error, Socket::wait_type wait);

    Socket m_socket;
    std::string m_putBack;
    bool m_mayReceive = false;   // from the socket, once in each step, so that other connections get their turn
    int m_handshakeMessages = 0; // received, with their TLS records; too many end the connection
    Owned<SSL, SSL_free> m_tls;
};

// How Beast ends a stream.
template <class Handler>
void async_teardown(boost::beast::role_type, WebStream& stream, Handler&& handler)
{
    stream.async_shutdown(std::forward<Handler>(handler));
}

} // namespace lantern
