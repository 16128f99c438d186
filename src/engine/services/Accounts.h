// Sign-in and sign-out of the player. Secrets are files in the profile's folder that only its owner can read.
//
//     AccountResult result = co_await accounts.SignIn({CredentialKind::Platform, platform.GetSignInToken()});
//     if (result.outcome == AccountOutcome::Succeeded) // from here on the store works for result.userId
#pragma once

#include "engine/async/Task.h"
#include "engine/documents/Credential.h"
#include "engine/documents/DocumentStore.h"

#include <filesystem>
#include <functional>
#include <string>

namespace lantern {

enum class AccountOutcome
{
    Succeeded,
    Cancelled,
    Failed,
    BelongsToAnother // linking only: the credential opens another account already
};

struct AccountResult
{
    AccountOutcome outcome = AccountOutcome::Failed;
    std::string userId;
    std::string error = {}; // for a log
};

// Errors of the store, such as an outage, are thrown.
class Accounts
{
public:
    Accounts(DocumentStore& store, std::filesystem::path profileFolder);

    // Resumes the session of the last run. Failed when there is none.
    Task<AccountResult> Resume();

    // The same account each time until sign-out. After that it is lost, unless it was linked before.
    Task<AccountResult> SignInAsGuest();
    Task<AccountResult> SignIn(Credential credential);
    // Adds a credential to the current account. The user id stays.
    Task<AccountResult> Link(Credential credential);

    void SignOut();

private:
    struct Answer
    {
        AccountResult result;
        std::string session; // the token of a session that begins here
    };
    // Runs `work` on the store's thread. AccessDenied becomes a result; other errors are thrown.
    Task<AccountResult> Run(std::function<Answer(AccountRegister&)> work);
    Task<AccountResult> SignInWith(std::function<Credential()> getCredential);
    void ForgetSession();

    DocumentStore& m_store;
    const std::filesystem::path m_guestFile;   // the guest account's secret
    const std::filesystem::path m_sessionFile; // the token of the open session
    std::string m_session;
};

} // namespace lantern
