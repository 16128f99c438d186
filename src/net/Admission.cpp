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

constexpr int CallsPerSignIn = 10;    // of an unauthenticated client; half of them would do
constexpr double WorkOfACall = 0.005; // CPU seconds; most calls take a tenth of it
constexpr double LinesPerMinute = 20; // also the burst
constexpr double Talkers = 10;        // a network may send as much as so many players
// A client has one connection. Those that it gave up may stay open for a while.
constexpr int ConnectionsOfAPlayer = 8, ConnectionsOfANetwork = 1000;
constexpr double SecondsPerDay = std::chrono::seconds(std::chrono::days(1)).count();

// The names by which players may know this world, from its certificate. Caches the last one, which nearly all use.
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
    std::string m_certificate; // guarded, as is the last name that it bore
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
      m_countsPlayers(settings.callsPerSecond > 0),
      m_countsNetworks(settings.signInsPerSecond > 0),
      m_calls(settings.callsPerSecond, settings.callBurst),
      m_lines(m_countsPlayers ? LinesPerMinute / 60 : 0, LinesPerMinute),
      m_linesOfAll(m_countsNetworks ? Talkers * LinesPerMinute / 60 : 0, Talkers * LinesPerMinute),
      m_signIns(settings.signInsPerSecond, settings.signInBurst),
      m_newAccounts(m_countsNetworks ? settings.newAccountsPerDay / SecondsPerDay : 0, settings.newAccountsPerDay),
      m_unauthenticated(settings.signInsPerSecond * CallsPerSignIn, settings.signInBurst * CallsPerSignIn)
{
}

// Players sign in by a key of their own. A proof names the world as they know it: by a name or by its fingerprint.
WorldDefinition Admission::AddKeyCheck(WorldDefinition world) const
{
    const auto names = std::make_shared<WorldNames>(m_certificate);
    world.platformVerifier = [names, secret = m_secret](const Credential& credential) {
        const auto proof = ReadKeyProof(credential.token);
        const bool isRight = proof && IsChallenge(secret, proof->challenge) && names->Has(proof->world);
        return isRight ? std::optional(proof->key) : std::nullopt;
    };
    return world;
}

std::string Admission::MakeChallenge() const
{
    return lantern::MakeChallenge(m_secret);
}

void Admission::CheckCall(const ClientSession& session, bool isSignIn)
{
    const std::string& network = session.connection->GetNetwork();
    if (isSignIn && !m_signIns.TryAcquire(network))
        throw TooBusy("too many sign-ins from this address");
    if (session.IsAuthenticated() ? !m_calls.TryAcquire(session.user) : !m_unauthenticated.TryAcquire(network))
        throw TooBusy("too many requests");
}

void Admission::Charge(const ClientSession& session, double seconds)
{
    if (session.IsAuthenticated())
        m_calls.Charge(session.user, seconds / WorkOfACall);
    else
        m_unauthenticated.Charge(session.connection->GetNetwork(), seconds / WorkOfACall);
}

// The access rules aren't enough: they count the player's lines in the channel, from which others' lines push them out.
void Admission::CheckChatMessage(const ClientSession& session)
{
    if (!m_lines.TryAcquire(session.user) || !m_linesOfAll.TryAcquire(session.connection->GetNetwork()))
        throw AccessDenied("too many chat messages");
}

void Admission::SetSession(ClientSession& session, const std::string& token, const std::string& user)
{
    std::vector<ConcurrencyLimiter::Caller> callers;
    if (m_countsPlayers)
        callers.push_back({user, ConnectionsOfAPlayer});
    if (m_countsNetworks)
        callers.push_back({session.connection->GetNetwork(), ConnectionsOfANetwork});
    session.connectionPermit = m_connected.TryAcquire(std::move(callers));
    if (!session.connectionPermit)
        throw TooBusy("too many connections of this player or address");
    session.sessionToken = token;
    session.user = user;
    session.connection->SetAuthenticated();
}

bool Admission::MayMakeAccount(const ClientSession& session)
{
    return m_newAccounts.TryAcquire(session.connection->GetNetwork());
}

} // namespace lantern
