// A simulated client for load tests: sends the same requests as a game, without being one. The same number always means
// the same player.
#pragma once

#include "engine/async/Task.h"
#include "net/Wire.h"
#include "net/WorldConnection.h"
#include "Tally.h"

#include <atomic>
#include <memory>
#include <optional>
#include <string>

namespace lantern {

class CrowdPlayer
{
public:
    // `sourceAddress` is the client's IP address; empty: any of this machine.
    CrowdPlayer(int number, ConnectionThread& thread, const WorldAddress& world, std::string sourceAddress,
                const DocumentReference& channel);

    // In this order, once each.
    Task<> Connect(Tally& tally);
    Task<> SignIn(Tally& tally);
    Task<> Enter(Tally& tally); // the first time as a new player, with a name and a team in the arena

    Task<> Save(Tally& tally);
    Task<> FindOpponents(Tally& tally);
    Task<> ReadRanking(Tally& tally);
    Task<> Chat(Tally& tally); // until the own message comes back through the subscription

    bool IsListening() const { return m_isListening && m_connection->IsOpen(); }
    bool isBusy = false; // set by the caller

private:
    struct Known // a document and its last known version
    {
        DocumentReference document;
        wire::Version version;
    };

    template <class Request, class Answer>
    Task<std::optional<Answer>> Ask(Tally& tally, Call<Request, Answer> call, Request request);
    void RelyOnKnown(wire::CommitRequest& request) const;
    Task<bool> Commit(Tally& tally, wire::CommitRequest request);
    Task<> Found(Tally& tally);

    const int m_number;
    const std::string m_name;
    ConnectionThread& m_thread;
    const WorldAddress& m_world;
    const std::string m_sourceAddress;
    std::optional<WorldConnection> m_connection;
    std::string m_id;
    std::string m_game; // identifies commits, together with their number
    int64_t m_lastCommit = 0;
    Known m_device;
    Known m_user;
    Known m_channel;                                     // of the chat
    const std::shared_ptr<std::atomic<int64_t>> m_heard; // the last change of the channel that was received
    bool m_isListening = false;
};

} // namespace lantern
