// Serves one connection: PROXY header, TLS, then a page or WebSocket messages.
#pragma once

#include "engine/web/WebServer.h"

#include <boost/asio.hpp>
#include <openssl/ssl.h>

namespace lantern {

// What all connections of a server share.
struct WebServerContext
{
    const WebServerSettings settings;
    const WebServer::PageHandler onPageRequest;
    const WebServer::ConnectionHandler onConnection;
    ConnectionLimits limits;
    boost::asio::thread_pool workers;
};

// Runs on the socket's I/O thread. Calls `onStarted` there, before it reads anything. Without `tls` nothing is
// encrypted.
void ServeConnection(WebServerContext& context, boost::asio::ip::tcp::socket socket, SSL_CTX* tls,
                     std::function<void()> onStarted);

} // namespace lantern
