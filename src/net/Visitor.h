// One game that is connected to a world's service. The service works on one of its calls at a time, so nothing here is
// used by two threads.
#pragma once

#include "engine/web/Conversation.h"

#include <memory>
#include <string>

namespace lantern {

struct Listener;

struct Visitor
{
    explicit Visitor(std::shared_ptr<Conversation> with) : conversation(std::move(with)) {}

    bool IsKnown() const { return !session.empty(); }

    const std::shared_ptr<Conversation> conversation;
    bool hasBegun = false;              // speaks the same language
    std::string session;                // that the database has confirmed; settled once
    std::string user;                   // whose it is
    std::shared_ptr<const void> place;  // one of the few that he has
    std::shared_ptr<Listener> listener; // once he listens
};

} // namespace lantern
