// The documents that a game listens to, as the service last told them. It tells what has changed; here that is put
// together again. News may come on any thread.
#pragma once

#include "net/Wire.h"

#include <atomic>
#include <map>
#include <mutex>
#include <optional>

namespace lantern {

class SubscribedDocuments
{
public:
    bool Add(const DocumentReference& document); // false when it is one of them already
    void Forget(const DocumentReference& document);
    void Clear();

    // Throws StoreError for what doesn't fit to what it has heard before.
    void ApplyUpdate(const wire::DocumentUpdate& update);

    struct State
    {
        DocumentVersion version;
        Document fields;
    };
    // Nothing while the service hasn't told it yet, or when it isn't newer than `seen`.
    std::optional<State> FindUpdate(const DocumentReference& document,
                                    const std::optional<DocumentVersion>& seen) const;

    // Whether anything came since this was last asked. At first true: whoever listened elsewhere does so here.
    bool CheckForUpdates() { return m_hasUpdates.exchange(false); }

    std::atomic<bool> lacksSome = false; // one was forgotten, and whoever listens to it has to ask again

private:
    std::atomic<bool> m_hasUpdates = true;
    mutable std::mutex m_mutex;
    std::map<DocumentReference, std::optional<State>> m_documents; // guarded
};

} // namespace lantern
