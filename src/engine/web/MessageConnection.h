// The server's end of a WebSocket connection. It reads only messages that are asked for, so a client can't fill the
// memory with others. All functions may be called on any thread.
#pragma once

#include <functional>
#include <memory>
#include <string>

namespace lantern {

class MessageConnection
{
public:
    virtual ~MessageConnection() = default;

    virtual const std::string& GetRateLimitKey() const = 0; // the client's network; see ClientAddress.h
    virtual void SetAuthenticated() = 0;                    // lifts the limits on unauthenticated connections

    // Reads the next message, of at most `maxBytes`. The one before counts as processed. `onMessage` is called once,
    // or destroyed when the connection ends.
    using MessageHandler = std::function<void(std::string message)>;
    virtual void Read(size_t maxBytes, MessageHandler onMessage) = 0;

    // The result may be written to many connections; see ConnectionLimits.
    virtual std::shared_ptr<const std::string> TrackMessage(std::string message) = 0;
    virtual void Write(std::shared_ptr<const std::string> message) = 0;
};

} // namespace lantern
