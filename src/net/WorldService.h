// A world for games on other machines: the same rules, accounts and documents, asked over the network. Any number of
// these may stand before one database. Admission says who may ask, WorldWorkers do the work, and CallHandlers know what
// is asked.
#pragma once

#include "net/CallHandlers.h"
#include "net/ServiceMetrics.h"

#include <memory>
#include <string>

namespace lantern {

class WorldService
{
public:
    explicit WorldService(ServiceSettings settings);
    ~WorldService(); // lets go of all games

    void Meet(std::shared_ptr<MessageConnection> connection); // a game has come

    bool IsWell() const; // the database answers
    std::string WriteMetrics() const;

private:
    void Listen(std::shared_ptr<ClientSession> session);
    void Take(std::shared_ptr<ClientSession> session, const std::string& message);

    const ServiceSettings m_settings;
    Admission m_admission;
    ServiceMetrics m_metrics;
    const WorldDefinition m_world;
    Subscriptions m_subscriptions;
    CallHandlers m_handlers;
    WorldWorkers m_workers; // last: they end first
};

} // namespace lantern
