#include "cloud/ChatChannels.h"

#include "cloud/ChatRules.h"
#include "cloud/CloudStoreService.h"
#include "cloud/Collections.h"
#include "cloud/Moderation.h"
#include "core/GameDate.h"
#include "core/GameOptions.h"
#include "core/TextId.h"
#include "engine/device/Preferences.h"
#include "features/arena/RankingService.h"
#include "features/guild/GuildMembership.h"
#include "features/social/ChatData.h"
#include "player/PlayerProfile.h"
#include "player/ServerConfig.h"
#include "player/shared/DocumentFields.h"
#include "tables/GameText.h"

#include <algorithm>
#include <cstdlib>
#include <fmt/ranges.h>
#include <ranges>

namespace lantern {

namespace {

constexpr int ShownStageRank = 3;
constexpr std::int64_t RecentSeconds = 10; // a message sent within this time wasn't refused for its age

std::string GetUnsentTextKey(const PlayerData& player)
{
    return "ChatUnsaid" + player.GetUserServerKey();
}

// The message, with the profile that others see beside it.
ChatEntry BuildEntry(const PlayerData& player, std::string text, ChatSystemType type)
{
    const PlayerProfile& profile = player.Profile();
    ChatEntry entry;
    entry.profileId = profile.GetProfileId();
    entry.costumeId = profile.GetCostumeId();
    entry.level = static_cast<int>(profile.GetLevel());
    entry.server = player.GetServerType();
    entry.type = type;
    entry.nickName = profile.GetNickName();
    entry.text = std::move(text);
    entry.userId = profile.GetUserId();
    if (player.Guild().IsInGuild())
        entry.guildName = player.Guild().GetGuildName();
    if (const int rank = player.Rankings().GetMine(BattleType::LOBBY_STAGE_BOSS).GetRank(); rank <= ShownStageRank)
        entry.rank = rank;
    if (const RankingEntry* best = player.Rankings().FindByNickname(profile.GetNickName()))
        entry.rankingRank = best->GetRank();
    return entry;
}

Document BuildMessage(ChatEntry entry)
{
    Document message;
    DocumentFields fields = DocumentFields::Writer(message);
    entry.VisitFields(fields);
    for (const char* name : {"T", "R", "RA", "G"}) // most players have none of these
        if (const Value& value = *message.Find(name); value == Value(0) || value == Value(""))
            message.Erase(name);
    return message;
}

} // namespace

bool ChatChannels::IsClosed() const
{
    return m_cloud.Player().ServerConfig().IsClosed(ServerConfigKind::Chat);
}

DocumentReference ChatChannels::FindDocument(ChatChannelType channel) const
{
    const PlayerData& player = m_cloud.Player();
    if (!player.IsLoaded())
        return {};
    switch (channel) {
    case ChatChannelType::WORLD:
        return {std::string(Collections::Chat), std::string(EnumName(GameOptions::Instance().GetChatCountry()))};
    case ChatChannelType::GUILD:
        if (!player.Guild().IsInGuild())
            return {};
        return {std::string(Collections::Chat), GetGuildChannel(player.Guild().GetGuildName())};
    case ChatChannelType::SYSTEM:
        return {std::string(Collections::SystemChat), "SYSTEM"};
    default:
        return {};
    }
}

void ChatChannels::Subscribe(ChatChannelType type)
{
    if (IsClosed())
        return;
    Channel& channel = m_channels[type];
    const DocumentReference before = std::exchange(channel.document, FindDocument(type));
    channel.listener.Stop();
    if (channel.document != before)
        m_cloud.Player().Chat().ClearChannel(type); // messages of the previous channel
    if (!channel.document)
        return;
    channel.listener = m_cloud.Store().Listen(channel.document, [this, type](const DocumentSnapshot& messages) {
        if (!messages.exists)
            return;
        m_cloud.Player().Chat().ApplyMessages(type, messages.data);
        if (!m_cloud.Player().IsLoaded()) // the operators have ended all games
            m_cloud.Reset();
    });
}

void ChatChannels::UnsubscribeAll()
{
    for (Channel& channel : m_channels)
        channel = {};
    m_outbox.clear();
}

// --- sending ---

// One line for each: the channel's document, a tab and the text.
std::vector<ChatChannels::UnsentText> ChatChannels::ReadUnsentTexts() const
{
    const std::string stored = Preferences::Get().Read(GetUnsentTextKey(m_cloud.Player()), "");
    std::vector<UnsentText> texts;
    for (const auto range : std::views::split(stored, '\n')) {
        const std::string_view line(range.begin(), range.end());
        if (const size_t tab = line.find('\t'); tab != line.npos) // older versions stored no channel
            texts.push_back({std::string(line.substr(0, tab)), std::string(line.substr(tab + 1))});
    }
    return texts;
}

void ChatChannels::SaveUnsentTexts(const std::vector<UnsentText>& texts) const
{
    const std::string name = GetUnsentTextKey(m_cloud.Player());
    std::string lines;
    for (const UnsentText& unsent : texts)
        lines += fmt::format("{}\t{}\n", unsent.document, unsent.text);
    if (lines.empty())
        Preferences::Get().Remove(name);
    else
        Preferences::Get().Write(name, lines);
}

std::string ChatChannels::TakeUnsentText(ChatChannelType channel)
{
    const std::string document = FindDocument(channel).id;
    std::vector<UnsentText> texts = ReadUnsentTexts();
    const auto found = std::ranges::find_if(texts, [&](const UnsentText& unsent) {
        return unsent.document == document && std::ranges::none_of(m_outbox, [&](const OutgoingMessage& message) {
                   return message.GetUnsentText() == unsent;
               });
    });
    if (found == texts.end())
        return {};
    std::string text = std::move(found->text);
    texts.erase(found);
    SaveUnsentTexts(texts);
    return text;
}

std::vector<ChatEntry> ChatChannels::GetWaitingMessages(ChatChannelType type) const
{
    std::vector<ChatEntry> messages;
    for (const OutgoingMessage& message : m_outbox)
        if (message.document == m_channels[type].document)
            messages.push_back(message.entry);
    return messages;
}

Task<bool> ChatChannels::SendAsync(ChatChannelType type, std::string text, ChatSystemType messageType)
{
    PlayerData& player = m_cloud.Player();
    const DocumentReference document = FindDocument(type);
    if (!document) // the player has left the guild
        co_return false;
    const bool bTyped = messageType == ChatSystemType::COMMON;
    if (bTyped) {
        std::vector<UnsentText> texts = ReadUnsentTexts();
        texts.push_back({document.id, text});
        SaveUnsentTexts(texts);
    }
    if (!m_channels[type].document || IsClosed())
        co_return false;

    const auto isPosted = std::make_shared<Pending<bool>>();
    m_outbox.push_back({.channel = type,
                        .document = m_channels[type].document,
                        .entry = BuildEntry(player, bTyped ? player.Chat().MaskWords(text) : text, messageType),
                        .text = bTyped ? text : "",
                        .isPosted = isPosted});
    if (m_outbox.size() == 1)
        PostOutboxAsync().Forget();
    if (co_await *isPosted)
        co_return true;
    // Only the world knows whether the player may write: a ban may have begun or ended since the player was loaded, and
    // the player may have been removed from the guild.
    if (type == ChatChannelType::GUILD && !co_await m_cloud.Guild().LoadAsync())
        co_return false;
    player.Chat().SetChatBanDate(co_await ReadBanAsync());
    if (player.Chat().CheckCanPost())
        m_cloud.Host().ShowMessageSystem(GetText(TextId::ChatNotPosted));
    co_return false;
}

// One message at a time, so that they keep their order.
Task<> ChatChannels::PostOutboxAsync()
{
    for (bool bTapped = true; !m_outbox.empty(); bTapped = false) {
        OutgoingMessage message = m_outbox.front();
        const auto post = [&](bool bBlock) {
            return m_cloud.Requests().RunToCompletion(
                NetworkOpKind::SendChat, PostAsync(message.document, BuildMessage(message.entry)), bBlock && bTapped);
        };
        const std::optional<std::int64_t> time = co_await m_cloud.Requests().RetryUntilDone(post);
        m_outbox.pop_front();
        if (time) {
            std::vector<UnsentText> texts = ReadUnsentTexts();
            if (const auto sent = std::ranges::find(texts, message.GetUnsentText()); sent != texts.end())
                texts.erase(sent);
            SaveUnsentTexts(texts);
        }
        // At once, though the channel's document will have it too: else it would vanish for a moment.
        if (time && m_channels[message.channel].document == message.document) {
            message.entry.time = *time;
            m_cloud.Player().Chat().AddMessage(message.channel, std::move(message.entry));
        }
        m_cloud.Host().RefreshScreen(PopupId::UIPopupChat);
        message.isPosted->Set(time.has_value());
    }
}

// The key is second and nickname. When a message has it already, the second moves on.
Task<std::optional<std::int64_t>> ChatChannels::PostAsync(DocumentReference document, Document message)
{
    constexpr std::int64_t MaxSecondsAhead = 3;
    for (;;) {
        const std::int64_t now = GameUtil::GetServerTimeSeconds();
        const auto post = [=, name = ":" + m_cloud.Player().Profile().GetNickName()](
                              DocumentTransaction& documents) -> std::optional<std::int64_t> {
            for (std::int64_t time = now; time <= now + MaxSecondsAhead; ++time) {
                const std::string key = std::to_string(time) + name;
                if (documents.Get(document, {key}).data.Has(key))
                    continue;
                documents.Merge(document, {{key, message}});
                return time;
            }
            return std::nullopt;
        };
        try {
            if (const auto time = co_await m_cloud.Store().Transact(post))
                co_return time;
        } catch (const AccessDenied&) {
            if (std::abs(GameUtil::GetServerTimeSeconds() - now) < RecentSeconds)
                co_return std::nullopt;
            continue; // with a new time: the rules refuse old ones
        }
        co_await DelayReal(1); // many messages have waited, and are posted at once
    }
}

// The last day of the player's chat ban, which may stand in the document of any server.
Task<int> ChatChannels::ReadBanAsync()
{
    const auto read = [id = m_cloud.Player().Profile().GetUserId()](DocumentTransaction& documents) {
        std::int64_t lastDay = 0;
        for (const ServerType server : EnumMembers<ServerType>()) {
            const Document user = documents.Get({OfServer(Collections::User, server), id}, {ChatBanField}).data;
            lastDay = std::max(lastDay, user.Get<std::int64_t>(ChatBanField, 0));
        }
        return static_cast<int>(lastDay);
    };
    co_return co_await m_cloud.Requests().Run(NetworkOpKind::SendChat, m_cloud.Store().Transact(read));
}

} // namespace lantern
