/*
 * Shows one chat channel at a time and sends what the player writes. A tab leads to ShowTab, which
 * stores the channel in ChatData, subscribes to it and fills the list; Refresh later redraws the
 * list when messages arrive. The list joins the posted messages from ChatData with those still
 * waiting in the cloud service. Text that could not be sent comes back into the input field. The
 * selected tab and the channel in ChatData can drift apart when the player loses the guild, and
 * Reset brings them together again.
 */
#include "features/social/screens/UIPopupChat.h"

#include "cloud/CloudStoreService.h"
#include "core/constants/Events.h"
#include "core/GameDate.h"
#include "core/GameNumber.h"
#include "core/GameOptions.h"
#include "core/TextId.h"
#include "engine/ui/InputField.h"
#include "features/events/GuideProgress.h"
#include "features/guild/GuildMembership.h"
#include "features/social/ChatData.h"
#include "features/social/screens/UIPopupChatBlockList.h"
#include "player/PlayerData.h"
#include "player/PlayerHost.h"
#include "ui/ScreenClasses.h"
#include "ui/UIManager.h"

#include <algorithm>
#include <iterator>
#include <ranges>

namespace lantern {

LANTERN_SCREEN(UIPopupChat);

namespace {

constexpr double ConnectingSeconds = 0.5; // for which a line says that the chat is connecting
constexpr float MessageGap = 6;

// In the order of ChatCountry, whose values index this array.
constexpr EnumArray<ChatCountry, TextId> CountryNames{
    {TextId::ChatEnglish, TextId::ChatJapanese, TextId::ChatKorean, TextId::ChatChinese}};

} // namespace

void UIPopupChat::OnCreate()
{
    m_tabs.Create(*this, ToInt(ChatChannelType::MAX), {.button = "Tab/Tab{}"},
                  [this](int tab) { ShowTab(static_cast<ChatChannelType>(tab)); });
    // Without a guild the tab stays closed for now. EnterGuildAsync asks the server and selects
    // the tab itself if the player turns out to be a member.
    m_tabs.SetSelectCondition([this](int tab) {
        const bool bOpen = static_cast<ChatChannelType>(tab) != ChatChannelType::GUILD || Player().Guild().IsInGuild();
        if (!bOpen)
            EnterGuildAsync().Forget();
        return bOpen;
    });
    m_messages.Create(*this, "Scroll View/Viewport/Content/UIPopupChatItem",
                      {.pitch = 0, .gap = MessageGap, .margin = 10, .minLength = 800});

    m_input = &Find<InputField>("InputField");
    m_input->SetOnEnter([this] { SendAsync().Forget(); });
    Bind("InputField/BtnOK", &UIPopupChat::SendAsync);
    Bind("InputField/BtnBlock", &UIPopupChat::OnClickBlockList);

    Bind("Country/Slot", &UIPopupChat::ShowChatCountryMenu, true);
    Bind("Country/CountryOn/Bg", &UIPopupChat::ShowChatCountryMenu, false);
    // The objects are numbered from 1: the country with the value 0 belongs to "Slot (1)".
    for (const ChatCountry country : EnumMembers<ChatCountry>())
        Bind(fmt::format("Country/CountryOn/GridSlot/Slot ({})", ToInt(country) + 1), &UIPopupChat::ChooseCountry,
             country);
}

void UIPopupChat::Reset()
{
    ShowChatCountryMenu(false);
    const int channel = ToInt(Player().Chat().GetShownChannel());
    if (m_tabs.GetSelected() != channel) // the guild is gone
        m_input->SetText("");            // which would be sent to the world
    m_tabs.Select(channel);
}

void UIPopupChat::Refresh()
{
    // GetShownChannel stops returning GUILD once the player has no guild, while the tab is still
    // selected.
    if (m_tabs.GetSelected() != ToInt(Player().Chat().GetShownChannel()))
        return Reset();
    const auto& list = Find<ScrollView>("Scroll View");
    // Less than one unit from the end counts as the end. Only then does the list follow new
    // messages; a player who has scrolled away keeps the place.
    const bool bAtEnd = list.GetScroll() > list.GetMaxScroll() - 1;
    ShowMessages(bAtEnd ? ListScroll::ToEnd : ListScroll::Keep);
}

void UIPopupChat::ShowTab(ChatChannelType channel)
{
    ChatData& chat = Player().Chat();
    // Has to come first, because ShowMessages and ReturnUnsentText read the channel from here.
    chat.SetShownChannel(channel);
    SetShown("Country", channel == ChatChannelType::WORLD);
    SetShown("InputField", channel != ChatChannelType::SYSTEM); // which players can't write to
    SetText("Country/Slot/Text", GetText(CountryNames[GameOptions::Instance().GetChatCountry()]));
    if (!Cloud().Chat().IsSubscribed(channel))
        Cloud().Chat().Subscribe(channel);

    // Appears only until a first channel has been loaded, and for no longer than
    // ConnectingSeconds. The timer of an earlier tab is stopped, as it would hide the line too
    // soon.
    SetShown("TextServer", !chat.IsUpdated());
    m_connecting.Stop();
    m_connecting = StartRoutine(GetTaskScope(), [this]() -> Task<> {
        co_await Delay(ConnectingSeconds);
        SetShown("TextServer", false);
    });
    ShowMessages(ListScroll::ToEnd);
    ReturnUnsentText();
    Player().Host().RefreshLobby(LobbyPart::CHAT);
}

// A request to join may have been accepted meanwhile.
Task<> UIPopupChat::EnterGuildAsync()
{
    if (co_await Cloud().Guild().LoadAsync())
        m_tabs.Select(ToInt(ChatChannelType::GUILD));
    else
        ShowMessage(TextId::GuildChatNeedsGuild);
}

void UIPopupChat::ShowMessages(ListScroll scroll)
{
    const ChatChannelType channel = Player().Chat().GetShownChannel();
    std::vector<ChatEntry> messages;
    // Unused slots of the channel have no text and are left out. The rest is oldest first, and the
    // waiting messages follow as the newest.
    std::ranges::copy_if(Player().Chat().GetChannel(channel), std::back_inserter(messages),
                         [](const ChatEntry& entry) { return !entry.text.empty(); });
    std::ranges::move(Cloud().Chat().GetWaitingMessages(channel), std::back_inserter(messages));
    // Measured before Fill, while the rows still hold the previous messages.
    const float dropped = scroll == ListScroll::Keep && !messages.empty() ? GetLengthBefore(messages.front()) : 0;
    // Reversed, so that row 0 is the newest message.
    m_messages.Fill(
        messages | std::views::reverse, [](UIPopupChatItem& row, const ChatEntry& entry) { row.Reset(entry); }, scroll);
    if (dropped <= 0)
        return;
    auto& list = Find<ScrollView>("Scroll View"); // the player reads on at the same message
    // Limited to the current scroll position: with 120 dropped, a scroll of 300 is corrected by
    // 120, but a scroll of 50 only by 50.
    list.FollowContent(-std::min(dropped, list.GetScroll()));
}

// The channel keeps a limited number of messages. Returns the length of the shown ones that are older than this one.
float UIPopupChat::GetLengthBefore(const ChatEntry& oldest) const
{
    float length = 0;
    // The oldest message is in the last row, so the walk starts there and stops at the message
    // that is now the oldest. Two rows of 100 before it give 2 * (100 + 6) = 212. If no row
    // matches, the length of all rows is returned.
    for (size_t row = m_messages.GetCount(); row-- > 0;) {
        const ChatEntry& shown = m_messages.GetRow(row).GetEntry();
        if (shown.time == oldest.time && shown.userId == oldest.userId)
            break;
        length += m_messages.GetRow(row).GetObject().GetSize().y + MessageGap;
    }
    return length;
}

void UIPopupChat::OnClickBlockList()
{
    Open<UIPopupChatBlockList>();
}

// --- the language of the world channel ---

void UIPopupChat::ShowChatCountryMenu(bool bShown)
{
    SetShown("Country/CountryOn", bShown);
}

void UIPopupChat::ChooseCountry(ChatCountry country)
{
    ShowChatCountryMenu(false);
    if (country == GameOptions::Instance().GetChatCountry())
        return;
    GameOptions::Instance().SetChatCountry(country);
    // Subscribes even when the world channel already has a subscription, since that one is for the
    // previous language. The option is set before this, and ShowTab reads it for the label.
    Cloud().Chat().Subscribe(ChatChannelType::WORLD);
    m_tabs.Select(ToInt(ChatChannelType::WORLD));
}

// --- sending ---

Task<> UIPopupChat::SendAsync()
{
    const auto channel = static_cast<ChatChannelType>(m_tabs.GetSelected()); // though the guild may be gone
    const std::string text = m_input->GetText();
    if (channel == ChatChannelType::SYSTEM || text.empty())
        co_return;
    // Returns before the field is cleared, so the player keeps the text.
    if (Player().Guide().GetCurrent().GetId() < GameConstants::GuideEndId)
        co_return ShowMessage(TextId::FinishGuideFirst, 2);
    m_input->SetText(""); // a second tap finds nothing to send
    Task<bool> sending = Cloud().Chat().SendAsync(channel, text);
    ShowMessages(ListScroll::ToEnd); // with this one, which may have to wait
    // Awaited only after the list has been drawn, so that the display doesn't wait for the result.
    co_await sending;
    // Checked after the wait, during which the membership can end. Refresh then finds that tab and
    // channel differ, and moves to the channel that is still open.
    if (channel == ChatChannelType::GUILD && !Player().Guild().IsInGuild()) { // the player is no longer a member
        ShowMessage(TextId::GuildChatNeedsGuild);
        Refresh();
    }
    ReturnUnsentText();
}

// For the player to change, or to send again.
void UIPopupChat::ReturnUnsentText()
{
    // What the player has typed in the meantime is not overwritten. The unsent text is not taken
    // in that case.
    if (!m_input->GetText().empty())
        return;
    if (std::string text = Cloud().Chat().TakeUnsentText(Player().Chat().GetShownChannel()); !text.empty())
        m_input->SetText(std::move(text));
}

} // namespace lantern
