// Kill switches: the operators close features for all players with them, and can give a text for each.
#pragma once

#include "core/AppTypes.h"

#include <map>
#include <string>

namespace lantern {

class ServerConfig
{
public:
    bool IsClosed(ServerConfigKind kind) const { return m_switches.contains(kind); }
    std::string GetText(ServerConfigKind kind) const
    {
        const auto found = m_switches.find(kind);
        return found != m_switches.end() ? found->second : std::string();
    }

    // Loaded at each sign-in. PlayerData::ResetAll keeps them.
    void SetSwitches(std::map<ServerConfigKind, std::string> switches) { m_switches = std::move(switches); }
    bool IsReview() const { return m_bReview; } // the app store is reviewing this version
    void SetReview(bool bReview) { m_bReview = bReview; }

    // Whether the practice store is open, which takes no money. In a hosted world, the host decides.
    bool HasPracticeShop() const { return m_bPracticeShop; }
    void SetPracticeShop(bool bOpen) { m_bPracticeShop = bOpen; }

private:
    std::map<ServerConfigKind, std::string> m_switches;
    bool m_bReview = false;
    bool m_bPracticeShop = true;
};

} // namespace lantern
