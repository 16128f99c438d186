#include "cloud/CloudRequests.h"

#include "cloud/CloudStoreService.h"
#include "core/GameDate.h"
#include "core/TextId.h"
#include "engine/device/Clock.h"
#include "engine/device/Log.h"
#include "tables/GameText.h"

namespace lantern {

namespace {

constexpr double ErrorMessageInterval = 300; // seconds, for failed saves in the background
constexpr std::int64_t RepeatInterval = 60;  // seconds, for reads

// The message for a failed operation.
NetworkErrorKind GetErrorKind(NetworkOpKind operation)
{
    switch (operation) {
    case NetworkOpKind::Login:
        return NetworkErrorKind::AuthLoginFail;
    case NetworkOpKind::CheckVersion:
        return NetworkErrorKind::DBCheckVersion;
    case NetworkOpKind::SetDeviceID:
        return NetworkErrorKind::DBSetDeviceID;
    case NetworkOpKind::GetUserShapshot:
        return NetworkErrorKind::DBUserShapshot;
    case NetworkOpKind::SetUser:
        return NetworkErrorKind::DBSetUser;
    case NetworkOpKind::SetReceipt:
        return NetworkErrorKind::DBSetReceipt;
    case NetworkOpKind::SetNickName:
        return NetworkErrorKind::DBSetNickName;
    case NetworkOpKind::SaveArenaDB:
    case NetworkOpKind::GetArenaUserInfo:
        return NetworkErrorKind::DBSetArenaDBData;
    case NetworkOpKind::GetRanking:
        return NetworkErrorKind::DBRanking;
    case NetworkOpKind::SendChat:
        return NetworkErrorKind::DBSendChat;
    case NetworkOpKind::GetUserChatInfo:
        return NetworkErrorKind::DBUserChatInfo;
    case NetworkOpKind::SetGuildCreate:
        return NetworkErrorKind::DBSetGuildCreate;
    case NetworkOpKind::GetGuildShapshot:
        return NetworkErrorKind::DBGuildShapshot;
    case NetworkOpKind::SetGuildData:
    case NetworkOpKind::SetGuildMemberInfo:
    case NetworkOpKind::GetGuildJoinList:
    case NetworkOpKind::SetGuildWarInfo:
        return NetworkErrorKind::DBSetGuildData;
    case NetworkOpKind::SetGuildMemberQuit:
        return NetworkErrorKind::DBSetGuildMemberQuit;
    case NetworkOpKind::SetGuildMemberApproval:
        return NetworkErrorKind::DBSetGuildMemberApproval;
    case NetworkOpKind::GetGuildSearch:
        return NetworkErrorKind::DBGetGuildSearch;
    case NetworkOpKind::GetGuildWarDBData:
        return NetworkErrorKind::DBGetGuildWarDBData;
    case NetworkOpKind::SetUserDelete:
        return NetworkErrorKind::DBUserDelete;
    default:
        return NetworkErrorKind::NONE;
    }
}

} // namespace

CloudRequests::Overlay::Overlay(CloudHost& host, NetworkOpKind kind) : m_host(host), m_eKind(kind)
{
    host.ShowBlockNetwork(true, kind);
}

CloudRequests::Overlay::~Overlay()
{
    m_host.ShowBlockNetwork(false, m_eKind);
}

CloudHost& CloudRequests::Host() const
{
    return m_cloud.Host();
}

bool CloudRequests::IsStalled() const
{
    return m_saves.IsStalled();
}

bool CloudRequests::HasSessionEnded(const TaskScope& session) const
{
    return session.IsCancelled() || !m_cloud.Player().IsLoaded();
}

const TaskScope& CloudRequests::GetTimeoutScope()
{
    if (!m_timeoutScope || m_timeoutScope.IsCancelled())
        m_timeoutScope = TaskScope::CreateWithin(Scheduler::Get().Session());
    return m_timeoutScope;
}

void CloudRequests::CancelTimeoutScope()
{
    Scheduler::Get().Cancel(std::exchange(m_timeoutScope, {}));
}

void CloudRequests::HandleTimeout()
{
    ShowOutageMessage(); // first, so that flows which continue now don't wait again
    CancelTimeoutScope();
}

void CloudRequests::ShowOutageMessage()
{
    m_saves.MarkStalled();
    const double now = Clock::Get().GetRealTime();
    if (!IsOutageShown()) {
        Host().ShowPopupOK(GetText(TextId::NoAnswer));
        m_outageShownAt = now;
        m_recovery = AwaitRecoveryAsync();
    } else if (now > m_outageShownAt) {
        Host().ShowMessageSystem(GetText(TextId::Connecting));
    }
}

bool CloudRequests::MayRequestAgain(std::int64_t requestedAt) const
{
    return !IsOutageShown() && GameUtil::GetServerTimeSeconds() - requestedAt > RepeatInterval;
}

Task<> CloudRequests::AwaitRecoveryAsync()
{
    constexpr double ReadingSeconds = 5;
    constexpr double Pause = 1; // for a store that fails at once
    const double readUntil = Clock::Get().GetRealTime() + ReadingSeconds;
    do {
        co_await DelayReal(Pause);
        co_await m_cloud.SaveAsync(false);
        co_await DelayReal(readUntil - Clock::Get().GetRealTime());
    } while (IsStalled()); // it has stopped answering again
    Host().ClosePopupOK(GetText(TextId::NoAnswer));
}

Task<> CloudRequests::ShowOverlayAsync(NetworkOpKind kind, std::shared_ptr<Pending<bool>> end)
{
    const Overlay overlay(Host(), kind);
    co_await *end;
}

void CloudRequests::HandleFailure(NetworkOpKind kind, std::exception_ptr error, bool bBlock)
{
    try {
        std::rethrow_exception(error);
    } catch (const std::exception& reason) {
        LogProblem(fmt::format("{}: {}", EnumName(kind), reason.what()));
        const bool bSessionOver =
            !m_cloud.Player().IsLoaded() || // failed before the lobby
            dynamic_cast<const AccessDenied*>(&reason) || dynamic_cast<const OtherVersion*>(&reason) ||
            dynamic_cast<const WorldRolledBack*>(&reason) || dynamic_cast<const WorldUnreadable*>(&reason);
        const double now = Clock::Get().GetRealTime();
        if (bSessionOver)
            return m_cloud.EndSessionWithError(
                dynamic_cast<const SessionOver*>(&reason) ? NetworkErrorKind::SessionExpires : GetErrorKind(kind),
                reason);
        if ((bBlock || now >= m_nextErrorMessage) && Host().ShowFixableError(reason, true))
            m_nextErrorMessage = now + ErrorMessageInterval;
        else if (bBlock)
            ShowOutageMessage();
        if (bBlock)
            CancelTimeoutScope();
    }
}

} // namespace lantern
