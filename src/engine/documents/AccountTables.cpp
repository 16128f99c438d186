#include "engine/documents/AccountTables.h"

#include "engine/device/Clock.h"
#include "engine/device/Crypto.h"

#include <fmt/format.h>
#include <limits>

namespace lantern {

namespace {

constexpr std::chrono::minutes IdentityTokenLife{5};
constexpr std::chrono::minutes ConsentLife{15}; // longer than the tokens that it comes from
constexpr std::chrono::days SessionLife{30};    // after its last use
constexpr std::chrono::days UseIsNotedAfter{1};
constexpr std::chrono::minutes LostInACrash{1}; // at the most
constexpr int SessionsPerUser = 8; // games that run with one account at a time, and some that were never closed
constexpr int AccessesPerUser = 8; // one of each kind would do, but they are kept for ever

std::chrono::milliseconds Now()
{
    return Clock::Get().GetUtcNow().time_since_epoch();
}

int64_t GetOldestUse() // of a session that is still open
{
    return (Now() - SessionLife).count();
}

std::string MakeToken()
{
    return ToHex(RandomBytes(32));
}

std::string Hash(std::string_view secret)
{
    return ToHex(Sha256(secret));
}

// Of an open session. Marks stand among the identities, under a name that is no hash.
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
      m_platformCheck(world.platformIdentityCheck)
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
        AddAccess(credential.kind, *subject, session.userId);
    } else {
        m_sql.AllowAsyncCommit(); // a session lost in a crash only costs another sign-in
    }
    m_sql.Run("INSERT INTO session(token, player, seen) VALUES (?, ?, ?)", Hash(session.token), session.userId,
              Now().count());
    m_sql.Run("DELETE FROM session WHERE player = ?1 AND id NOT IN"
              " (SELECT id FROM session WHERE player = ?1 ORDER BY id DESC LIMIT ?2)",
              session.userId, SessionsPerUser);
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
        if (CountAccesses(user) >= AccessesPerUser)
            return LinkResult::Refused;
        AddAccess(credential.kind, *subject, user);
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
    if (!session.player.empty() && std::chrono::abs(Now() - session.seen) > UseIsNotedAfter) // which may lie ahead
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

std::optional<AccountTables::SessionInfo> AccountTables::RenewSession(std::string_view sessionToken,
                                                                      const IdempotencyKey& write,
                                                                      const std::function<void()>& meanwhile)
{
    static const std::string take = fmt::format("UPDATE session SET game = ?1, number = ?2, seen = ?3 WHERE token = ?4"
                                                " AND seen > ?5 AND (game <> ?1 OR number < ?2) RETURNING {}",
                                                SessionColumns);
    SqlRows rows = m_sql.Select(take, write.game, write.number, Now().count(), Hash(sessionToken), GetOldestUse());
    meanwhile();
    if (SessionInfo session = ReadSession(std::move(rows)); !session.player.empty())
        return session;
    return FindUser(sessionToken).empty() ? std::optional(SessionInfo()) : std::nullopt;
}

bool AccountTables::HasWritten(std::string_view sessionToken, UtcTime time)
{
    const SessionInfo session = FindSession(sessionToken);
    return !session.player.empty() && session.seen >= time.time_since_epoch() - LostInACrash;
}

void AccountTables::SignOut(std::string_view sessionToken)
{
    m_sql.Run("DELETE FROM session WHERE token = ?", Hash(sessionToken));
}

void AccountTables::DeleteAccount(std::string_view sessionToken)
{
    const std::string user = FindUser(sessionToken);
    m_sql.Run("DELETE FROM access WHERE player = ?", user);
    EndSessions(user);
}

std::string AccountTables::IssueIdentityToken(std::string_view platformSecret)
{
    std::string token = MakeToken();
    m_sql.Run("INSERT INTO identity(token, subject, expires) VALUES (?, ?, ?)", Hash(token), Hash(platformSecret),
              (Now() + IdentityTokenLife).count());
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
        return TakeConsent(credential.token);
    case CredentialKind::Platform:
        return m_platformCheck ? TakeProof(credential) : TakeIdentity(credential.token);
    }
    return std::nullopt; // an unknown kind from a client
}

