// Who may ask something of a world's service, and how much of it.
#pragma once

#include "net/CallLimits.h"
#include "net/ServiceSettings.h"
#include "net/Visitor.h"

#include <string>

namespace lantern {

class WorldGate
{
public:
    explicit WorldGate(const ServiceSettings& settings);

    // The world, believing only those players who prove that they have their key.
    DocumentWorld Guard(DocumentWorld world) const;
    std::string MakeChallenge() const;

    // Before anything is done for him. Throws TooBusy when he has asked too often.
    void CheckCall(const Visitor& visitor, bool isSignIn);
    void Charge(const Visitor& visitor, double seconds); // of a processor, that his call took
    // Before he says something in a channel. Throws AccessDenied when he has said enough.
    void CheckLine(const Visitor& visitor);
    // From here on he is known by this session, which the database has confirmed. Throws TooBusy when it has too many
    // connections.
    void Welcome(Visitor& visitor, const std::string& session, const std::string& user);
    bool MayMakeAccount(const Visitor& visitor);

private:
    const std::string m_secret; // of the challenges
    const std::filesystem::path m_certificate;
    const bool m_countsPlayers, m_countsNetworks;
    CallLimits m_calls;       // of a player, on all his connections
    CallLimits m_lines;       // the same for what he says in channels
    CallLimits m_linesOfAll;  // of a network
    CallLimits m_signIns;     // of a network
    CallLimits m_newcomers;   // the same for accounts that it makes
    CallLimits m_strangers;   // the same for all calls of those who aren't signed in
    PlacesAtOnce m_connected; // games
};

} // namespace lantern
