// Answers browsers, and whoever talks over WebSockets. Nobody can hold it up: what somebody asks for has to be here
// soon, and takes no thread before; see ConnectionLimits for the rest.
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
    // And its key: over HTTPS, and read anew when one of them changes. Without: over HTTP.
    std::filesystem::path certificate;
    std::filesystem::path key;
    std::string listenAt; // the number of a network; empty: over HTTPS all of them, over HTTP only this machine's own
    uint16_t port = 0;    // 0: any that is free
    bool sharesPort = false; // with others that do; each caller comes to one of them
    // All connections come from a balancer, which says first who calls (PROXY protocol).
    bool isBehindBalancer = false;

    // What to write to somebody who speaks nothing but HTTP/2, once he has said all this.
    std::function<std::string(std::string_view said)> answerHttp2 = {};

    int threads = 1;   // which find out what to show
    int ioThreads = 1; // threads that read and write
    ConnectionLimitSettings connectionLimits = {};
    std::chrono::milliseconds requestTimeout{10000}; // as a whole, however evenly it comes
    // Of who talks: within that time he has to end a message or to send a ping.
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
    WebServer(const WebServerSettings& settings, PageHandler show, ConnectionHandler meet = {});
    ~WebServer(); // see End; nobody may hold a conversation any more

    uint16_t GetPort() const;

    // Lets nobody in any more, and waits until everybody has what he asked for.
    void End();

private:
    struct Parts;
    std::unique_ptr<Parts> m_parts;
};

} // namespace lantern
