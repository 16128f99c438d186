// The documents that a game listens to, as the service last told them. It tells what has changed; here that is put
// together again. News may come on any thread.
#pragma once

#include "net/Wire.h"

#include <atomic>
#include <map>
#include <mutex>
#include <optional>

namespace lantern {

class HeardDocuments
{
public:
    bool Add(const DocumentReference& document); // false when it is one of them already
    void Forget(const DocumentReference& document);
    void Clear();

    void Take(const wire::News& news); // throws StoreError for what doesn't fit to what it has heard before

    struct State
    {
        DocumentVersion version;
        Document fields;
    };
    // Nothing while the service hasn't told it yet, or when it isn't newer than `seen`.
    std::optional<State> FindNews(const DocumentReference& document, const std::optional<DocumentVersion>& seen) const;

    // Whether anything came since this was last asked. At first true: whoever listened elsewhere does so here.
    bool TakeNews() { return m_hasNews.exchange(false); }

    std::atomic<bool> lacksSome = false; // one was forgotten, and whoever listens to it has to ask again

private:
    std::atomic<bool> m_hasNews = true;
    mutable std::mutex m_mutex;
    std::map<DocumentReference, std::optional<State>> m_documents; // guarded
};

} // namespace lantern
