#include "features/guild/screens/UIPopupGuildJoin.h"

#include "cloud/CloudStoreService.h"
#include "core/GameDate.h"
#include "core/GameNumber.h"
#include "core/TextId.h"
#include "engine/device/Clock.h"
#include "engine/ui/InputField.h"
#include "features/guild/GuildMembership.h"
#include "features/guild/screens/GuildDisplay.h"
#include "features/guild/screens/GuildName.h"
#include "features/guild/screens/UIPopupGuild.h"
#include "features/guild/screens/UIPopupGuildCreate.h"
#include "features/guild/screens/UIPopupGuildJoinInfo.h"
#include "ui/ScreenClasses.h"
#include "ui/shared/LitButton.h"
#include "ui/shared/TextPopup.h"
#include "ui/UIManager.h"

#include <cmath>

namespace lantern {

LANTERN_SCREEN(UIPopupGuildJoin);

namespace {

constexpr double RefreshCooldown = 30; // seconds

// A request to join may have been accepted since the list was loaded.
Task<> OpenInfoAsync(GuildInfo guild)
{
    if (guild.GetGuildName() == Player().Guild().GetGuildName() && co_await Cloud().Guild().LoadAsync())
        co_return co_await OpenGuildAsync();
    Open<UIPopupGuildJoinInfo>(guild, true);
}

void ShowGuild(const View& row, const GuildInfo& guild)
{
    const bool bRequested = guild.GetGuildName() == Player().Guild().GetGuildName();
    row.Find<Image>("GuildMark").SetSprite(GetGuildMark(guild.GetMarkIndex()));
    row.SetText("TextName", GetGuildTitle(guild));
    row.SetText("TextMember", FormatMemberCount(guild));
    row.SetText("TextJoinType", GetJoinTypeText(guild.GetJoinType()));
    row.SetText("btnInfo/Text", GetText(bRequested ? TextId::JoinRequests : TextId::GuildInfo));
    SetLit(row.Find("btnInfo"), !bRequested);
    row.SetShown("Own", bRequested);
    row.Find<Button>("btnInfo").SetOnClick([guild] { OpenInfoAsync(guild).Forget(); });
}

} // namespace

void UIPopupGuildJoin::OnCreate()
{
    m_name = &Find<InputField>("GuildSearch/InputField");
    m_name->SetLimit(GuildInfo::NameLimit);
    m_rows.Create(*this, "Scroll View/Viewport/Content/Item", {.pitch = 175, .margin = 10});
    Bind("GuildSearch/btnSearch", &UIPopupGuildJoin::OnClickSearch);
    Bind("GuildSearch/btnRefresh", &UIPopupGuildJoin::OnClickRefresh);
    Find<Button>("btnDesc").SetOnClick([] { Open<UIPopupGuildDesc>(); });
    Find<Button>("btnCreate").SetOnClick([] { Open<UIPopupGuildCreate>(); });
}

void UIPopupGuildJoin::Reset()
{
    m_name->SetText("");
    m_guilds.clear();
    Show(ListScroll::ToStart);
    LoadAsync().Forget();
}

void UIPopupGuildJoin::Refresh()
{
    Show(ListScroll::Keep);
    if (m_guilds.empty() && Cloud().Requests().MayRequestAgain(m_requestedAt)) // the last request failed
        LoadAsync().Forget();
}

void UIPopupGuildJoin::Show(ListScroll scroll)
{
    if (scroll == ListScroll::ToStart) // another list
        m_nextRefresh = 0;
    m_rows.Fill(m_guilds, ShowGuild, scroll);
    Player().Host().RefreshDots();
}

Task<> UIPopupGuildJoin::LoadAsync()
{
    m_requestedAt = GameUtil::GetServerTimeSeconds();
    m_guilds = co_await Cloud().Guild().LoadJoinListAsync();
    Show(ListScroll::ToStart);
}

Task<> UIPopupGuildJoin::OnClickRefresh()
{
    const double seconds = m_nextRefresh - Clock::Get().GetRealTime();
    if (seconds > 0) {
        UIManager::Instance().ShowMessageSystem(GameUtil::Format(GetText(TextId::RefreshWait), std::ceil(seconds)));
        co_return;
    }
    if (co_await Cloud().Guild().LoadAsync()) // the request was granted
        co_return co_await OpenGuildAsync();
    co_await LoadAsync();
    m_nextRefresh = Clock::Get().GetRealTime() + RefreshCooldown;
}

Task<> UIPopupGuildJoin::OnClickSearch()
{
    if (const auto error = ValidateGuildName(m_name->GetText()))
        co_return UIManager::Instance().ShowPopupOK(GetText(*error));
    auto found = co_await Cloud().Guild().SearchByNameAsync(m_name->GetText());
    if (!found)
        co_return ShowMessage(TextId::GuildNotFound);
    m_guilds = std::move(*found);
    Show(ListScroll::ToStart);
}

} // namespace lantern
