#include "app/title/WorldChoice.h"

#include "cloud/CloudStoreService.h"
#include "cloud/LoginDocument.h"
#include "core/GameNumber.h"
#include "core/TextId.h"
#include "engine/device/Log.h"
#include "engine/device/Paths.h"
#include "engine/device/Preferences.h"
#include "engine/documents/WorldAddress.h"
#include "tables/GameText.h"
#include "ui/GameManager.h"

namespace lantern::WorldChoice {

namespace {

constexpr const char* SharedWorldKey = "SharedWorld";          // its address
constexpr const char* InSharedWorldKey = "PlaysInSharedWorld"; // false: in the world on this device

bool g_staysOnThisMachine = false;

std::string GetShared()
{
    const std::string text = Preferences::Get().Read(SharedWorldKey, "");
    try {
        const WorldAddress address = ParseWorldAddress(text);
        return g_staysOnThisMachine && !address.IsOnThisMachine() ? "" : address.GetText();
    } catch (const std::runtime_error&) {
        return "";
    }
}

std::string GetName(const std::string& address)
{
    return address.empty() ? GetText(TextId::OwnWorld) : ParseWorldAddress(address).host;
}

void SaveShared()
{
    Preferences::Get().Write(SharedWorldKey, Paths::Get().worldAddress);
    Preferences::Get().Write(InSharedWorldKey, true);
}

std::string GetOther()
{
    return Paths::Get().worldAddress.empty() ? GetShared() : "";
}

} // namespace

bool StayOnThisMachine()
{
    g_staysOnThisMachine = true;
    const std::string& address = Paths::Get().worldAddress;
    return address.empty() || ParseWorldAddress(address).IsOnThisMachine();
}

void RestoreLastWorld()
{
    if (Preferences::Get().Read(InSharedWorldKey, false))
        Paths::Get().worldAddress = GetShared();
}

bool HasShared()
{
    return !Paths::Get().worldAddress.empty() || !GetShared().empty();
}

std::string GetName()
{
    return GetName(Paths::Get().worldAddress);
}

std::string GetQuestion()
{
    return GameUtil::Format(GetText(TextId::AskChangeWorld), GetName(GetOther()));
}

void Switch()
{
    Paths::Get().worldAddress = GetOther();
    Preferences::Get().Write(InSharedWorldKey, !Paths::Get().worldAddress.empty());
    CloudHost& host = Cloud().Host();
    Cloud().Close();
    Cloud().Init(host);
    GameManager::Instance().ReStart();
}

Task<std::string> CheckWorldAvailable()
{
    if (Paths::Get().worldAddress.empty())
        co_return "";
    TextId text = TextId::WorldNotResponding;
    try {
        co_await Cloud().Store().Get(LoginDocument);
        SaveShared();
        co_return "";
    } catch (const CertificateExpired& error) {
        LogProblem(error.what());
        text = TextId::WorldCertificateInvalid;
    } catch (const UntrustedWorld& error) {
        LogProblem(error.what());
        text = TextId::WorldUntrusted;
    } catch (const OtherVersion& error) {
        LogProblem(error.what());
        text = TextId::WorldVersionMismatch;
    } catch (const std::exception& error) {
        LogProblem(error.what());
    }
    co_return GameUtil::Format(GetText(text), GetName());
}

} // namespace lantern::WorldChoice
