// Admission control of a world's service: rate limits for players and networks, and the check of the keys by which
// players sign in.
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

    // The world, with sign-ins that need a KeyProof.
    WorldDefinition AddKeyCheck(WorldDefinition world) const;
    std::string MakeChallenge() const;

    // To be called before any work is done. Throws TooBusy above the rate limit.
    void CheckCall(const ClientSession& session, bool isSignIn);
    void Charge(const ClientSession& session, double seconds); // CPU time of the call
    // To be called before a chat message is written. Throws AccessDenied above the rate limit.
    void CheckChatMessage(const ClientSession& session);
    // Authenticates the client, with a session that the database has confirmed. Throws TooBusy when the player or the
    // network has too many connections.
    void SetSession(ClientSession& session, const std::string& token, const std::string& user);
    bool MayCreateAccount(const ClientSession& session); // false above the rate limit

private:
    const std::string m_secret; // of the challenges
    const std::filesystem::path m_certificate;
    const bool m_limitsPlayers, m_limitsNetworks;
    RateLimiter m_calls;                // per player
    RateLimiter m_chatMessages;         // per player
    RateLimiter m_networkChatMessages;  // per network
    RateLimiter m_signIns;              // per network
    RateLimiter m_newAccounts;          // per network
    RateLimiter m_unauthenticatedCalls; // per network
    ConcurrencyLimiter m_connections;   // per player and per network
};

} // namespace lantern
