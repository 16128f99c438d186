// The accounts of a world: sign-in with credentials, open sessions, linked credentials. Used on the store's thread.
#pragma once

#include "engine/device/Clock.h"
#include "engine/documents/Credential.h"

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace lantern {

// 24 hexadecimal digits: the time of creation, less up to a day at random, and 48 random bits. The time shows the
// account's age. Its random part spreads new accounts over the database's indexes, where they would block each other.
// Since all have the same length, none is a prefix of another.
std::string MakeUserId();
bool IsUserId(std::string_view text);

// Ids of older worlds hold no time: for them it is thousands of years away.
UtcTime GetCreationTime(std::string_view userId);

class AccountRegister
{
public:
    virtual ~AccountRegister() = default;

    struct Session
    {
        std::string userId;
        std::string token;  // sent with every operation
        bool isNew = false; // this was the credential's first use
    };

    // Opens the account that belongs to the credential, a new one at its first use. None when it isn't valid.
    virtual std::optional<Session> SignIn(const Credential& credential) = 0;

    enum class LinkResult
    {
        Linked,
        BelongsToAnother,
        Refused
    };
    virtual LinkResult Link(std::string_view sessionToken, const Credential& credential) = 0;

    virtual std::string FindUser(std::string_view sessionToken) = 0; // empty when no such session is open
    virtual void SignOut(std::string_view sessionToken) = 0;

    // For the local games platform: a one-time sign-in token that is valid for minutes, in exchange for the account's
    // secret.
    virtual std::string IssueSignInToken(std::string_view platformSecret) = 0;

    // Sign-in with an external account in the browser (OAuth); only hosted worlds offer it. The page gets the hash of
    // the client's nonce, and the local port to which the browser is redirected with a key. Nonce and key together are
    // the credential.
    virtual std::string GetWebPage(std::string_view /*nonceHash*/, uint16_t /*port*/) { return {}; } // empty: none
    virtual WebSignInResult FindWebSignInResult(std::string_view /*proof*/) { return {WebSignInResult::Refused}; }
    virtual void RevokeConsent(std::string_view /*accessToken*/) {}
};

} // namespace lantern
