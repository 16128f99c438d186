// Who may call himself whom: the accounts of a world, the ways to sign in to them, and the sessions that are open.
// Secrets stay with their owners; the world's file holds only their hashes. Used on the store's thread.
#pragma once

#include "engine/documents/Credential.h"
#include "engine/documents/DocumentWorld.h"
#include "engine/documents/Sqlite.h"

#include <optional>
#include <string>
#include <string_view>

namespace lantern {

// Every user id has this form, so that none can be the beginning of another one.
std::string MakeUserId();
bool IsUserId(std::string_view text);

class AccountRegister
{
public:
    AccountRegister(Sqlite& sqlite, const DocumentWorld& world);

    struct Session
    {
        std::string userId;
        std::string token; // shown to the store with every operation
    };

    // Opens the account that belongs to the credential, a new one at its first use. None when it isn't valid.
    std::optional<Session> SignIn(const Credential& credential);

    enum class LinkResult
    {
        Linked,
        BelongsToAnother,
        Refused
    };
    LinkResult Link(std::string_view sessionToken, const Credential& credential);

    std::string FindUser(std::string_view sessionToken); // empty when no such session is open
    void SignOut(std::string_view sessionToken);
    void DeleteAccount(std::string_view sessionToken); // its documents stay

    // The games platform of this machine: whoever knows an account's secret there gets a token for one sign-in soon.
    std::string IssueIdentityToken(std::string_view platformSecret);

private:
    std::optional<std::string> FindSubject(const Credential& credential);
    std::string FindAccount(CredentialKind kind, std::string_view subject);
    void AddAccess(CredentialKind kind, std::string_view subject, std::string_view userId);

    Sqlite& m_sqlite;
    const IdentityCheck m_webCheck;
};

} // namespace lantern
