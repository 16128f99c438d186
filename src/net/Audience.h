// The games that listen to documents. A change is read once, however many listen, and each is sent only what is new and
// what he may see.
#pragma once

#include "engine/documents/DocumentDatabase.h"
#include "net/Listener.h"

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <filesystem>
#include <memory>
#include <mutex>
#include <string>
#include <thread>
#include <unordered_map>
#include <unordered_set>
#include <vector>

namespace lantern {

class Audience
{
public:
    Audience(const std::filesystem::path& place, const DocumentWorld& world);
    ~Audience();

    // A game's stream, which begins once it is known who plays there. It holds its place until it ends.
    std::shared_ptr<Listener> Open(std::shared_ptr<const void> place);
    void LookSoon(); // something has changed
    void Close();    // ends all streams; games open theirs anew with whoever serves them next
    size_t GetCount() const { return m_count; }

private:
    struct Seat
    {
        std::shared_ptr<Listener> listener;
        bool isCurrent = false; // has everything up to the topic's version
    };
    static bool IsEmpty(const Seat& seat) { return seat.listener->IsOver(); }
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
    std::unordered_set<std::string> SeatNewcomers(); // names their topics
    void ForgetGone();
    void Look(Topic& topic, DocumentReader& documents);
    static std::shared_ptr<const grpc::ByteBuffer> MakeNews(const Topic& topic, const Document& fields,
                                                            const DocumentVersion* before);

    DocumentDatabase m_database;
    const std::shared_ptr<const DocumentRules> m_rules;
    std::unordered_map<std::string, Topic> m_topics;
    bool m_looksAtAll = true;
    std::chrono::steady_clock::time_point m_forgotten; // when that was last done

    std::mutex m_mutex; // guards what stands below
    std::condition_variable_any m_wake;
    std::vector<std::pair<std::shared_ptr<Listener>, DocumentReference>> m_asking;
    std::vector<std::weak_ptr<Listener>> m_listeners;
    bool m_looksSoon = false;
    bool m_isClosed = false;

    std::atomic<size_t> m_count = 0; // of streams
    std::jthread m_thread;           // last: ends first
};

} // namespace lantern
