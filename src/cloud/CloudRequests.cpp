#include "cloud/CloudRequests.h"

#include "cloud/CloudStoreService.h"
#include "core/TextId.h"
#include "engine/device/Clock.h"
#include "engine/device/Log.h"
#include "tables/TableManager.h"

namespace lantern {

namespace {

constexpr double SecondsBetweenExplanations = 300; // of what keeps saves in the background from working

// What the box says when an operation fails.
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

bool CloudRequests::IsOver(const TaskScope& session) const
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
    ShowOutageMessage(); // first: flows that go on without an answer begin no other wait
    CancelTimeoutScope();
    RefreshScreens();
}

void CloudRequests::ShowOutageMessage()
{
    m_saves.MarkStalled();
    const double now = Clock::Get().GetRealTime();
    if (!IsOutageShown()) {
        Host().ShowPopupOK(GetText(TextId::NoAnswer));
        m_explainedAt = now;
        m_answer = AwaitAnswerAsync();
    } else if (now > m_explainedAt) {
        Host().ShowMessageSystem(GetText(TextId::Connecting));
    }
}

Task<> CloudRequests::AwaitAnswerAsync()
{
    constexpr double SecondsToRead = 5;
    constexpr double Pause = 1; // for a store that answers with a fault at once
    const double read = Clock::Get().GetRealTime() + SecondsToRead;
    do {
        co_await DelayReal(Pause);
        co_await m_cloud.SaveAsync({}, false);
        co_await DelayReal(read - Clock::Get().GetRealTime());
    } while (IsStalled()); // it has stopped answering again
    Host().ClosePopupOK(GetText(TextId::NoAnswer));
}

Task<> CloudRequests::CoverAsync(TaskScope /*patience*/, NetworkOpKind kind, std::shared_ptr<Pending<bool>> end)
{
    const Overlay overlay(Host(), kind);
    co_await *end;
}

void CloudRequests::RefreshScreens()
{
    for (const PopupId screen : EnumMembers<PopupId>()) // the flow that would have done it has ended
        Host().RefreshScreen(screen);
}

void CloudRequests::HandleFailure(NetworkOpKind kind, std::exception_ptr error, bool bBlock)
{
    try {
        std::rethrow_exception(error);
    } catch (const std::exception& reason) {
        LogProblem(fmt::format("{}: {}", EnumName(kind), reason.what()));
        const bool bOver = !m_cloud.Player().IsLoaded() || // on the way into the game there is nothing to go on with
                           dynamic_cast<const AccessDenied*>(&reason) || dynamic_cast<const OtherVersion*>(&reason) ||
                           dynamic_cast<const WorldRolledBack*>(&reason) ||
                           dynamic_cast<const WorldUnreadable*>(&reason);
        const double now = Clock::Get().GetRealTime();
        if (bOver)
            return m_cloud.Fail(dynamic_cast<const SessionOver*>(&reason) ? NetworkErrorKind::SessionExpires
                                                                          : GetErrorKind(kind),
                                reason);
        if ((bBlock || now >= m_nextExplanation) && Host().ShowFixableError(reason, true))
            m_nextExplanation = now + SecondsBetweenExplanations;
        else if (bBlock)
            ShowOutageMessage();
        if (bBlock) {
            CancelTimeoutScope();
            RefreshScreens();
        }
    }
}

} // namespace lantern
