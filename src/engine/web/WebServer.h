// An HTTP and WebSocket server. Slow clients can't block it: a request has to arrive in time, and takes no worker
// before it is complete. See ConnectionLimits for limits on connections and memory.
#pragma once

#include "engine/web/ConnectionLimits.h"
#include "engine/web/MessageConnection.h"
#include "engine/web/WebPage.h"

#include <chrono>
#include <cstdint>
#include <filesystem>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

namespace lantern {

struct WebServerSettings
{
    // With a certificate and its key: HTTPS; both are reloaded when a file changes. Without: HTTP.
    std::filesystem::path certificate;
    std::filesystem::path key;
    std::string listenAt;    // an IP address; empty: all of this machine for HTTPS, only localhost for HTTP
    uint16_t port = 0;       // 0: any that is free
    bool sharesPort = false; // with other processes (SO_REUSEPORT), which divide the connections among them
    // All connections come from a load balancer, which sends the client's address first (PROXY protocol).
    bool isBehindBalancer = false;

    // Returns the response to a client that speaks only HTTP/2, from all that it has sent so far; empty: nothing yet.
    std::function<std::string(std::string_view received)> answerHttp2 = {};

    int threads = 1;   // workers, which call the page handler
    int ioThreads = 1; // threads that read and write
    ConnectionLimitSettings connectionLimits = {};
    std::chrono::milliseconds requestTimeout{10000}; // for the whole request
    // Within this time a WebSocket client has to complete a message or to send a ping.
    std::chrono::milliseconds idleTimeout{60000};
    std::chrono::milliseconds shutdownTimeout{60000};
};

class WebServer
{
public:
    using PageHandler = std::function<PageResponse(const PageRequest&)>; // called on threads of this object
    // Called on threads of this object, too; mustn't wait for anything.
    using ConnectionHandler = std::function<void(std::shared_ptr<MessageConnection>)>;
    // Throws std::exception when the port, or a file, can't be used.
    WebServer(const WebServerSettings& settings, PageHandler onPageRequest, ConnectionHandler onConnection = {});
    ~WebServer(); // see Stop; no MessageConnection may be held any more

    uint16_t GetPort() const;

    // Accepts no more connections, and waits for pending answers, at most `shutdownTimeout`.
    void Stop();

private:
    struct Impl;
    std::unique_ptr<Impl> m_impl;
};

} // namespace lantern
