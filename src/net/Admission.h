// Who may ask something of a world's service, and how much of it.
#pragma once

#include "net/ClientSession.h"
#include "net/RateLimiter.h"
#include "net/ServiceSettings.h"

#include <string>

namespace lantern {

class Admission
{
public:
    explicit Admission(const ServiceSettings& settings);

    // The world, believing only those players who prove that they have their key.
    WorldDefinition AddKeyCheck(WorldDefinition world) const;
    std::string MakeChallenge() const;

    // Before anything is done for him. Throws TooBusy when he has asked too often.
    void CheckCall(const ClientSession& session, bool isSignIn);
    void Charge(const ClientSession& session, double seconds); // of a processor, that his call took
    // Before he says something in a channel. Throws AccessDenied when he has said enough.
    void CheckChatMessage(const ClientSession& session);
    // From here on he is known by this session, which the database has confirmed. Throws TooBusy when it has too many
    // connections.
    void SetSession(ClientSession& session, const std::string& token, const std::string& user);
    bool MayMakeAccount(const ClientSession& session);

private:
    const std::string m_secret; // of the challenges
    const std::filesystem::path m_certificate;
    const bool m_countsPlayers, m_countsNetworks;
    RateLimiter m_calls;            // of a player, on all his connections
    RateLimiter m_lines;            // the same for what he says in channels
    RateLimiter m_linesOfAll;       // of a network
    RateLimiter m_signIns;          // of a network
    RateLimiter m_newAccounts;      // the same for accounts that it makes
    RateLimiter m_unauthenticated;  // the same for all calls of those who aren't signed in
    ConcurrencyLimiter m_connected; // games
};

} // namespace lantern
