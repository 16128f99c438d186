#include "engine/documents/AccountTables.h"

#include "engine/device/Clock.h"
#include "engine/device/Crypto.h"

namespace lantern {

namespace {

constexpr std::chrono::minutes IdentityTokenLife{5};
constexpr int SessionsPerUser = 8; // games that run with one account at a time, and some that were never closed

std::chrono::milliseconds Now()
{
    return Clock::Get().GetUtcNow().time_since_epoch();
}

std::string MakeToken()
{
    return ToHex(RandomBytes(32));
}

std::string Hash(std::string_view secret)
{
    return ToHex(Sha256(secret));
}

} // namespace

AccountTables::AccountTables(Sql& sql, const DocumentWorld& world)
    : m_sql(sql),
      m_webCheck(world.webIdentityCheck),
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
        AddAccess(credential.kind, *subject, session.userId);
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
    if (owner.empty())
        AddAccess(credential.kind, *subject, user);
    return owner.empty() || owner == user ? LinkResult::Linked : LinkResult::BelongsToAnother;
}

std::string AccountTables::FindUser(std::string_view sessionToken)
{
    if (sessionToken.empty())
        return {};
    SqlRows rows = m_sql.Select("SELECT player FROM session WHERE token = ?", Hash(sessionToken));
    return rows.Next() ? std::string(rows.GetText(0)) : std::string();
}

bool AccountTables::TakeNumber(std::string_view sessionToken, std::string_view game, int64_t number)
{
    SqlRows rows = m_sql.Select("UPDATE session SET game = ?1, number = ?2, seen = ?3"
                                " WHERE token = ?4 AND (game <> ?1 OR number < ?2) RETURNING 1",
                                game, number, Now().count(), Hash(sessionToken));
    return rows.Next();
}

void AccountTables::SignOut(std::string_view sessionToken)
{
    m_sql.Run("DELETE FROM session WHERE token = ?", Hash(sessionToken));
}

void AccountTables::DeleteAccount(std::string_view sessionToken)
{
    const std::string user = FindUser(sessionToken);
    m_sql.Run("DELETE FROM access WHERE player = ?", user);
    m_sql.Run("DELETE FROM session WHERE player = ?", user);
}

std::string AccountTables::IssueIdentityToken(std::string_view platformSecret)
{
    std::string token = MakeToken();
    m_sql.Run("DELETE FROM identity WHERE expires < ?", Now().count());
    m_sql.Run("INSERT INTO identity(token, subject, expires) VALUES (?, ?, ?)", Hash(token), Hash(platformSecret),
              (Now() + IdentityTokenLife).count());
    return token;
}

// Whom the credential names, once it has proved that.
std::optional<std::string> AccountTables::FindSubject(const Credential& credential)
{
    if (credential.token.empty())
        return std::nullopt;
    switch (credential.kind) {
    case CredentialKind::Guest:
        return Hash(credential.token);
    case CredentialKind::Apple:
        return m_webCheck ? m_webCheck(credential) : std::nullopt;
    case CredentialKind::Platform:
        if (m_platformCheck)
            return TakeProof(credential);
        break;
    }
    SqlRows rows =
        m_sql.Select("DELETE FROM identity WHERE token = ? RETURNING subject, expires", Hash(credential.token));
    if (!rows.Next() || rows.GetInteger(1) < Now().count())
        return std::nullopt;
    return std::string(rows.GetText(0));
}

std::optional<std::string> AccountTables::TakeProof(const Credential& credential)
{
    const std::optional<std::string> subject = m_platformCheck(credential);
    if (!subject)
        return std::nullopt;
    m_sql.Run("DELETE FROM identity WHERE expires < ?", Now().count());
    SqlRows rows = m_sql.Select("INSERT INTO identity(token, subject, expires) VALUES (?, ?, ?)"
                                " ON CONFLICT DO NOTHING RETURNING 1",
                                Hash(credential.token), Hash(*subject), (Now() + IdentityTokenLife).count());
    return rows.Next() ? std::optional(Hash(*subject)) : std::nullopt;
}

std::string AccountTables::FindAccount(CredentialKind kind, std::string_view subject)
{
    SqlRows rows =
        m_sql.Select("SELECT player FROM access WHERE kind = ? AND subject = ?", static_cast<int>(kind), subject);
    return rows.Next() ? std::string(rows.GetText(0)) : std::string();
}

void AccountTables::AddAccess(CredentialKind kind, std::string_view subject, std::string_view userId)
{
    m_sql.Run("INSERT INTO access(kind, subject, player) VALUES (?, ?, ?)", static_cast<int>(kind), subject, userId);
}

} // namespace lantern
