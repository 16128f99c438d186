#include "engine/web/WebStream.h"

#include <boost/asio/ssl/error.hpp>
#include <new>
#include <openssl/err.h>

namespace lantern {

namespace {

namespace asio = boost::asio;
using Error = WebStream::Error;
using Socket = WebStream::Socket;

constexpr int MaxHandshakeMessages =
    50; // a handshake takes ten at most; some clients renew keys after a million messages

} // namespace

WebStream::WebStream(Socket socket, SSL_CTX* tls) : m_socket(std::move(socket)), m_tls(tls ? SSL_new(tls) : nullptr)
{
    Error ignored;
    m_socket.non_blocking(true, ignored);
    if (!tls)
        return;
    if (!m_tls)
        throw std::bad_alloc();
    BIO* bio = BIO_new(GetBioMethod());
    BIO_set_data(bio, this);
    BIO_set_init(bio, 1);
    SSL_set_bio(m_tls.get(), bio, bio);
    SSL_set_msg_callback(m_tls.get(), OnTlsMessage);
    SSL_set_msg_callback_arg(m_tls.get(), this);
    SSL_set_read_ahead(m_tls.get(), 1); // whole records, and as many as there are
    SSL_set_mode(m_tls.get(),
                 SSL_MODE_RELEASE_BUFFERS | SSL_MODE_ENABLE_PARTIAL_WRITE | SSL_MODE_ACCEPT_MOVING_WRITE_BUFFER);
}

// --- between TLS and the socket ---

const BIO_METHOD* WebStream::GetBioMethod()
{
    static const Owned<BIO_METHOD, BIO_meth_free> method = [] {
        Owned<BIO_METHOD, BIO_meth_free> made(BIO_meth_new(BIO_TYPE_SOURCE_SINK, "web stream"));
        BIO_meth_set_read(made.get(), Receive);
        BIO_meth_set_write(made.get(), Send);
        BIO_meth_set_ctrl(made.get(), [](BIO*, int order, long, void*) { return order == BIO_CTRL_FLUSH ? 1L : 0L; });
        return made;
    }();
    return method.get();
}

int WebStream::Receive(BIO* bio, char* data, int size)
{
    WebStream& stream = *static_cast<WebStream*>(BIO_get_data(bio));
    BIO_clear_retry_flags(bio);
    Error error = asio::error::would_block;
    size_t count = 0;
    if (!stream.m_putBack.empty() || std::exchange(stream.m_mayReceive, false))
        count = stream.ReceiveSome(asio::buffer(data, size), error);
    if (error == asio::error::would_block)
        BIO_set_retry_read(bio);
    return error ? -1 : static_cast<int>(count);
}

int WebStream::Send(BIO* bio, const char* data, int size)
{
    WebStream& stream = *static_cast<WebStream*>(BIO_get_data(bio));
    BIO_clear_retry_flags(bio);
    Error error;
    const size_t count = stream.m_socket.write_some(asio::buffer(data, size), error);
    if (error == asio::error::would_block)
        BIO_set_retry_write(bio);
    return error ? -1 : static_cast<int>(count);
}

size_t WebStream::ReceiveSome(asio::mutable_buffer buffer, Error& error)
{
    if (m_putBack.empty())
        return m_socket.read_some(buffer, error);
    error = {};
    const size_t count = asio::buffer_copy(buffer, asio::buffer(m_putBack));
    m_putBack.erase(0, count);
    return count;
}

// Handshake messages and their records cost much CPU time for a few bytes, and one step may hold thousands while other
// connections wait. A client that sends too many counts as disconnected.
void WebStream::OnTlsMessage(int isOwn, int, int kind, const void* message, size_t, SSL* tls, void* stream)
{
    const bool isRecord = kind == SSL3_RT_HEADER && *static_cast<const unsigned char*>(message) == SSL3_RT_HANDSHAKE;
    if (!isOwn && (isRecord || kind == SSL3_RT_HANDSHAKE) &&
        ++static_cast<WebStream*>(stream)->m_handshakeMessages > MaxHandshakeMessages)
        SSL_set_shutdown(tls, SSL_RECEIVED_SHUTDOWN);
}

// --- steps ---

template <class Work>
WebStream::Outcome WebStream::Try(Work work)
{
    ERR_clear_error();
    m_mayReceive = true;
    const int result = work(m_tls.get());
    if (result > 0)
        return {static_cast<size_t>(result)};
    switch (SSL_get_error(m_tls.get(), result)) {
    case SSL_ERROR_WANT_READ:
        return {.wait = Socket::wait_read};
    case SSL_ERROR_WANT_WRITE:
        return {.wait = Socket::wait_write};
    case SSL_ERROR_ZERO_RETURN:
        return {.error = asio::error::eof};
    default:
        return {.error = asio::ssl::error::stream_truncated};
    }
}

// Without TLS.
WebStream::Outcome WebStream::MakeOutcome(size_t size, const Error& error, Socket::wait_type wait)
{
    if (error == asio::error::would_block)
        return {.wait = wait};
    return {size, error};
}

WebStream::Outcome WebStream::Handshake()
{
    return Try(SSL_accept);
}

WebStream::Outcome WebStream::Read(asio::mutable_buffer buffer)
{
    if (buffer.size() == 0)
        return {};
    if (m_tls)
        return Try([&](SSL* tls) { return SSL_read(tls, buffer.data(), static_cast<int>(buffer.size())); });
    Error error;
    const size_t size = ReceiveSome(buffer, error);
    return MakeOutcome(size, error, Socket::wait_read);
}

WebStream::Outcome WebStream::Write(asio::const_buffer buffer)
{
    if (buffer.size() == 0)
        return {};
    if (m_tls)
        return Try([&](SSL* tls) { return SSL_write(tls, buffer.data(), static_cast<int>(buffer.size())); });
    Error error;
    const size_t size = m_socket.write_some(buffer, error);
    return MakeOutcome(size, error, Socket::wait_write);
}

WebStream::Outcome WebStream::Shutdown()
{
    if (m_tls)
        return Try([](SSL* tls) {
            const int result = SSL_shutdown(tls);
            return result == 0 ? SSL_shutdown(tls) : result; // the second call waits for the client's close_notify
        });
    Error error;
    m_socket.shutdown(Socket::shutdown_send, error);
    return {0, error};
}

} // namespace lantern
