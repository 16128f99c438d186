// The games that listen to documents. A change is read once, however many listen, and each is sent only what is new and
// what he may see.
#pragma once

#include "engine/documents/DocumentDatabase.h"
#include "engine/web/Conversation.h"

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
struct Listener
{
    std::shared_ptr<Conversation> conversation;
    std::string session;
    std::string user; // nobody once the session is over
    std::shared_ptr<const void> counted;
    std::set<DocumentReference> documents = {}; // that it has asked for
};

class Audience
{
public:
    Audience(const std::filesystem::path& place, const DocumentWorld& world);
    ~Audience();

    std::shared_ptr<Listener> Welcome(std::shared_ptr<Conversation> conversation, std::string session,
                                      std::string user);
    void Tell(const std::shared_ptr<Listener>& listener, DocumentReference document); // now, and what changes in it
    void LookSoon();                                                                  // something has changed
    void SignOut(const std::string& who); // a session, or a user with all of his
    size_t GetCount() const { return m_count; }

private:
    struct Seat
    {
        std::weak_ptr<Listener> listener;
        bool isCurrent = false; // has everything up to the topic's version
    };
    static bool IsEmpty(const Seat& seat) { return seat.listener.expired(); }
    struct Topic
    {
        DocumentReference document;
        DocumentVersion version;
        Document content;
        std::vector<Seat> seats;
    };

    void Work(std::stop_token stop);
    void LookAround();
    void BeginAnew();
    std::unordered_set<DocumentReference> SeatNewcomers(); // names their topics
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
    std::vector<std::pair<std::weak_ptr<Listener>, DocumentReference>> m_asking;
    std::unordered_set<std::string> m_signedOut;
    bool m_looksSoon = false;

    std::atomic<size_t> m_count = 0; // of listeners
    std::jthread m_thread;           // last: ends first
};

} // namespace lantern
