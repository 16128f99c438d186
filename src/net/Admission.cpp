#include "net/Admission.h"

#include "engine/device/Crypto.h"
#include "engine/device/Paths.h"
#include "net/Certificates.h"
#include "net/KeyProof.h"
#include "net/Outcome.h"

#include <mutex>
#include <utility>

namespace lantern {

namespace {

constexpr int CallsPerSignIn = 10;                   // of an unauthenticated client; half of them would do
constexpr double CpuSecondsPerCall = 0.005;          // longer calls count as several; most take a tenth of it
constexpr double ChatMessagesPerMinute = 20;         // of a player; also the burst
constexpr double NetworkChatMessagesPerMinute = 200; // of all players in a network
// A client has one connection. Abandoned ones may stay open for a while.
constexpr int MaxConnectionsPerPlayer = 8, MaxConnectionsPerNetwork = 1000;
constexpr double SecondsPerDay = std::chrono::seconds(std::chrono::days(1)).count();

// The names by which players may know this world, from its certificate. Caches the last one, since nearly all players
// use the same.
class WorldNames
{
public:
    explicit WorldNames(std::filesystem::path certificateFile) : m_file(std::move(certificateFile)) {}

    bool Has(const std::string& name)
    {
        const std::string certificate = ReadFile(m_file).value_or(""); // there may be a new one
        std::lock_guard lock(m_mutex);
        if (certificate == m_certificate && name == m_name)
            return true;
        if (name != GetFingerprint(certificate) && !CertificateMatchesHost(certificate, name))
            return false;
        m_certificate = certificate;
        m_name = name;
        return true;
    }

private:
    const std::filesystem::path m_file;
    std::mutex m_mutex;
    std::string m_certificate; // guarded, as is the last name that matched it
    std::string m_name;
};

// The same in all processes that share a key. Doesn't reveal the key.
std::string DeriveSecret(const std::filesystem::path& keyFile)
{
    return HmacSha256(ReadFile(keyFile).value_or(ToHex(RandomBytes(32))), "challenges");
}

} // namespace

Admission::Admission(const ServiceSettings& settings)
    : m_secret(DeriveSecret(settings.key)),
      m_certificate(settings.certificate),
      m_limitsPlayers(settings.callsPerSecond > 0),
      m_limitsNetworks(settings.signInsPerSecond > 0),
      m_calls(settings.callsPerSecond, settings.callBurst),
      m_chatMessages(m_limitsPlayers ? ChatMessagesPerMinute / 60 : 0, ChatMessagesPerMinute),
      m_networkChatMessages(m_limitsNetworks ? NetworkChatMessagesPerMinute / 60 : 0, NetworkChatMessagesPerMinute),
      m_signIns(settings.signInsPerSecond, settings.signInBurst),
      m_newAccounts(m_limitsNetworks ? settings.newAccountsPerDay / SecondsPerDay : 0, settings.newAccountsPerDay),
      m_unauthenticatedCalls(settings.signInsPerSecond * CallsPerSignIn, settings.signInBurst * CallsPerSignIn)
{
}

// Players sign in by a key of their own. A proof names the world as they know it: by a name or by its fingerprint.
WorldDefinition Admission::AddKeyCheck(WorldDefinition world) const
{
    const auto names = std::make_shared<WorldNames>(m_certificate);
    world.platformVerifier = [names, secret = m_secret](const Credential& credential) {
        const auto proof = ReadKeyProof(credential.token);
        const bool isValid = proof && IsChallenge(secret, proof->challenge) && names->Has(proof->world);
        return isValid ? std::optional(proof->key) : std::nullopt;
    };
    return world;
}

std::string Admission::MakeChallenge() const
{
    return lantern::MakeChallenge(m_secret);
}

void Admission::CheckCall(const ClientSession& session, bool isSignIn)
{
    const std::string& network = session.connection->GetRateLimitKey();
    if (isSignIn && !m_signIns.TryAcquire(network))
        throw TooBusy("too many sign-ins from this address");
    if (session.IsAuthenticated() ? !m_calls.TryAcquire(session.user) : !m_unauthenticatedCalls.TryAcquire(network))
        throw TooBusy("too many requests");
}

void Admission::Charge(const ClientSession& session, double seconds)
{
    if (session.IsAuthenticated())
        m_calls.Charge(session.user, seconds / CpuSecondsPerCall);
    else
        m_unauthenticatedCalls.Charge(session.connection->GetRateLimitKey(), seconds / CpuSecondsPerCall);
}

// The access rules count the player's messages in the channel, but newer messages push them out of it.
void Admission::CheckChatMessage(const ClientSession& session)
{
    if (!m_chatMessages.TryAcquire(session.user) ||
        !m_networkChatMessages.TryAcquire(session.connection->GetRateLimitKey()))
        throw AccessDenied("too many chat messages");
}

void Admission::SetSession(ClientSession& session, const std::string& token, const std::string& user)
{
    std::vector<ConcurrencyLimiter::Limit> limits;
    if (m_limitsPlayers)
        limits.push_back({user, MaxConnectionsPerPlayer});
    if (m_limitsNetworks)
        limits.push_back({session.connection->GetRateLimitKey(), MaxConnectionsPerNetwork});
    session.connectionPermit = m_connections.TryAcquire(std::move(limits));
    if (!session.connectionPermit)
        throw TooBusy("too many connections of this player or address");
    session.sessionToken = token;
    session.user = user;
    session.connection->SetAuthenticated();
}

bool Admission::MayCreateAccount(const ClientSession& session)
{
    return m_newAccounts.TryAcquire(session.connection->GetRateLimitKey());
}

} // namespace lantern
