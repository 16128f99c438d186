#include "engine/documents/AccountTables.h"

#include "engine/device/Clock.h"
#include "engine/device/Crypto.h"

#include <fmt/format.h>
#include <limits>

namespace lantern {

namespace {

constexpr std::chrono::minutes SignInTokenLifetime{5};
constexpr std::chrono::minutes WebSignInResultLifetime{15}; // longer than the tokens that it comes from
constexpr std::chrono::days SessionLifetime{30};            // after its last use
constexpr std::chrono::days UseUpdateInterval{1};
constexpr std::chrono::minutes MaxLossInCrash{1};
constexpr int MaxSessions = 8;    // of an account: games that run at the same time, and some that were never closed
constexpr int MaxCredentials = 8; // of an account: one of each kind would do, but they are never deleted

std::chrono::milliseconds Now()
{
    return Clock::Get().GetUtcNow().time_since_epoch();
}

int64_t GetOldestUse() // of a session that is still open
{
    return (Now() - SessionLifetime).count();
}

std::string MakeToken()
{
    return ToHex(RandomBytes(32));
}

std::string Hash(std::string_view secret)
{
    return ToHex(Sha256(secret));
}

// Of an open session. Flags are rows of the table `identity`, with a name that is no hash.
constexpr std::string_view SessionColumns =
    "player, seen, (SELECT count(*) FROM identity WHERE identity.token = 'mark ' || player)";

AccountTables::SessionInfo ReadSession(SqlRows rows)
{
    if (!rows.Next())
        return {};
    return {std::string(rows.GetText(0)), rows.GetInteger(2) != 0, std::chrono::milliseconds(rows.GetInteger(1))};
}

} // namespace

AccountTables::AccountTables(Sql& sql, const WorldDefinition& world)
    : m_sql(sql),
      m_platformVerifier(world.platformVerifier)
{
}

std::optional<AccountRegister::Session> AccountTables::SignIn(const Credential& credential)
{
    const std::optional<std::string> subject = FindSubject(credential);
    if (!subject)
        return std::nullopt;
    Session session{FindAccount(credential.kind, *subject), MakeToken()};
    if (session.userId.empty()) {
        session.userId = MakeUserId();
        session.isNew = true;
        AddCredential(credential.kind, *subject, session.userId);
    } else {
        m_sql.AllowAsyncCommit(); // a session lost in a crash only costs another sign-in
    }
    m_sql.Run("INSERT INTO session(token, player, seen) VALUES (?, ?, ?)", Hash(session.token), session.userId,
              Now().count());
    m_sql.Run("DELETE FROM session WHERE player = ?1 AND id NOT IN"
              " (SELECT id FROM session WHERE player = ?1 ORDER BY id DESC LIMIT ?2)",
              session.userId, MaxSessions);
    return session;
}

AccountRegister::LinkResult AccountTables::Link(std::string_view sessionToken, const Credential& credential)
{
    const std::string user = FindUser(sessionToken);
    const std::optional<std::string> subject = FindSubject(credential);
    if (user.empty() || !subject)
        return LinkResult::Refused;
    const std::string owner = FindAccount(credential.kind, *subject);
    if (owner.empty()) {
        if (CountCredentials(user) >= MaxCredentials)
            return LinkResult::Refused;
        AddCredential(credential.kind, *subject, user);
    }
    return owner.empty() || owner == user ? LinkResult::Linked : LinkResult::BelongsToAnother;
}

AccountTables::SessionInfo AccountTables::FindSession(std::string_view sessionToken)
{
    if (sessionToken.empty())
        return {};
    static const std::string find = fmt::format("SELECT {} FROM session WHERE token = ? AND seen > ?", SessionColumns);
    return ReadSession(m_sql.Select(find, Hash(sessionToken), GetOldestUse()));
}

std::string AccountTables::FindUser(std::string_view sessionToken)
{
    return FindSession(sessionToken).player;
}

AccountTables::SessionInfo AccountTables::RenewSession(std::string_view sessionToken)
{
    SessionInfo session = FindSession(sessionToken);
    if (!session.player.empty() && std::chrono::abs(Now() - session.lastUse) > UseUpdateInterval) // which may lie ahead
        m_sql.Run("UPDATE session SET seen = ? WHERE token = ?", Now().count(), Hash(sessionToken));
    return session;
}

void AccountTables::EndSessions(std::string_view userId)
{
    m_sql.Run("DELETE FROM session WHERE player = ?", userId);
}

void AccountTables::FlagAccount(Sql& sql, std::string_view userId)
{
    sql.Run("INSERT INTO identity(token, subject, expires) VALUES (?, '', ?) ON CONFLICT DO NOTHING",
            fmt::format("mark {}", userId), std::numeric_limits<int64_t>::max());
}

std::optional<AccountTables::SessionInfo> AccountTables::RecordWrite(std::string_view sessionToken,
                                                                     const IdempotencyKey& write,
                                                                     const std::function<void()>& meanwhile)
{
    static const std::string record =
        fmt::format("UPDATE session SET game = ?1, number = ?2, seen = ?3 WHERE token = ?4"
                    " AND seen > ?5 AND (game <> ?1 OR number < ?2) RETURNING {}",
                    SessionColumns);
    SqlRows rows =
        m_sql.Select(record, write.clientId, write.number, Now().count(), Hash(sessionToken), GetOldestUse());
    meanwhile();
    if (SessionInfo session = ReadSession(std::move(rows)); !session.player.empty())
        return session;
    return FindUser(sessionToken).empty() ? std::optional(SessionInfo()) : std::nullopt;
}

bool AccountTables::HasWritten(std::string_view sessionToken, UtcTime lastWrite)
{
    const SessionInfo session = FindSession(sessionToken);
    return !session.player.empty() && session.lastUse >= lastWrite.time_since_epoch() - MaxLossInCrash;
}

void AccountTables::SignOut(std::string_view sessionToken)
{
    m_sql.Run("DELETE FROM session WHERE token = ?", Hash(sessionToken));
}

std::string AccountTables::IssueSignInToken(std::string_view platformSecret)
{
    std::string token = MakeToken();
    m_sql.Run("INSERT INTO identity(token, subject, expires) VALUES (?, ?, ?)", Hash(token), Hash(platformSecret),
              (Now() + SignInTokenLifetime).count());
    return token;
}

// The subject of the credential; none when it isn't valid.
std::optional<std::string> AccountTables::FindSubject(const Credential& credential)
{
    if (credential.token.empty())
        return std::nullopt;
    switch (credential.kind) {
    case CredentialKind::Guest:
        return Hash(credential.token);
    case CredentialKind::Apple:
        return RedeemWebSignInResult(credential.token);
    case CredentialKind::Platform:
        return m_platformVerifier ? RedeemPlatformCredential(credential) : RedeemSignInToken(credential.token);
    }
    return std::nullopt; // an unknown kind from a client
}

std::optional<std::string> AccountTables::RedeemSignInToken(std::string_view token)
{
    SqlRows rows = m_sql.Select("DELETE FROM identity WHERE token = ? RETURNING subject, expires", Hash(token));
    if (!rows.Next() || rows.GetInteger(1) < Now().count())
        return std::nullopt;
    return std::string(rows.GetText(0));
}

void AccountTables::DeleteExpiredTokens()
{
    m_sql.Run("DELETE FROM identity WHERE expires < ?", Now().count());
}

std::optional<std::string> AccountTables::RedeemPlatformCredential(const Credential& credential)
{
    const std::optional<std::string> subject = m_platformVerifier(credential);
    if (!subject)
        return std::nullopt;
    SqlRows rows = m_sql.Select("INSERT INTO identity(token, subject, expires) VALUES (?, ?, ?)"
                                " ON CONFLICT DO NOTHING RETURNING 1",
                                Hash(credential.token), Hash(*subject), (Now() + SignInTokenLifetime).count());
    return rows.Next() ? std::optional(Hash(*subject)) : std::nullopt;
}

// --- by a page in the browser ---

namespace {

// "HASH KEY", of "NONCE KEY".
std::string HashNonce(std::string_view proof)
{
    const size_t end = std::min(proof.rfind(' '), proof.size());
    return Hash(proof.substr(0, end)).append(proof.substr(end));
}

std::string MakeSignInResultId(std::string_view hashedProof)
{
    return Hash(fmt::format("consent {}", hashedProof));
}

// Stored access tokens are encrypted: only the page and the client that opened it know the key.
std::string MakeSignInResultKey(std::string_view hashedProof)
{
    return Sha256(fmt::format("access {}", hashedProof)).substr(0, 16);
}

} // namespace

void AccountTables::StoreWebSignInResult(std::string_view hashedProof, std::string_view subject,
                                         std::string_view accessToken)
{
    const std::string encrypted = EncodeBase64(EncryptAes(MakeSignInResultKey(hashedProof), accessToken));
    m_sql.Run("INSERT INTO identity(token, subject, expires) VALUES (?, ?, ?) ON CONFLICT DO NOTHING",
              MakeSignInResultId(hashedProof), subject.empty() ? "" : fmt::format("{} {}", Hash(subject), encrypted),
              (Now() + WebSignInResultLifetime).count());
}

WebSignInResult AccountTables::FindWebSignInResult(std::string_view proof)
{
    const std::string hashedProof = HashNonce(proof);
    SqlRows rows = m_sql.Select("SELECT subject FROM identity WHERE token = ? AND expires >= ?",
                                MakeSignInResultId(hashedProof), Now().count());
    if (!rows.Next())
        return {WebSignInResult::Waiting};
    const std::string_view stored = rows.GetText(0);
    if (stored.empty())
        return {WebSignInResult::Refused};
    const std::string encrypted = DecodeBase64(stored.substr(stored.find(' ') + 1)).value_or("");
    return {WebSignInResult::Succeeded, DecryptAes(MakeSignInResultKey(hashedProof), encrypted).value_or("")};
}

// A used result stays, marked as refused, so that it can't be stored again.
std::optional<std::string> AccountTables::RedeemWebSignInResult(std::string_view proof)
{
    const std::string id = MakeSignInResultId(HashNonce(proof));
    SqlRows rows = m_sql.Select("SELECT subject FROM identity WHERE token = ? AND expires >= ? AND subject <> ''", id,
                                Now().count());
    if (!rows.Next())
        return std::nullopt;
    const std::string stored(rows.GetText(0));
    SqlRows redeemed =
        m_sql.Select("UPDATE identity SET subject = '' WHERE token = ? AND subject = ? RETURNING 1", id, stored);
    return redeemed.Next() ? std::optional(stored.substr(0, stored.find(' '))) : std::nullopt;
}

std::string AccountTables::FindAccount(CredentialKind kind, std::string_view subject)
{
    SqlRows rows =
        m_sql.Select("SELECT player FROM access WHERE kind = ? AND subject = ?", static_cast<int>(kind), subject);
    return rows.Next() ? std::string(rows.GetText(0)) : std::string();
}

int64_t AccountTables::CountCredentials(std::string_view userId)
{
    SqlRows rows = m_sql.Select("SELECT count(*) FROM access WHERE player = ?", userId);
    return rows.Next() ? rows.GetInteger(0) : 0;
}

void AccountTables::AddCredential(CredentialKind kind, std::string_view subject, std::string_view userId)
{
    m_sql.Run("INSERT INTO access(kind, subject, player) VALUES (?, ?, ?)", static_cast<int>(kind), subject, userId);
}

} // namespace lantern
