#include "ui/SignIn.h"

#include "cloud/CloudStoreService.h"
#include "core/TextId.h"
#include "engine/device/Crypto.h"
#include "engine/device/Paths.h"
#include "engine/device/Preferences.h"
#include "engine/documents/WorldAddress.h"
#include "engine/services/GamesPlatform.h"
#include "player/PlayerData.h"
#include "ui/GameManager.h"
#include "ui/messages/UIPopupConfirm.h"
#include "ui/UIManager.h"

#include <initializer_list>
#include <ranges>
#include <utility>

namespace lantern {

namespace {

constexpr const char* LoginTypeKey = "SaveLoginType";
constexpr const char* ServerKey = "SaveServerType";
constexpr const char* LastServerKey = "LastServerType"; // in any world
constexpr int NonceLength = 32;

// Each world has its own accounts and servers.
std::string GetKeyOfWorld(const std::string& name)
{
    const std::string& address = Paths::Get().worldAddress;
    return address.empty() ? name : name + ParseWorldAddress(address).GetIdentity();
}

// The first of these settings that is saved, else 0.
int ReadFirst(std::initializer_list<std::string> names)
{
    int value = 0;
    for (const std::string& name : std::views::reverse(names))
        value = Preferences::Get().Read(name, value);
    return value;
}

// If the store doesn't answer, the player gets a message, and the saved sign-in method is kept.
template <class T>
Task<T> RunRequest(Task<T> request)
{
    return Cloud().Requests().Run(NetworkOpKind::Login, std::move(request));
}

} // namespace

SignIn& SignIn::Instance()
{
    static SignIn signIn;
    return signIn;
}

// --- settings on the device ---

LoginType SignIn::GetSavedLoginType() const
{
    // In a new world, the sign-in is that of the world on this device.
    return static_cast<LoginType>(ReadFirst({GetKeyOfWorld(LoginTypeKey), LoginTypeKey}));
}

void SignIn::SaveLoginType(LoginType type)
{
    Preferences::Get().Write(GetKeyOfWorld(LoginTypeKey), ToInt(type));
}

void SignIn::ForgetLoginType(LoginType current)
{
    if (current != LoginType::GUEST)
        SaveLoginType(LoginType::NONE);
}

ServerType SignIn::GetSavedServer() const
{
    // A new world may be a known one at a new address, with the player's progress on the last server.
    return static_cast<ServerType>(ReadFirst({GetKeyOfWorld(ServerKey), LastServerKey, ServerKey}));
}

void SignIn::SaveServer(ServerType server)
{
    Preferences::Get().Write(GetKeyOfWorld(ServerKey), ToInt(server));
    Preferences::Get().Write(LastServerKey, ToInt(server));
}

// --- signing in ---

Task<std::string> SignIn::SignInAsync(LoginType type)
{
    const NetworkWait wait(NetworkOpKind::Login);
    NetworkErrorKind error = NetworkErrorKind::AuthLoginFail;
    AccountResult account;
    if (type == LoginType::GUEST) {
        error = NetworkErrorKind::GuestLoginFail;
        account = co_await RunRequest(Cloud().Accounts().SignInAsGuest());
    } else if (type == LoginType::SIMPLE_APPLE) {
        account = co_await SignInByWeb(error);
    } else if (const auto credential = co_await SignInToPlatform()) {
        account = co_await RunRequest(Cloud().Accounts().SignIn(*credential));
    } else {
        UIManager::Instance().OpenScreen(PopupId::UIPopupGooglePlayServices);
        throw TaskCancelled{};
    }
    if (account.outcome == AccountOutcome::Succeeded) {
        SaveLoginType(type);
        co_return account.userId;
    }
    ForgetLoginType(type);
    if (type != LoginType::GUEST)
        SaveServer(ServerType::NONE);
    GameManager::Instance().RestartWithMessage(error);
    throw TaskCancelled{};
}

Task<std::optional<Credential>> SignIn::SignInToPlatform()
{
    GamesPlatform platform(Cloud().Store(), Paths::Get().profile);
    if (!co_await RunRequest(platform.Authenticate()))
        co_return std::nullopt;
    while (platform.GetSignInToken().empty())
        co_await NextFrame();
    co_return Credential{CredentialKind::Platform, platform.GetSignInToken()};
}

// --- in the browser ---

Task<bool> SignIn::InitSimpleApple()
{
    m_web = std::make_unique<WebSignIn>(Cloud().Store(), Paths::Get().profile);
    const LoginType known = GetSavedLoginType();
    if (known == LoginType::GUEST || known == LoginType::GOOGLE) // the title shows no buttons
        co_return false;
    co_return co_await m_web->IsOffered();
}

std::string SignIn::GenerateNonce(int length)
{
    constexpr std::string_view Alphabet = "0123456789ABCDEFGHIJKLMNOPQRSTUVXYZabcdefghijklmnopqrstuvwxyz-._";
    std::string nonce;
    while (nonce.size() < static_cast<size_t>(length))
        for (const unsigned char byte : RandomBytes(16))
            if (byte < Alphabet.size() && nonce.size() < static_cast<size_t>(length))
                nonce += Alphabet[byte];
    return nonce;
}

// Opens the browser only for the first sign-in. Afterwards the saved session is resumed.
Task<AccountResult> SignIn::SignInByWeb(NetworkErrorKind& error)
{
    if (GetSavedLoginType() == LoginType::SIMPLE_APPLE) {
        error = NetworkErrorKind::SimpleAppleLoginFail;
        co_return co_await RunRequest(Cloud().Accounts().Resume());
    }
    const std::string nonce = GenerateNonce(NonceLength);
    UIManager::Instance().ShowPopupCancel(GetText(TextId::ConfirmInBrowser), [this] { m_web->Cancel(); });
    const auto credential = co_await m_web->Authorize(nonce, {"Lanternroad", GetText(TextId::BackToGame)});
    if (auto* message = Opened<UIPopupConfirm>())
        message->Close();
    if (!credential) {
        error = NetworkErrorKind::SignInWithAppleFail;
        co_return AccountResult{AccountOutcome::Cancelled};
    }
    co_return co_await RunRequest(Cloud().Accounts().SignIn(*credential));
}

// --- signing out ---

void SignIn::SignOut()
{
    Cloud().Reset();     // its last save needs the account
    Player().ResetAll(); // the title would copy the player's id for the next one
    SaveLoginType(LoginType::NONE);
    if (m_web)
        m_web->RevokeConsent().Forget();
    Cloud().Accounts().SignOut();
}

// --- linking a guest account ---

Task<> SignIn::ChangeGuestToGoogle()
{
    AccountResult account;
    {
        const NetworkWait wait(NetworkOpKind::ChangeGuestToGoogle);
        if (const auto credential = co_await SignInToPlatform())
            account = co_await RunRequest(Cloud().Accounts().Link(*credential));
    }
    const auto restart = [] { GameManager::Instance().ReStart(); };
    if (account.outcome == AccountOutcome::Succeeded) {
        SaveLoginType(LoginType::GOOGLE);
        UIManager::Instance().ShowPopupOK(GetText(TextId::AccountLinked), restart);
    } else if (account.outcome == AccountOutcome::BelongsToAnother) {
        UIManager::Instance().ShowPopupYesNo(GetText(TextId::AccountLinkFailed), [this, restart] {
            SaveLoginType(LoginType::GOOGLE); // the next sign-in finds the other account
            restart();
        });
    } else { // keep the guest signed in: the account couldn't be recovered
        GameManager::Instance().RestartWithMessage(NetworkErrorKind::ChangeGuestToGoogle);
    }
}

} // namespace lantern
