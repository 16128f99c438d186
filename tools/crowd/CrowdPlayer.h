// A simulated client for load tests: sends the same requests as a game. The same number always means the same player.
#pragma once

#include "CallStatistics.h"
#include "engine/async/Task.h"
#include "net/Wire.h"
#include "net/WorldConnection.h"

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
    Task<> Connect(CallStatistics& statistics);
    Task<> SignIn(CallStatistics& statistics);
    Task<> Enter(CallStatistics& statistics); // the first time as a new player, with a name and a team in the arena

    Task<> Save(CallStatistics& statistics);
    Task<> FindOpponents(CallStatistics& statistics);
    Task<> ReadRanking(CallStatistics& statistics);
    Task<> Chat(CallStatistics& statistics); // until the own message comes back through the subscription

    bool IsSubscribed() const { return m_isSubscribed && m_connection->IsOpen(); }
    bool isBusy = false; // set by the caller

private:
    struct KnownDocument // a document and its last known version
    {
        DocumentReference document;
        wire::Version version;
    };

    template <class Request, class Answer>
    Task<std::optional<Answer>> Ask(CallStatistics& statistics, Call<Request, Answer> call, Request request);
    void AddKnownVersions(wire::CommitRequest& request) const;
    Task<bool> Commit(CallStatistics& statistics, wire::CommitRequest request);
    Task<> CreatePlayer(CallStatistics& statistics);

    const int m_number;
    const std::string m_name;
    ConnectionThread& m_thread;
    const WorldAddress& m_world;
    const std::string m_sourceAddress;
    std::optional<WorldConnection> m_connection;
    std::string m_id;
    std::string m_clientId; // identifies commits, together with their number
    int64_t m_lastCommit = 0;
    KnownDocument m_device;
    KnownDocument m_user;
    KnownDocument m_channel;                                  // of the chat
    const std::shared_ptr<std::atomic<int64_t>> m_lastUpdate; // the last change of the channel that was received
    bool m_isSubscribed = false;
};

} // namespace lantern
