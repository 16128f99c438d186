// Serves a world's documents and accounts to clients, under the same access rules as a local world. Any number of these
// may share a database. Admission limits the calls, WorldWorkers run them, and CallHandlers answer them.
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
    ~WorldService(); // drops all clients

    void AddClient(std::shared_ptr<MessageConnection> connection);

    bool IsHealthy() const; // the database answers
    std::string WriteMetrics() const;

private:
    void ReadNextCall(std::shared_ptr<ClientSession> session);
    void HandleCall(std::shared_ptr<ClientSession> session, const std::string& message);

    const ServiceSettings m_settings;
    Admission m_admission;
    ServiceMetrics m_metrics;
    const WorldDefinition m_world;
    Subscriptions m_subscriptions;
    CallHandlers m_handlers;
    WorldWorkers m_workers; // last: they end first
};

} // namespace lantern