std::optional<std::string> AccountTables::TakeIdentity(std::string_view token)
{
    SqlRows rows = m_sql.Select("DELETE FROM identity WHERE token = ? RETURNING subject, expires", Hash(token));
    if (!rows.Next() || rows.GetInteger(1) < Now().count())
        return std::nullopt;
    return std::string(rows.GetText(0));
}

void AccountTables::ForgetOldTokens()
{
    m_sql.Run("DELETE FROM identity WHERE expires < ?", Now().count());
}

std::optional<std::string> AccountTables::TakeProof(const Credential& credential)
{
    const std::optional<std::string> subject = m_platformCheck(credential);
    if (!subject)
        return std::nullopt;
    SqlRows rows = m_sql.Select("INSERT INTO identity(token, subject, expires) VALUES (?, ?, ?)"
                                " ON CONFLICT DO NOTHING RETURNING 1",
                                Hash(credential.token), Hash(*subject), (Now() + IdentityTokenLife).count());
    return rows.Next() ? std::optional(Hash(*subject)) : std::nullopt;
}

// --- by a page in the browser ---

namespace {

// "HASH KEY", of "NONCE KEY".
std::string MakeMark(std::string_view proof)
{
    const size_t end = std::min(proof.rfind(' '), proof.size());
    return Hash(proof.substr(0, end)).append(proof.substr(end));
}

std::string NameConsent(std::string_view mark)
{
    return Hash(fmt::format("consent {}", mark));
}

// Stored access tokens are encrypted: only the page and the client that opened it know the key.
std::string MakeConsentKey(std::string_view mark)
{
    return Sha256(fmt::format("access {}", mark)).substr(0, 16);
}

} // namespace

void AccountTables::KeepConsent(std::string_view mark, std::string_view subject, std::string_view accessToken)
{
    const std::string sealed = EncodeBase64(EncryptAes(MakeConsentKey(mark), accessToken));
    m_sql.Run("INSERT INTO identity(token, subject, expires) VALUES (?, ?, ?) ON CONFLICT DO NOTHING",
              NameConsent(mark), subject.empty() ? "" : fmt::format("{} {}", Hash(subject), sealed),
              (Now() + ConsentLife).count());
}

WebConsent AccountTables::FindConsent(std::string_view proof)
{
    const std::string mark = MakeMark(proof);
    SqlRows rows =
        m_sql.Select("SELECT subject FROM identity WHERE token = ? AND expires >= ?", NameConsent(mark), Now().count());
    if (!rows.Next())
        return {WebConsent::Waiting};
    const std::string_view kept = rows.GetText(0);
    if (kept.empty())
        return {WebConsent::Refused};
    const std::string sealed = DecodeBase64(kept.substr(kept.find(' ') + 1)).value_or("");
    return {WebConsent::Given, DecryptAes(MakeConsentKey(mark), sealed).value_or("")};
}

// A used consent stays, marked as refused, so that it can't be stored again.
std::optional<std::string> AccountTables::TakeConsent(std::string_view proof)
{
    const std::string name = NameConsent(MakeMark(proof));
    SqlRows rows = m_sql.Select("SELECT subject FROM identity WHERE token = ? AND expires >= ? AND subject <> ''", name,
                                Now().count());
    if (!rows.Next())
        return std::nullopt;
    const std::string kept(rows.GetText(0));
    SqlRows taken =
        m_sql.Select("UPDATE identity SET subject = '' WHERE token = ? AND subject = ? RETURNING 1", name, kept);
    return taken.Next() ? std::optional(kept.substr(0, kept.find(' '))) : std::nullopt;
}

std::string AccountTables::FindAccount(CredentialKind kind, std::string_view subject)
{
    SqlRows rows =
        m_sql.Select("SELECT player FROM access WHERE kind = ? AND subject = ?", static_cast<int>(kind), subject);
    return rows.Next() ? std::string(rows.GetText(0)) : std::string();
}

int64_t AccountTables::CountAccesses(std::string_view userId)
{
    SqlRows rows = m_sql.Select("SELECT count(*) FROM access WHERE player = ?", userId);
    return rows.Next() ? rows.GetInteger(0) : 0;
}

void AccountTables::AddAccess(CredentialKind kind, std::string_view subject, std::string_view userId)
{
    m_sql.Run("INSERT INTO access(kind, subject, player) VALUES (?, ?, ?)", static_cast<int>(kind), subject, userId);
}

} // namespace lantern
