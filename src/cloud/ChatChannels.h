// Subscribes to the three chat channels, adds new messages to the player's ChatData, and posts the player's own.
#pragma once

#include "core/FeatureTypes.h"
#include "engine/async/Task.h"
#include "engine/documents/DocumentStore.h"
#include "features/social/ChatData.h"

#include <cstdint>
#include <deque>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace lantern {

class CloudStoreService;

class ChatChannels
{
public:
    explicit ChatChannels(CloudStoreService& cloud) : m_cloud(cloud) {}

    // Does nothing when the channel is closed to the player. Call it again after a change of chat country or guild.
    void Subscribe(ChatChannelType channel);
    bool IsSubscribed(ChatChannelType channel) const { return static_cast<bool>(m_channels[channel].document); }
    void UnsubscribeAll();

    // Posts the text without forbidden words, after the player's earlier messages. False if that isn't possible: the
    // channel isn't subscribed to, or the player may not write there, which a message says. Waits while the world is
    // unreachable.
    Task<bool> SendAsync(ChatChannelType channel, std::string text, ChatSystemType type = ChatSystemType::COMMON);
    // The player's messages that aren't posted yet, oldest first.
    std::vector<ChatEntry> GetWaitingMessages(ChatChannelType channel) const;
    // A text that couldn't be posted to this channel, or not before the game ended, for the player to send again. Each
    // is returned once; one for another guild or language isn't.
    std::string TakeUnsentText(ChatChannelType channel);

private:
    // In the preferences. Its document is that of the channel for which it was typed.
    struct UnsentText
    {
        std::string document;
        std::string text;
        bool operator==(const UnsentText&) const = default;
    };

    struct OutgoingMessage
    {
        ChatChannelType channel;
        DocumentReference document;
        ChatEntry entry;
        std::string text; // as typed; empty: the game has written it
        std::shared_ptr<Pending<bool>> isPosted;
        UnsentText GetUnsentText() const { return {document.id, text}; }
    };

    Task<> PostOutboxAsync();
    // The second under which the message is stored; nothing when the rules refuse it.
    Task<std::optional<std::int64_t>> PostAsync(DocumentReference document, Document message);
    Task<int> ReadBanAsync();
    DocumentReference FindDocument(ChatChannelType channel) const; // empty when it is closed to the player
    bool IsClosed() const;                                         // by the operators, for all players
    std::vector<UnsentText> ReadUnsentTexts() const;
    void SaveUnsentTexts(const std::vector<UnsentText>& texts) const;

    struct Channel
    {
        DocumentReference document;
        DocumentListener listener;
    };
    CloudStoreService& m_cloud;
    EnumArray<ChatChannelType, Channel> m_channels;
    std::deque<OutgoingMessage> m_outbox; // in the order in which they are posted
};

} // namespace lantern
