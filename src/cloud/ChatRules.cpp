#include "cloud/ChatRules.h"

#include "cloud/Collections.h"
#include "cloud/DocumentSchema.h"
#include "cloud/GuildRules.h"
#include "cloud/PlayerRules.h"
#include "core/FeatureTypes.h"
#include "core/GameDate.h"

#include <algorithm>
#include <charconv>
#include <fmt/format.h>

namespace lantern {

namespace {

constexpr std::string_view GuildChannelPrefix = "zGuild_";
constexpr int64_t MaxAgeSeconds = 60; // a message may be delayed for so long
constexpr int64_t MaxAheadSeconds = 5;
constexpr int MaxMessages = 20; // of one player within that time

// Each message is a field "SECONDS:NICKNAME" of its channel's document.
struct MessageKey
{
    explicit MessageKey(std::string_view field)
    {
        const std::size_t colon = std::min(field.find(':'), field.size());
        const auto [end, error] = std::from_chars(field.data(), field.data() + colon, seconds);
        if (error != std::errc() || end != field.data() + colon)
            seconds = 0;
        nickName = field.substr(std::min(colon + 1, field.size()));
    }
    int64_t seconds = 0; // 0: not a valid key
    std::string_view nickName;
};

bool IsSentBy(const Value& message, const std::string& user)
{
    return message.As<Document>() && message.As<Document>()->Get<std::string>("U", "") == user;
}

Refusal CheckChannelAccess(const AccessContext& context, std::string_view channel)
{
    if (context.user.empty())
        return "only signed-in players can chat";
    if (channel.starts_with(GuildChannelPrefix))
        return IsGuildMember(context, channel.substr(GuildChannelPrefix.size()))
                   ? Refusal()
                   : "only the guild's members can use this channel";
    const bool bExists = std::ranges::any_of(EnumMembers<ChatCountry>(),
                                             [channel](ChatCountry country) { return EnumName(country) == channel; });
    return bExists ? Refusal() : "a channel's name must be a chat language, or zGuild_ and a guild's name";
}

Refusal CheckMessage(const AccessContext& context, const Document::Field& message)
{
    const MessageKey key(message.name);
    const int64_t now = GameUtil::GetServerTimeSeconds(context.now);
    if (key.seconds < now - MaxAgeSeconds || key.seconds > now + MaxAheadSeconds)
        return fmt::format(
            "a message's name must begin with the second at which it is sent: {} ago or {} ahead at most",
            MaxAgeSeconds, MaxAheadSeconds);
    if (!IsSentBy(message.value, context.user))
        return "\"U\" must be the sender's id";
    const auto server = message.value.As<Document>()->Get<int64_t>("A", ToInt(ServerType::KOR1));
    if (!IsOwnNickName(context, static_cast<ServerType>(server), key.nickName))
        return "a message's name must end with its sender's nickname on the server \"A\"";
    return {};
}

bool ExceedsMessageRate(const AccessContext& context, const DocumentReference& channel)
{
    const int64_t now = GameUtil::GetServerTimeSeconds(context.now);
    const Document messages = context.documents.Get(channel).data;
    return std::ranges::count_if(messages, [&](const Document::Field& message) {
               return MessageKey(message.name).seconds >= now - MaxAgeSeconds && IsSentBy(message.value, context.user);
           }) > MaxMessages;
}

} // namespace

std::string GetGuildChannel(std::string_view guildName)
{
    return std::string(GuildChannelPrefix) + std::string(guildName);
}

Refusal CheckChatRead(const AccessContext& context, const DocumentReference& document, Document&)
{
    return CheckChannelAccess(context, document.id);
}

Refusal CheckChatWrite(const AccessContext& context, const DocumentChange& change,
                       std::span<const DocumentChange> changes)
{
    const std::string_view channel = change.document.id;
    if (!change.exists && channel.starts_with(GuildChannelPrefix) &&
        IsGuildCreatedOrRemoved(changes, channel.substr(GuildChannelPrefix.size())))
        return {};
    if (const Refusal refusal = CheckChannelAccess(context, channel))
        return refusal;
    if (!channel.starts_with(GuildChannelPrefix) && IsBannedFromChat(context))
        return "this player is banned from chat until the end of the day in \"ChatBlockTime\"";
    if (change.after.Size() != 1)
        return "a write must add one message, and remove none";
    if (!change.before.IsEmpty())
        return fmt::format("\"{}\" exists already, and can't be changed", ShortenName(change.before.begin()->name));
    const Document::Field& message = *change.after.begin();
    if (const Refusal refusal = CheckMessage(context, message))
        return refusal;
    if (ExceedsMessageRate(context, change.document))
        return fmt::format("a player can send {} messages within {} seconds at most", MaxMessages, MaxAgeSeconds);
    return {};
}

} // namespace lantern
