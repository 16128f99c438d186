#include "engine/documents/AccountRegister.h"

#include "engine/device/Clock.h"
#include "engine/device/Crypto.h"

namespace lantern {

namespace {

constexpr size_t UserIdLength = 24;
constexpr std::chrono::minutes IdentityTokenLife{5};
constexpr int SessionsPerUser = 8; // games that run with one account at a time, and some that were never closed

// `access` names the account that a credential opens, by whom the credential names.
constexpr const char* Schema = R"(
    CREATE TABLE IF NOT EXISTS access(
        kind INTEGER NOT NULL,
        subject TEXT NOT NULL,
        user TEXT NOT NULL,
        PRIMARY KEY (kind, subject)) WITHOUT ROWID;
    CREATE TABLE IF NOT EXISTS session(
        id INTEGER PRIMARY KEY AUTOINCREMENT,
        token TEXT NOT NULL UNIQUE,
        user TEXT NOT NULL);
    CREATE TABLE IF NOT EXISTS identity(
        token TEXT NOT NULL PRIMARY KEY,
        subject TEXT NOT NULL,
        expires INTEGER NOT NULL) WITHOUT ROWID;
)";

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

std::string MakeUserId()
{
    return ToHex(RandomBytes(UserIdLength / 2));
}

bool IsUserId(std::string_view text)
{
    return text.size() == UserIdLength && text.find_first_not_of("0123456789abcdef") == std::string_view::npos;
}

AccountRegister::AccountRegister(Sqlite& sqlite, const DocumentWorld& world)
    : m_sqlite(sqlite),
      m_webCheck(world.webIdentityCheck)
{
    m_sqlite.RunScript(Schema);
}

std::optional<AccountRegister::Session> AccountRegister::SignIn(const Credential& credential)
{
    const std::optional<std::string> subject = FindSubject(credential);
    if (!subject)
        return std::nullopt;
    Session session{FindAccount(credential.kind, *subject), MakeToken()};
    if (session.userId.empty()) {
        session.userId = MakeUserId();
        AddAccess(credential.kind, *subject, session.userId);
    }
    m_sqlite.Run("INSERT INTO session(token, user) VALUES (?, ?)", Hash(session.token), session.userId);
    m_sqlite.Run("DELETE FROM session WHERE user = ?1 AND id NOT IN"
                 " (SELECT id FROM session WHERE user = ?1 ORDER BY id DESC LIMIT ?2)",
                 session.userId, SessionsPerUser);
    return session;
}

AccountRegister::LinkResult AccountRegister::Link(std::string_view sessionToken, const Credential& credential)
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

std::string AccountRegister::FindUser(std::string_view sessionToken)
{
    if (sessionToken.empty())
        return {};
    SqliteRows rows = m_sqlite.Select("SELECT user FROM session WHERE token = ?", Hash(sessionToken));
    return rows.Next() ? std::string(rows.GetText(0)) : std::string();
}

void AccountRegister::SignOut(std::string_view sessionToken)
{
    m_sqlite.Run("DELETE FROM session WHERE token = ?", Hash(sessionToken));
}

void AccountRegister::DeleteAccount(std::string_view sessionToken)
{
    const std::string user = FindUser(sessionToken);
    m_sqlite.Run("DELETE FROM access WHERE user = ?", user);
    m_sqlite.Run("DELETE FROM session WHERE user = ?", user);
}

std::string AccountRegister::IssueIdentityToken(std::string_view platformSecret)
{
    std::string token = MakeToken();
    m_sqlite.Run("DELETE FROM identity WHERE expires < ?", Now().count());
    m_sqlite.Run("INSERT INTO identity(token, subject, expires) VALUES (?, ?, ?)", Hash(token), Hash(platformSecret),
                 (Now() + IdentityTokenLife).count());
    return token;
}

// Whom the credential names, once it has proved that.
std::optional<std::string> AccountRegister::FindSubject(const Credential& credential)
{
    if (credential.token.empty())
        return std::nullopt;
    switch (credential.kind) {
    case CredentialKind::Guest:
        return Hash(credential.token);
    case CredentialKind::Apple:
        return m_webCheck ? m_webCheck(credential) : std::nullopt;
    case CredentialKind::Platform:
        break;
    }
    SqliteRows rows =
        m_sqlite.Select("DELETE FROM identity WHERE token = ? RETURNING subject, expires", Hash(credential.token));
    if (!rows.Next() || rows.GetInteger(1) < Now().count())
        return std::nullopt;
    return std::string(rows.GetText(0));
}

std::string AccountRegister::FindAccount(CredentialKind kind, std::string_view subject)
{
    SqliteRows rows =
        m_sqlite.Select("SELECT user FROM access WHERE kind = ? AND subject = ?", static_cast<int>(kind), subject);
    return rows.Next() ? std::string(rows.GetText(0)) : std::string();
}

void AccountRegister::AddAccess(CredentialKind kind, std::string_view subject, std::string_view userId)
{
    m_sqlite.Run("INSERT INTO access(kind, subject, user) VALUES (?, ?, ?)", static_cast<int>(kind), subject, userId);
}

} // namespace lantern
