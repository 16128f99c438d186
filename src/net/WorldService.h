// A world for games on other machines: the same rules, accounts and documents, asked over the network. Any number of
// these may stand before one database. WorldGate says who may ask, WorldWorkers do the work, and WorldCalls know what
// is asked.
#pragma once

#include "net/ServiceMeter.h"
#include "net/WorldCalls.h"

#include <memory>
#include <string>

namespace lantern {

class WorldService
{
public:
    explicit WorldService(ServiceSettings settings);
    ~WorldService(); // lets go of all games

    void Meet(std::shared_ptr<Conversation> conversation); // a game has come

    bool IsWell() const; // the database answers
    std::string WriteMetrics() const;

private:
    void Listen(std::shared_ptr<Visitor> visitor);
    void Take(std::shared_ptr<Visitor> visitor, const std::string& message);

    const ServiceSettings m_settings;
    WorldGate m_gate;
    ServiceMeter m_meter;
    const DocumentWorld m_world;
    Audience m_audience;
    WorldCalls m_calls;
    WorldWorkers m_workers; // last: they end first
};

} // namespace lantern
