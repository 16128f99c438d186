// The session of a client that is connected to a world's service. The service handles one of its calls at a time, so
// nothing here is used by two threads at once.
#pragma once

#include "engine/web/MessageConnection.h"

#include <memory>
#include <string>

namespace lantern {

struct Subscriber;

struct ClientSession
{
    explicit ClientSession(std::shared_ptr<MessageConnection> with) : connection(std::move(with)) {}

    bool IsAuthenticated() const { return !sessionToken.empty(); }

    const std::shared_ptr<MessageConnection> connection;
    bool hasBegun = false;                        // the handshake is done
    std::string sessionToken;                     // confirmed by the database; set once
    std::string user;                             // the session's
    std::shared_ptr<const void> connectionPermit; // see ConcurrencyLimiter
    std::shared_ptr<Subscriber> subscriber;       // none before the first subscription
};

} // namespace lantern
