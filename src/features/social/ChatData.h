// Chat: the newest messages of three channels, the block list, and the profanity filter.
#pragma once

#include "core/AppTypes.h"
#include "core/constants/Party.h"
#include "core/FeatureTypes.h"
#include "player/PlayerRecord.h"
#include "player/shared/DocumentFields.h"

#include <array>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace lantern {

struct ChatEntry
{
    std::int64_t time = 0; // server second; 0: not posted yet, or no message
    int profileId = GameConstants::StartCharacterIds.front();
    int costumeId = 0;
    int level = 0;
    int rank = 0;        // 1 to 3: by stage
    int rankingRank = 0; // 1 to 10: in the global arena
    ServerType server = ServerType::KOR1;
    ChatSystemType type = ChatSystemType::COMMON;
    std::string nickName;
    std::string guildName;
    std::string text;
    std::string userId;

    void VisitFields(DocumentFields& fields); // without time and nickname, which are the message's key
};

struct ChatBlockEntry
{
    std::string userId;
    std::string nickName;
};

class ChatData : public PlayerRecord
{
public:
    using PlayerRecord::PlayerRecord;
    using Channel = std::array<ChatEntry, 50>; // oldest first, after the empty slots

    void Init();

    const Channel& GetChannel(ChatChannelType channel) const { return m_channels[channel]; }
    void ClearChannel(ChatChannelType channel) { m_channels[channel] = {}; }
    // Adds the new messages of a channel's document, which always has all of them.
    void ApplyMessages(ChatChannelType channel, const Document& messages);
    void AddMessage(ChatChannelType channel, ChatEntry message); // the player's own, as soon as it is posted
    // The channel that is open, or was last. Never GUILD for players without a guild.
    ChatChannelType GetShownChannel() const;
    void SetShownChannel(ChatChannelType channel) { m_eShownChannel = channel; }
    bool IsUpdated() const { return m_bUpdated; } // a channel has been loaded since the player signed in

    std::vector<ChatBlockEntry>& GetBlockList() { return m_blocked; }
    int GetChatBanDate() const { return m_chatBanDate; } // last day on which the player can't write, yyyymmdd
    void SetChatBanDate(int date) { m_chatBanDate = date; }
    bool CheckCanPost() const; // false while the player is banned, after a message that says so

    // The profanity filter of the language in which the game was started.
    bool HasForbiddenWord(std::string_view text) const;
    std::string MaskWords(std::string text) const;

    void VisitFields(DocumentFields& document);

private:
    void RefreshScreens() const;
    void ApplySystemMessage(std::int64_t time, const Document& fields);
    bool IsBlocked(const std::string& userId) const;
    std::string WriteBlockList() const;
    void ReadBlockList(std::string_view text);

    EnumArray<ChatChannelType, Channel> m_channels;
    ChatChannelType m_eShownChannel = ChatChannelType::WORLD;
    std::vector<ChatBlockEntry> m_blocked;
    std::vector<std::string_view> m_forbiddenWords;
    int m_chatBanDate = 0;
    bool m_bUpdated = false;
};

} // namespace lantern
