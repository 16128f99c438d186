// Who may call himself whom: the accounts of a world, with the ways to sign in to them and the sessions that are open.
// Secrets stay with their owners; the world's file holds only their hashes. Used on the store's thread.
#pragma once

#include "engine/device/Clock.h"
#include "engine/documents/Sqlite.h"

#include <functional>
#include <optional>
#include <string>
#include <string_view>

namespace lantern {

// Every user id has this form, so none is the beginning of another one.
inline constexpr size_t UserIdLength = 24;
std::string MakeUserId();
bool IsUserId(std::string_view text);

enum class CredentialKind
{
    Guest,
    Platform,
    Apple
};

// What someone shows to prove who he is.
struct Credential
{
    CredentialKind kind = CredentialKind::Guest;
    std::string token;       // a guest's secret, or the identity token of a platform
    std::string rawNonce;    // Apple: the text whose hash stands in the token
    std::string accessToken; // Apple
};

// Checks signature, audience, expiry and nonce of an identity token. Returns whom it names; none when it is not valid.
using IdentityCheck = std::function<std::optional<std::string>(const Credential&)>;

struct OpenSession
{
    std::string userId;
    std::string token; // shown to the store with each operation
};

class AccountRegister
{
public:
    AccountRegister(Sqlite& sqlite, IdentityCheck appleCheck) : m_sqlite(sqlite), m_appleCheck(std::move(appleCheck)) {}

    // The account that the credential opens, a new one at its first use. None when the credential is not valid.
    std::optional<OpenSession> SignIn(const Credential& credential, UtcTime now);

    enum class LinkResult
    {
        Linked,
        BelongsToAnother,
        Refused
    };
    LinkResult Link(std::string_view sessionToken, const Credential& credential, UtcTime now);

    std::string FindUser(std::string_view sessionToken); // empty when the session is not open
    void SignOut(std::string_view sessionToken);
    void DeleteAccount(std::string_view sessionToken); // its documents stay

    // The local games platform: an identity token, good for one sign-in within minutes, for whoever knows the secret.
    std::string IssueIdentityToken(std::string_view platformSecret, UtcTime now);

private:
    std::optional<std::string> FindSubject(const Credential& credential, UtcTime now);

    Sqlite& m_sqlite;
    IdentityCheck m_appleCheck;
};

} // namespace lantern
