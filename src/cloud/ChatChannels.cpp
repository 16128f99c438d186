#include "cloud/ChatChannels.h"

#include "cloud/ChatRules.h"
#include "cloud/CloudStoreService.h"
#include "cloud/Collections.h"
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
#include "tables/TableManager.h"

#include <algorithm>
#include <cstdlib>
#include <fmt/ranges.h>

namespace lantern {

namespace {

constexpr int ShownStageRank = 3;
constexpr std::int64_t RecentSeconds = 10; // a message sent within this time wasn't refused for its age

std::string GetUnsentTextKey(const PlayerData& player)
{
    return "ChatUnsaid" + player.GetUserServerKey();
}

// The message, with the profile that others see beside it.
Document BuildMessage(const PlayerData& player, std::string text, ChatSystemType type)
{
    const PlayerProfile& profile = player.Profile();
    ChatEntry entry;
    entry.profileId = profile.GetProfileId();
    entry.costumeId = profile.GetCostumeId();
    entry.level = static_cast<int>(profile.GetLevel());
    entry.server = player.GetServerType();
    entry.type = type;
    entry.text = std::move(text);
    entry.userId = profile.GetUserId();
    if (player.Guild().IsInGuild())
        entry.guildName = player.Guild().GetGuildName();
    if (const int rank = player.Rankings().GetMine(BattleType::LOBBY_STAGE_BOSS).GetRank(); rank <= ShownStageRank)
        entry.rank = rank;
    if (const RankingEntry* best = player.Rankings().FindByNickname(profile.GetNickName()))
        entry.rankingRank = best->GetRank();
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
    m_unsentMessages.clear();
}

void ChatChannels::SaveUnsentText() const
{
    const std::string name = GetUnsentTextKey(m_cloud.Player());
    if (m_unsentMessages.empty())
        Preferences::Get().Remove(name);
    else
        Preferences::Get().Write(name, fmt::format("{}", fmt::join(m_unsentMessages, " ")));
}

std::string ChatChannels::TakeUnsentText()
{
    if (!m_unsentMessages.empty()) // they may still be posted
        return {};
    const std::string name = GetUnsentTextKey(m_cloud.Player());
    std::string text = Preferences::Get().Read(name, "");
    if (!text.empty())
        Preferences::Get().Remove(name);
    return text;
}

Task<bool> ChatChannels::SendAsync(ChatChannelType type, std::string text, ChatSystemType messageType)
{
    if (!m_channels[type].document || IsClosed())
        co_return false;
    PlayerData& player = m_cloud.Player();
    // Only the world knows whether the player may write: a ban may have begun or ended since the player was loaded.
    const auto post = [this, document = m_channels[type].document,
                       message = BuildMessage(player, text, messageType)](bool bBlock) {
        return m_cloud.Requests().RunToCompletion(NetworkOpKind::SendChat, PostAsync(document, message), bBlock);
    };
    const bool bTyped = messageType == ChatSystemType::COMMON;
    if (bTyped) {
        m_unsentMessages.push_back(text);
        SaveUnsentText();
    }
    const bool bPosted = co_await m_cloud.Requests().RetryUntilDone(post);
    if (bTyped) {
        m_unsentMessages.erase(std::ranges::find(m_unsentMessages, text));
        SaveUnsentText();
    }
    if (bPosted)
        co_return true;
    // The player may have been removed from the guild.
    if (type == ChatChannelType::GUILD && !co_await m_cloud.Guild().LoadAsync())
        co_return false;
    player.Chat().SetChatBanDate(co_await ReadBanAsync());
    if (player.Chat().MaySpeak())
        m_cloud.Host().ShowMessageSystem(GetText(TextId::ChatNotPosted));
    co_return false;
}

// The key is second and nickname. When a message has it already, the second moves on by one.
Task<bool> ChatChannels::PostAsync(DocumentReference document, Document message)
{
    const std::int64_t time = GameUtil::GetServerTimeSeconds();
    const auto post = [document, message, time,
                       name = ":" + m_cloud.Player().Profile().GetNickName()](DocumentTransaction& documents) {
        constexpr int MaxSeconds = 3;
        std::string key = std::to_string(time) + name;
        for (int second = 1; second <= MaxSeconds && documents.Get(document, {key}).data.Has(key); ++second)
            key = std::to_string(time + second) + name;
        documents.Merge(document, {{key, message}});
    };
    try {
        co_await m_cloud.Store().Transact(post);
        co_return true;
    } catch (const AccessDenied&) {
        if (std::abs(GameUtil::GetServerTimeSeconds() - time) < RecentSeconds)
            co_return false;
    }
    co_return co_await PostAsync(std::move(document), std::move(message)); // with a new time: the rules refuse old ones
}

// The last day of the player's chat ban, which may stand in the document of any server.
Task<int> ChatChannels::ReadBanAsync()
{
    const auto read = [id = m_cloud.Player().Profile().GetUserId()](DocumentTransaction& documents) {
        constexpr const char* Mark = "ChatBlockTime";
        std::int64_t lastDay = 0;
        for (const ServerType server : EnumMembers<ServerType>()) {
            const Document user = documents.Get({OfServer(Collections::User, server), id}, {Mark}).data;
            lastDay = std::max(lastDay, user.Get<std::int64_t>(Mark, 0));
        }
        return static_cast<int>(lastDay);
    };
    co_return co_await m_cloud.Requests().Run(NetworkOpKind::SendChat, m_cloud.Store().Transact(read));
}

} // namespace lantern
