// The documents that a game listens to, as the service last told them. It tells what has changed; here that is put
// together again.
#pragma once

#include "net/Wire.h"

#include <atomic>
#include <condition_variable>
#include <deque>
#include <grpcpp/grpcpp.h>
#include <map>
#include <mutex>
#include <optional>
#include <string>

namespace lantern {

class WatchStream : public grpc::ClientBidiReactor<wire::Document, wire::News>
{
public:
    WatchStream(wire::World::Stub& service, const std::string& session, const std::string& written = "");
    ~WatchStream(); // waits until nothing is on its way any more

    void Watch(const DocumentReference& document);

    struct State
    {
        DocumentVersion version;
        Document fields;
    };
    // Nothing while the service hasn't told it yet, or when it isn't newer than `seen`.
    std::optional<State> FindNews(const DocumentReference& document, const std::optional<DocumentVersion>& seen) const;

    bool TakeNews() { return m_hasNews.exchange(false); } // whether anything came since this was last asked
    bool IsOver() const { return m_isOver; }
    bool IsOfOlderWorld() const { return m_isOfOlderWorld; } // nobody hears it before he signs in anew

private:
    void OnReadDone(bool ok) override;
    void OnWriteDone(bool ok) override;
    void OnDone(const grpc::Status& status) override;

    grpc::ClientContext m_context;
    wire::News m_news;
    std::atomic<bool> m_hasNews = false;
    std::atomic<bool> m_isOver = false;
    std::atomic<bool> m_isOfOlderWorld = false;

    mutable std::mutex m_mutex; // guards what stands below
    std::condition_variable m_done;
    bool m_isDone = false;
    std::map<std::string, std::optional<State>> m_watched; // by document
    std::deque<wire::Document> m_asking;                   // the first one is on its way
};

} // namespace lantern
