#include "cloud/CloudStoreService.h"

#include "cloud/Collections.h"
#include "cloud/LoginDocument.h"
#include "cloud/PlayerLoader.h"
#include "core/LogUtil.h"
#include "engine/device/Clock.h"
#include "engine/device/Crypto.h"
#include "engine/device/Device.h"
#include "engine/device/Paths.h"
#include "player/PlayerProfile.h"
#include "player/RewardGrant.h"
#include "player/ServerConfig.h"
#include "player/shared/DocumentFields.h"
#include "tables/TableManager.h"

#include <utility>

namespace lantern {

namespace {

// What the box says when an operation fails.
NetworkErrorKind GetErrorKind(NetworkOpKind operation)
{
    switch (operation) {
    case NetworkOpKind::CheckVersion:
        return NetworkErrorKind::DBCheckVersion;
    case NetworkOpKind::SetDeviceID:
        return NetworkErrorKind::DBSetDeviceID;
    case NetworkOpKind::GetUserShapshot:
        return NetworkErrorKind::DBUserShapshot;
    case NetworkOpKind::SetUser:
        return NetworkErrorKind::DBSetUser;
    default:
        return NetworkErrorKind::NONE;
    }
}

// Whether this version of the game may be played.
Task<bool> ReadLogin(DocumentStore& store, ServerConfig& config)
{
    const DocumentSnapshot login = co_await store.Get({std::string(Collections::Login), "Data"});
    if (!login.exists)
        throw StoreError("there is no login document");
    co_return ReadLoginDocument(login.data, config);
}

} // namespace

CloudStoreService& CloudStoreService::Instance()
{
    static CloudStoreService cloud(PlayerData::Instance());
    return cloud;
}

void CloudStoreService::Init(CloudHost& host, DocumentWorld world)
{
    m_host = &host;
    m_player.SetHost(&host);
    m_store = std::make_unique<DocumentStore>(GetWorldFile(), std::move(world));
    m_accounts = std::make_unique<lantern::Accounts>(*m_store, Paths::Get().profile);
    m_delayedSaves.Reset();
}

// --- operations ---

void CloudStoreService::Fail(NetworkOpKind kind, const std::string& reason)
{
    LogUtil::Log("{}: {}", EnumName(kind), reason);
    Reset();
    m_host->RestartWithMessage(GetErrorKind(kind));
}

void CloudStoreService::Reset()
{
    m_deviceListener.Stop();
    m_delayedSaves.Reset();
    m_player.Clear();
    Scheduler::Get().EndSession();
}

ServerType CloudStoreService::GetServer() const
{
    if (m_player.GetServerType() == ServerType::NONE)
        throw TaskCancelled{};
    return m_player.GetServerType();
}

DocumentReference CloudStoreService::GetUserDocument(std::string_view part) const
{
    return {OfServer(Collections::User, GetServer()), m_player.Profile().GetUserId() + std::string(part)};
}

// --- from the title to the lobby ---

Task<> CloudStoreService::CheckVersionAsync()
{
    const bool bAccepted = co_await Run(NetworkOpKind::CheckVersion, ReadLogin(*m_store, m_player.ServerConfig()));
    const ServerConfig& config = m_player.ServerConfig();
    if (config.Has(ServerConfigKind::Game))
        m_host->CloseGame(GetText(TextId::GameMaintenance) + "\n" + config.GetText(ServerConfigKind::Game));
    else if (!bAccepted)
        m_host->ShowPopupVersionUpdate(GetText(TextId::UpdateRequired));
    else
        co_return;
    throw TaskCancelled{};
}

Task<> CloudStoreService::LoadPlayerAsync(std::string userId, LoginType loginType, ServerType server)
{
    m_player.ResetAll();
    m_player.SetLoginType(loginType);
    m_player.SetServerType(server);
    m_player.Profile().SetUserId(std::move(userId));
    m_delayedSaves.Reset();
    co_await WatchDeviceAsync();
    co_await EnterGame(*this);
}

// One game at a time plays for an account: whoever signs in puts his mark here, and the game before him sees it.
Task<> CloudStoreService::WatchDeviceAsync()
{
    const DocumentReference device = GetUserDocument("DeviceID");
    const std::string mark = ToHex(RandomBytes(16));
    co_await Run(NetworkOpKind::SetDeviceID,
                 m_store->Merge(device, {{"AAUID", m_player.Profile().GetUserId()}, {"DeviceID", mark}}));
    m_deviceListener = m_store->Listen(device, [this, mark](const DocumentSnapshot& document) {
        if (document.data.Get("DeviceID", mark) == mark)
            return;
        Reset();
        m_host->CloseGame(GetText(TextId::SignedInElsewhere));
    });
}

// --- the player ---

void CloudStoreService::Tick()
{
    if (!m_player.IsLoaded())
        return;
    const UserParts due = m_delayedSaves.Tick(Clock::Get().GetDelta());
    if (due != UserParts())
        SaveAsync(due, false).Forget();
}

Document CloudStoreService::BuildUserFields(UserParts parts)
{
    Document document;
    DocumentFields fields = DocumentFields::Writer(document);
    m_player.VisitFields(m_delayedSaves.TakeAlong(parts | UserPart::BASE), fields);
    if (PlayerProfile& profile = m_player.Profile(); !profile.IsDeviceInfoSent()) { // once after each sign-in
        profile.SetDeviceInfoSent(true);
        document.Map("AAUserData").Set("zzDevice", GetDeviceModel());
        document.Map("AAUserData").Set("zzLoginType", EnumName(m_player.GetLoginType()));
    }
    return document;
}

Task<> CloudStoreService::SaveAsync(UserParts parts, bool bBlock)
{
    if (!m_player.IsLoaded())
        throw TaskCancelled{};
    co_await Run(NetworkOpKind::SetUser, m_store->Merge(GetUserDocument(), BuildUserFields(parts)), bBlock);
}

Task<RewardList> CloudStoreService::ApplyRewardsAsync(RewardList rewards, RewardAddType source, bool bPopup)
{
    if (rewards.empty())
        co_return rewards;
    if (!m_player.IsLoaded())
        throw TaskCancelled{};
    RewardGrant grant = GrantRewards(m_player, std::move(rewards), source);
    co_await SaveAsync(grant.changed);
    if (bPopup)
        m_host->ShowPopupBuyComplete(grant.rewards);
    co_return std::move(grant.rewards);
}

} // namespace lantern
