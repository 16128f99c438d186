// Signing in: who the player is, for the documents and for everybody else. An account is opened by a secret that lies
// in the profile's folder, readable by its owner only.
//
//     SignInResult result = co_await accounts.SignIn(Credential{CredentialKind::Platform, platform.GetIdToken()});
//     if (result.outcome == SignInOutcome::Succeeded) ... // result.userId; the store now works for this user
#pragma once

#include "engine/async/Task.h"
#include "engine/documents/AccountRegister.h"
#include "engine/documents/DocumentStore.h"

#include <filesystem>
#include <string>

namespace lantern {

enum class SignInOutcome
{
    Succeeded,
    Cancelled,
    Failed,
    BelongsToAnother // linking only: this platform account already opens another account
};

struct SignInResult
{
    SignInOutcome outcome = SignInOutcome::Failed;
    std::string userId;
    std::string error; // for a log
};

class Accounts
{
public:
    Accounts(DocumentStore& store, std::filesystem::path profileFolder);

    // The user who was signed in when the game last ran or the title was left; empty when there is none.
    Task<std::string> ResumeSession();

    // The same account each time, until it is signed out. Then it is lost, unless it was linked before.
    Task<SignInResult> SignInAsGuest();
    Task<SignInResult> SignIn(Credential credential);
    // Opens the current account to a further credential; the user id stays.
    Task<SignInResult> Link(Credential credential);

    void SignOut();
    Task<SignInResult> DeleteAccount();

private:
    DocumentStore& m_store;
    std::filesystem::path m_folder;
};

} // namespace lantern
