/*
 * Keeps the recent messages of the chat channels, the player's block list and the chat ban, and
 * filters forbidden words. ApplyMessages reads incoming documents: the key gives time and name,
 * the fields give the rest, and Insert sorts each message into a channel of fixed length. System
 * messages are acted on at once instead of being stored. Both ways of adding messages end by
 * refreshing the chat popup and the lobby. VisitFields loads and saves the block list, but only
 * loads the ban.
 */
#include "features/social/ChatData.h"

#include "core/GameDate.h"
#include "core/GameNumber.h"
#include "core/LogUtil.h"
#include "core/TextId.h"
#include "features/guild/GuildMembership.h"
#include "features/social/ForbiddenWords.h"
#include "player/PlayerData.h"
#include "player/PlayerHost.h"
#include "player/PlayerProfile.h"
#include "tables/GameText.h"
#include "tables/TableManager.h"

#include <algorithm>
#include <charconv>
#include <optional>
#include <ranges>

namespace lantern {

namespace {

// Messages are stored under "time:name".
struct MessageKey
{
    std::int64_t time = 0;
    std::string_view nickName;
};

// Accepts digits, one colon and a name: "120:abc" gives time 120 and name "abc", while "12x:abc",
// ":abc" and "120:a:b" give nullopt. The name is a view into the text, so it must be copied before
// the text goes away.
std::optional<MessageKey> ReadKey(std::string_view text)
{
    const std::size_t colon = text.find(':');
    MessageKey key;
    const auto [end, error] = std::from_chars(text.data(), text.data() + std::min(colon, text.size()), key.time);
    // The missing colon is tested first, since the pointer comparison needs a valid position.
    if (colon == std::string_view::npos || error != std::errc() || end != text.data() + colon ||
        text.find(':', colon + 1) != std::string_view::npos)
        return std::nullopt;
    key.nickName = text.substr(colon + 1);
    return key;
}

// Inserts a message in the order of time, and drops the oldest one. Does nothing when the channel has the message
// already, or only newer ones.
void Insert(ChatData::Channel& channel, ChatEntry message)
{
    // Passes all messages that aren't newer, and finds a duplicate by time and user on the way.
    auto position = channel.begin();
    for (; position != channel.end() && position->time <= message.time; ++position)
        if (position->time == message.time && position->userId == message.userId)
            return;
    if (position == channel.begin())
        return;
    // Shifts the older messages one place to the front, over the oldest. With times 10, 20, 30, 40
    // and a new 25, position is at 30, 20 moves to the front, and the result is 20, 25, 30, 40.
    std::move(channel.begin() + 1, position, channel.begin());
    *std::prev(position) = std::move(message);
}

std::size_t CountLetters(std::string_view text)
{
    // In UTF-8 the bytes after the first of a letter have the form 10xxxxxx. Skipping them counts
    // a letter of three bytes once.
    return std::ranges::count_if(text, [](char byte) { return (byte & 0xC0) != 0x80; });
}

} // namespace

// Time and nickname aren't fields here, because they come from the key of the message.
void ChatEntry::VisitFields(DocumentFields& fields)
{
    fields.Required("P", profileId);
    fields.Optional("C", costumeId);
    fields.Required("L", level);
    fields.Optional("A", server);
    fields.Optional("T", type);
    fields.Optional("R", rank);
    fields.Optional("RA", rankingRank);
    fields.Optional("G", guildName);
    fields.Required("S", text);
    fields.Optional("U", userId);
}

void ChatData::Init()
{
    m_channels.fill({});
    m_eShownChannel = ChatChannelType::WORLD;
    m_blocked.clear();
    m_chatBanDate = 0;
    m_bUpdated = false;
    // The word list survives later calls of Init, so it is fetched only while empty.
    if (m_forbiddenWords.empty())
        m_forbiddenWords = GetForbiddenWords(Tables().GetLanguage());
}

// --- messages ---

ChatChannelType ChatData::GetShownChannel() const
{
    // Falls back to the world channel without changing the choice, so the guild channel returns
    // once the player is in a guild again.
    const bool bLost = m_eShownChannel == ChatChannelType::GUILD && !Player().Guild().IsInGuild();
    return bLost ? ChatChannelType::WORLD : m_eShownChannel;
}

bool ChatData::IsBlocked(const std::string& userId) const
{
    return std::ranges::find(m_blocked, userId, &ChatBlockEntry::userId) != m_blocked.end();
}

// A malformed message is logged and skipped by itself, so the others still get in. Messages of
// blocked users are dropped on arrival; stored ones aren't touched.
void ChatData::ApplyMessages(ChatChannelType channel, const Document& messages)
{
    m_bUpdated = true;
    for (const auto& [name, value] : messages) {
        const std::optional<MessageKey> key = ReadKey(name);
        const Document* stored = value.As<Document>();
        if (!key || !stored) {
            LogUtil::Log("채팅 키값이 시간:닉네임으로 안되어있음");
            continue;
        }
        if (channel == ChatChannelType::SYSTEM) {
            ApplySystemMessage(key->time, *stored);
            continue;
        }
        ChatEntry message;
        try {
            DocumentFields fields = DocumentFields::Loader(*stored);
            message.VisitFields(fields);
        } catch (const DocumentError& error) {
            LogUtil::Log("Skipped invalid chat message {}: {}", name, error.what());
            continue;
        }
        message.time = key->time;
        message.nickName = key->nickName;
        if (!IsBlocked(message.userId))
            Insert(m_channels[channel], std::move(message));
    }
    RefreshScreens();
}

// The caller must have set the time, as Insert sorts by it. The block list isn't consulted.
void ChatData::AddMessage(ChatChannelType channel, ChatEntry message)
{
    Insert(m_channels[channel], std::move(message));
    RefreshScreens();
}

void ChatData::RefreshScreens() const
{
    Host().RefreshScreen(PopupId::UIPopupChat);
    Host().RefreshLobby(LobbyPart::CHAT);
}

// Messages of the operators. Those from before the sign-in aren't shown.
void ChatData::ApplySystemMessage(std::int64_t time, const Document& fields)
{
    constexpr std::int64_t FreshSeconds = 5;
    constexpr double ShownSeconds = 5;
    const std::int64_t now = GameUtil::GetServerTimeSeconds();
    const std::string* text = fields.Find<std::string>("S");
    // Both limits are exclusive: at a server time of 1000, messages from 996 to 1004 pass.
    if (!text || time <= now - FreshSeconds || time >= now + FreshSeconds)
        return;
    // The text "GameEnd" is a command that ends the game, not a message to show. Players with [GM]
    // in their nickname stay in.
    if (*text != "GameEnd") {
        Host().ShowMessageGM(*text, ShownSeconds);
        return;
    }
    if (Player().Profile().GetNickName().find("[GM]") != std::string::npos)
        return;
    // Must come before Clear, or the save would find the player's data gone.
    Host().ShowQuitMessage(GetText(TextId::ServerClosing)); // also saves the player
    Player().Clear();
}

bool ChatData::CheckCanPost() const
{
    // The ban includes its last day: posting works again when the server's date key is greater.
    // The initial 0 means no ban.
    if (m_chatBanDate < GameUtil::GetServerDateKey())
        return true;
    Host().ShowMessageSystem(GameUtil::Format(GetText(TextId::ChatBannedUntil), GameUtil::FormatDate(m_chatBanDate)));
    return false;
}

// --- profanity filter ---

bool ChatData::HasForbiddenWord(std::string_view text) const
{
    // Compares bytes, so case matters and a word inside a longer one counts as well.
    return std::ranges::any_of(m_forbiddenWords,
                               [text](std::string_view word) { return text.find(word) != std::string_view::npos; });
}

std::string ChatData::MaskWords(std::string text) const
{
    constexpr std::size_t MaxStars = 4; // longer words get two
    for (const std::string_view word : m_forbiddenWords) {
        // A word of 3 letters becomes three stars, one of 5 letters becomes two. Letters are
        // counted, not bytes, so the mask can be shorter than what it replaces.
        const std::size_t letters = CountLetters(word);
        const std::string mask(letters > MaxStars ? 2 : letters, '*');
        // The search goes on behind the mask, whose length differs from that of the word.
        for (std::size_t position = text.find(word); position != std::string::npos;
             position = text.find(word, position + mask.size()))
            text.replace(position, word.size(), mask);
    }
    return text;
}

// --- in the document ---

// The block list is stored as one text: "id:name,id:name".

std::string ChatData::WriteBlockList() const
{
    std::string text;
    for (const ChatBlockEntry& entry : m_blocked)
        text += (text.empty() ? "" : ",") + entry.userId + ":" + entry.nickName;
    return text;
}

// Replaces the current list. Entries without exactly one colon are skipped: "7:abc,8" gives one
// entry, and an empty text gives none.
void ChatData::ReadBlockList(std::string_view text)
{
    m_blocked.clear();
    for (const auto range : std::views::split(text, ',')) {
        const std::string_view entry(range.begin(), range.end());
        const std::size_t colon = entry.find(':');
        if (colon != std::string_view::npos && entry.find(':', colon + 1) == std::string_view::npos)
            m_blocked.push_back({std::string(entry.substr(0, colon)), std::string(entry.substr(colon + 1))});
    }
}

void ChatData::VisitFields(DocumentFields& document)
{
    // Saving uses the text built here, and loading passes the stored text to ReadBlockList, so the
    // two must agree on the format.
    document.Optional("ChatBlock1", WriteBlockList(), [this](const std::string& text) { ReadBlockList(text); });
    if (document.IsLoading()) // set by the operators alone
        document.Optional("ChatBlockTime", m_chatBanDate);
}

} // namespace lantern
