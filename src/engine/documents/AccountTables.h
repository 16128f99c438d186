// The accounts of a world in its database, which holds only hashes of their secrets.
#pragma once

#include "engine/documents/AccountRegister.h"
#include "engine/documents/Sql.h"
#include "engine/documents/WorldDefinition.h"

#include <chrono>
#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>

namespace lantern {

// Clients number their writes, so that one that arrives twice counts once.
struct IdempotencyKey
{
    std::string game;
    int64_t number = 0;
};

class AccountTables : public AccountRegister
{
public:
    AccountTables(Sql& sql, const WorldDefinition& world);

    std::optional<Session> SignIn(const Credential& credential) override;
    LinkResult Link(std::string_view sessionToken, const Credential& credential) override;
    std::string FindUser(std::string_view sessionToken) override;
    void SignOut(std::string_view sessionToken) override;
    void DeleteAccount(std::string_view sessionToken) override;
    std::string IssueIdentityToken(std::string_view platformSecret) override;
    WebConsent FindConsent(std::string_view proof) override;

    // Stores the result of a sign-in in the browser, to be used once. `subject` is empty when it was refused. `mark` is
    // the credential's token with the nonce hashed; only the first result for it counts.
    void KeepConsent(std::string_view mark, std::string_view subject, std::string_view accessToken);

    struct SessionInfo
    {
        std::string player;    // empty: there is none
        bool isMarked = false; // see FlagAccount
        std::chrono::milliseconds seen{};
    };
    // Like FindUser, for writes: also extends the session by a month.
    SessionInfo RenewSession(std::string_view sessionToken);
    // Records the number of a write, in the write's own transaction. None when this write or a later one of the same
    // client has been applied. Without a valid session nothing is recorded, and the result has no player. `meanwhile`
    // sends queries that don't depend on the result.
    std::optional<SessionInfo> RenewSession(std::string_view sessionToken, const IdempotencyKey& write,
                                            const std::function<void()>& meanwhile);
    // Whether the world still has the session's write of that time. False after a restore from an older backup; a crash
    // may lose the last minute, which is tolerated.
    bool HasWritten(std::string_view sessionToken, UtcTime time);
    void EndSessions(std::string_view userId); // signs out all clients of the player

    // Flags an account that operators have closed or reopened: its writes then check that without the cache.
    static void FlagAccount(Sql& sql, std::string_view userId);

    void ForgetOldTokens(); // looks through all of them

private:
    SessionInfo FindSession(std::string_view sessionToken);
    std::optional<std::string> FindSubject(const Credential& credential);
    std::optional<std::string> TakeProof(const Credential& credential);
    std::optional<std::string> TakeIdentity(std::string_view token);
    std::optional<std::string> TakeConsent(std::string_view proof);
    std::string FindAccount(CredentialKind kind, std::string_view subject);
    int64_t CountAccesses(std::string_view userId);
    void AddAccess(CredentialKind kind, std::string_view subject, std::string_view userId);

    Sql& m_sql;
    const IdentityCheck m_platformCheck;
};

} // namespace lantern
