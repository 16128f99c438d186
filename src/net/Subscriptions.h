// Publish-subscribe for documents: sends clients the changes of those to which they subscribe. A change is read once
// for all subscribers, and each gets only what is new and what the access rules let it see.
#pragma once

#include "engine/documents/DocumentDatabase.h"
#include "engine/web/MessageConnection.h"

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <filesystem>
#include <memory>
#include <mutex>
#include <set>
#include <string>
#include <thread>
#include <unordered_map>
#include <unordered_set>
#include <vector>

namespace lantern {

// A client with subscriptions. They end with the last shared pointer to this.
struct Subscriber
{
    std::shared_ptr<MessageConnection> connection;
    std::string session;
    std::string user;                           // empty once the session is over
    std::shared_ptr<const void> counted;        // see GetCount
    std::set<DocumentReference> documents = {}; // subscribed to
};

class Subscriptions
{
public:
    Subscriptions(const std::filesystem::path& worldFile, const WorldDefinition& world);
    ~Subscriptions();

    std::shared_ptr<Subscriber> AddSubscriber(std::shared_ptr<MessageConnection> connection, std::string session,
                                              std::string user);
    // Sends the document now, and every change from then on.
    void Subscribe(const std::shared_ptr<Subscriber>& subscriber, DocumentReference document);
    void NotifyChange(); // this process has changed a document: sends it without waiting for the next poll
    void SignOut(const std::string& session);
    size_t GetCount() const { return m_count; } // of subscribers

private:
    struct Subscription
    {
        std::weak_ptr<Subscriber> subscriber;
        bool isCurrent = false; // has everything up to the topic's version
    };
    static bool IsEmpty(const Subscription& subscription) { return subscription.subscriber.expired(); }
    struct Topic
    {
        DocumentReference document;
        DocumentVersion version;
        Document content;
        std::vector<Subscription> subscriptions;
    };

    void Work(std::stop_token stop);
    void SendUpdates();
    void ResetTopics();
    std::unordered_set<DocumentReference> AddSubscriptions(); // returns their topics
    void SignOut(const std::unordered_set<std::string>& signedOut);
    void RemoveExpired();
    void UpdateTopic(Topic& topic, DocumentReader& documents);

    DocumentDatabase m_database;
    const std::shared_ptr<const DocumentRules> m_rules;
    std::unordered_map<DocumentReference, Topic> m_topics;
    bool m_checksAllTopics = true;
    std::chrono::steady_clock::time_point m_lastCleanup;

    std::mutex m_mutex; // guards the following members
    std::condition_variable_any m_wake;
    std::vector<std::pair<std::weak_ptr<Subscriber>, DocumentReference>> m_newSubscriptions;
    std::unordered_set<std::string> m_signedOut;
    bool m_hasChanges = false;

    std::atomic<size_t> m_count = 0; // of subscribers
    std::jthread m_thread;           // last: ends first
};

} // namespace lantern
