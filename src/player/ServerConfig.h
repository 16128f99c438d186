// Switches that the operators set for all players. What is switched on here is closed.
#pragma once

#include "core/AppTypes.h"

#include <map>
#include <string>

namespace lantern {

class ServerConfig
{
public:
    bool Has(ServerConfigKind kind) const { return m_switches.contains(kind); }
    std::string GetText(ServerConfigKind kind) const
    {
        const auto found = m_switches.find(kind);
        return found != m_switches.end() ? found->second : std::string();
    }

    // Read anew by every pass through the title; a new player's state changes nothing here.
    void SetSwitches(std::map<ServerConfigKind, std::string> switches) { m_switches = std::move(switches); }
    bool IsReview() const { return m_bReview; } // the store is looking at this version
    void SetReview(bool bReview) { m_bReview = bReview; }

    // Whether the store that takes no money is open. In a world that others share, its host decides.
    bool HasPracticeShop() const { return m_bPracticeShop; }
    void SetPracticeShop(bool bOpen) { m_bPracticeShop = bOpen; }

private:
    std::map<ServerConfigKind, std::string> m_switches;
    bool m_bReview = false;
    bool m_bPracticeShop = true;
};

} // namespace lantern
