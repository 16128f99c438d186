// The games that listen to documents. A change is read once, however many listen, and each is sent only what is new and
// what he may see.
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

// A game that listens, for as long as somebody keeps this for it.
struct Subscriber
{
    std::shared_ptr<MessageConnection> connection;
    std::string session;
    std::string user; // nobody once the session is over
    std::shared_ptr<const void> counted;
    std::set<DocumentReference> documents = {}; // that it has asked for
};

class Subscriptions
{
public:
    Subscriptions(const std::filesystem::path& place, const WorldDefinition& world);
    ~Subscriptions();

    std::shared_ptr<Subscriber> AddSubscriber(std::shared_ptr<MessageConnection> connection, std::string session,
                                              std::string user);
    // Now, and what changes in it.
    void Subscribe(const std::shared_ptr<Subscriber>& subscriber, DocumentReference document);
    void LookSoon();                      // something has changed
    void SignOut(const std::string& who); // a session, or a user with all of his
    size_t GetCount() const { return m_count; }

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
    void LookAround();
    void BeginAnew();
    std::unordered_set<DocumentReference> AddSubscriptions(); // names their topics
    void SignOut(const std::unordered_set<std::string>& those);
    void ForgetGone();
    void Look(Topic& topic, DocumentReader& documents);

    DocumentDatabase m_database;
    const std::shared_ptr<const DocumentRules> m_rules;
    std::unordered_map<DocumentReference, Topic> m_topics;
    bool m_looksAtAll = true;
    std::chrono::steady_clock::time_point m_forgotten; // when that was last done

    std::mutex m_mutex; // guards what stands below
    std::condition_variable_any m_wake;
    std::vector<std::pair<std::weak_ptr<Subscriber>, DocumentReference>> m_asking;
    std::unordered_set<std::string> m_signedOut;
    bool m_looksSoon = false;

    std::atomic<size_t> m_count = 0; // of listeners
    std::jthread m_thread;           // last: ends first
};

} // namespace lantern
