// One game that is connected to a world's service. The service works on one of its calls at a time, so nothing here is
// used by two threads.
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
    bool hasBegun = false;                        // speaks the same language
    std::string sessionToken;                     // that the database has confirmed; settled once
    std::string user;                             // whose it is
    std::shared_ptr<const void> connectionPermit; // one of the few that he has
    std::shared_ptr<Subscriber> subscriber;       // once he listens
};

} // namespace lantern
