// Stores accounts, credentials and sessions in the world's database. Secrets and tokens are stored as hashes only.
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

// Clients number their writes, so that a repeated one is applied once.
struct IdempotencyKey
{
    std::string clientId; // random, new at each start of the client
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
    std::string IssueSignInToken(std::string_view platformSecret) override;
    WebSignInResult FindWebSignInResult(std::string_view proof) override;

    // Stores the result of a sign-in in the browser, to be used once. `subject` is empty when it was refused.
    // `hashedProof` is the credential's token with the nonce hashed; only the first result for it counts.
    void StoreWebSignInResult(std::string_view hashedProof, std::string_view subject, std::string_view accessToken);

    struct SessionInfo
    {
        std::string player;     // empty: no such session
        bool isFlagged = false; // see FlagAccount
        std::chrono::milliseconds lastUse{};
    };
    // Like FindUser, for writes: also extends the session by a month.
    SessionInfo RenewSession(std::string_view sessionToken);
    // Like RenewSession, and records the write's idempotency key, in the write's own transaction. None when this write
    // or a later one of the same client has been applied. Without a valid session nothing is recorded, and the result
    // has no player. `meanwhile` sends queries that don't depend on the result.
    std::optional<SessionInfo> RecordWrite(std::string_view sessionToken, const IdempotencyKey& write,
                                           const std::function<void()>& meanwhile);
    // Whether the world still has the session's last write, which was made at this time. False after a restore from
    // an older backup; a crash may lose the last minute, which is tolerated.
    bool HasWritten(std::string_view sessionToken, UtcTime lastWrite);
    void EndSessions(std::string_view userId); // signs out all clients of the player

    // Flags an account that operators have blocked or unblocked: its writes then check that without the cache.
    static void FlagAccount(Sql& sql, std::string_view userId);

    void DeleteExpiredTokens(); // scans the table

private:
    SessionInfo FindSession(std::string_view sessionToken);
    std::optional<std::string> FindSubject(const Credential& credential);
    std::optional<std::string> RedeemPlatformCredential(const Credential& credential);
    std::optional<std::string> RedeemSignInToken(std::string_view token);
    std::optional<std::string> RedeemWebSignInResult(std::string_view proof);
    std::string FindAccount(CredentialKind kind, std::string_view subject);
    int64_t CountCredentials(std::string_view userId);
    void AddCredential(CredentialKind kind, std::string_view subject, std::string_view userId);

    Sql& m_sql;
    const CredentialVerifier m_platformVerifier;
};

} // namespace lantern
