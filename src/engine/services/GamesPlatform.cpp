/*
 * Trades a secret from the profile folder for a sign-in token of the desktop's platform account.
 * Authenticate clears the old token before it asks, so a refusal leaves none. SignOut forgets the
 * token but keeps the secret file, which the next Authenticate uses again.
 */
#include "engine/services/GamesPlatform.h"

#include "engine/documents/AccountRegister.h"
#include "engine/services/SecretFile.h"

namespace lantern {

GamesPlatform::GamesPlatform(DocumentStore& store, std::filesystem::path profileFolder)
    : m_store(store),
      m_secretFile(profileFolder / "platform.key")
{
}

Task<bool> GamesPlatform::Authenticate()
{
    const auto token = std::make_shared<std::string>();
    m_signInToken.clear();
    try {
        co_await m_store.UseAccounts([=, file = m_secretFile](AccountRegister& accounts) {
            *token = accounts.IssueSignInToken(LoadOrCreateSecret(file));
        });
    } catch (const AccessDenied&) {
        co_return false;
    }
    m_signInToken = *token;
    m_authenticated = true;
    co_return true;
}

void GamesPlatform::SignOut()
{
    m_signInToken.clear();
    m_authenticated = false;
}

} // namespace lantern
