// Messages over one connection that lasts, at the server's end. Nothing is read before somebody wants it: whoever sends
// more than that fills nobody's memory. All functions may be called on any thread.
#pragma once

#include <functional>
#include <memory>
#include <string>

namespace lantern {

class MessageConnection
{
public:
    virtual ~MessageConnection() = default;

    virtual const std::string& GetNetwork() const = 0; // from which the other side calls; see GetNetworkKey
    virtual void SetAuthenticated() = 0;               // the server knows who this is, and has room for him

    // Reads the next message, of at most `mostBytes`. The last one counts as processed. `onMessage` is called once, or
    // destroyed when the connection ends.
    using MessageHandler = std::function<void(std::string message)>;
    virtual void Read(size_t mostBytes, MessageHandler onMessage) = 0;

    // A message may be written to many; see ConnectionLimits.
    virtual std::shared_ptr<const std::string> TrackMessage(std::string message) = 0;
    virtual void Write(std::shared_ptr<const std::string> message) = 0;
};

} // namespace lantern
