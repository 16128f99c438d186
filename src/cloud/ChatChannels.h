// Subscribes to the three chat channels, adds new messages to the player's ChatData, and posts the player's own.
#pragma once

#include "core/FeatureTypes.h"
#include "engine/async/Task.h"
#include "engine/documents/DocumentStore.h"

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

    // False when the text wasn't posted: the channel isn't subscribed to, or the player may not write there; then a
    // message says so. Waits while the world is unreachable.
    Task<bool> SendAsync(ChatChannelType channel, std::string text, ChatSystemType type = ChatSystemType::COMMON);
    // Text that was still unsent when the game ended, for the player to send again. Returned only once.
    std::string TakeUnsentText();

private:
    Task<bool> PostAsync(DocumentReference document, Document message); // false when the rules refuse it
    Task<int> ReadBanAsync();
    DocumentReference FindDocument(ChatChannelType channel) const; // empty when it is closed to the player
    bool IsClosed() const;                                         // by the operators, for all players
    void SaveUnsentText() const;                                   // for the next start

    struct Channel
    {
        DocumentReference document;
        DocumentListener listener;
    };
    CloudStoreService& m_cloud;
    EnumArray<ChatChannelType, Channel> m_channels;
    std::vector<std::string> m_unsentMessages; // not posted yet
};

} // namespace lantern
