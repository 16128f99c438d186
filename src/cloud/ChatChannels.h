// The three channels of the chat: what is said there reaches the player's ChatData, and what he says reaches the
// others.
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

    // Hears the channel from now on, as far as it is open to the player. To be called again when that has changed:
    // another chat country, another guild.
    void Subscribe(ChatChannelType channel);
    bool IsSubscribed(ChatChannelType channel) const { return static_cast<bool>(m_channels[channel].document); }
    void UnsubscribeAll(); // all of them

    // False when it wasn't posted: nobody hears that channel, or the player may not write there, which a message says.
    // While the world is silent it waits.
    Task<bool> SendAsync(ChatChannelType channel, std::string text, ChatSystemType type = ChatSystemType::COMMON);
    // What still waited when the game ended, for the player to say again; once.
    std::string TakeUnsentText();

private:
    Task<bool> PostAsync(DocumentReference document, Document message); // false: the rules refuse it
    Task<int> ReadBanAsync();
    DocumentReference FindDocument(ChatChannelType channel) const; // an empty one when the channel is closed to him
    bool IsClosed() const;                                         // by the operators, for everybody
    void SaveUnsentText() const;                                   // for the next start

    struct Channel
    {
        DocumentReference document;
        DocumentListener listener;
    };
    CloudStoreService& m_cloud;
    EnumArray<ChatChannelType, Channel> m_channels;
    std::vector<std::string> m_unsentLines; // lines on their way
};

} // namespace lantern
