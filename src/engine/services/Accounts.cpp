/*
 * Opens, links and ends the player's session. Each operation hands a function for the
 * AccountRegister to the store; Run waits for it and takes over the session token, if the answer
 * has one, for itself and for the store. SignInWith writes the token to the session file, from
 * which Resume reads it in the next run.
 */
#include "engine/services/Accounts.h"

#include "engine/device/Paths.h"
#include "engine/documents/AccountRegister.h"
#include "engine/services/SecretFile.h"

namespace lantern {

Accounts::Accounts(DocumentStore& store, std::filesystem::path profileFolder)
    : m_store(store),
      m_guestFile(profileFolder / "guest.key"),
      m_sessionFile(profileFolder / "session.key")
{
}

Task<AccountResult> Accounts::Run(std::function<Answer(AccountRegister&)> work)
{
    // Shared, because the function holds its own copy of the pointer and fills in the answer that
    // this coroutine reads after the wait.
    const auto answer = std::make_shared<Answer>();
    try {
        co_await m_store.UseAccounts([=](AccountRegister& accounts) { *answer = work(accounts); });
    } catch (const AccessDenied& error) {
        co_return AccountResult{AccountOutcome::Failed, {}, error.what()};
    }
    // Link answers without a token, so the current session stays.
    if (!answer->session.empty()) {
        m_session = answer->session;
        m_store.SetSession(m_session);
    }
    co_return answer->result;
}

Task<AccountResult> Accounts::Resume()
{
    return Run([file = m_sessionFile](AccountRegister& accounts) {
        // A missing file counts as an empty token. The exception below reaches Run, which returns
        // it as Failed.
        const std::string token = ReadFile(file).value_or("");
        const std::string user = accounts.FindUser(token);
        if (user.empty())
            throw AccessDenied("not signed in");
        return Answer{{AccountOutcome::Succeeded, user}, token};
    });
}

Task<AccountResult> Accounts::SignInAsGuest()
{
    // The secret is loaded or created only when the function runs in the store, not in this call.
    return SignInWith([file = m_guestFile] { return Credential{CredentialKind::Guest, LoadOrCreateSecret(file)}; });
}

Task<AccountResult> Accounts::SignIn(Credential credential)
{
    return SignInWith([credential = std::move(credential)] { return credential; });
}

Task<AccountResult> Accounts::SignInWith(std::function<Credential()> getCredential)
{
    return Run([file = m_sessionFile, getCredential = std::move(getCredential)](AccountRegister& accounts) {
        const auto session = accounts.SignIn(getCredential());
        if (!session)
            throw AccessDenied("invalid credential");
        // The token is in the file before Run makes it the current session.
        ReplaceFile(file, session->token);
        return Answer{{AccountOutcome::Succeeded, session->userId}, session->token};
    });
}

Task<AccountResult> Accounts::Link(Credential credential)
{
    // The session is copied now, so a later change of m_session doesn't affect a request under
    // way.
    return Run([session = m_session, credential = std::move(credential)](AccountRegister& accounts) {
        switch (accounts.Link(session, credential)) {
        case AccountRegister::LinkResult::Linked:
            return Answer{{AccountOutcome::Succeeded, accounts.FindUser(session)}, {}};
        case AccountRegister::LinkResult::BelongsToAnother:
            return Answer{{AccountOutcome::BelongsToAnother, {}, "the credential belongs to another account"}, {}};
        case AccountRegister::LinkResult::Refused:
            break;
        }
        throw AccessDenied("not signed in, or invalid credential");
    });
}

void Accounts::SignOut()
{
    // The request has its own copy of the token, so the session can be forgotten at once, without
    // waiting for the store.
    m_store.UseAccounts([session = m_session](AccountRegister& accounts) { accounts.SignOut(session); }).Forget();
    ForgetSession();
}

void Accounts::ForgetSession()
{
    m_session.clear();
    m_store.SetSession({});
    // With an error code, remove doesn't throw. Removing the guest file as well makes the next
    // guest sign-in create a new secret, and so another account.
    std::error_code missing;
    std::filesystem::remove(m_sessionFile, missing);
    std::filesystem::remove(m_guestFile, missing);
}

} // namespace lantern
