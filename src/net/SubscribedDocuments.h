// The documents that a client subscribes to, as the service last sent them. Updates hold only what has changed, and may
// arrive on any thread.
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
    bool Add(const DocumentReference& document); // false when it was added before
    void Remove(const DocumentReference& document);
    void Clear();

    // Throws StoreError for a change of a version that isn't known here.
    void ApplyUpdate(const wire::DocumentUpdate& update);

    struct State
    {
        DocumentVersion version;
        Document fields;
    };
    // None before the first update, or when the document isn't newer than `seen`.
    std::optional<State> FindUpdate(const DocumentReference& document,
                                    const std::optional<DocumentVersion>& seen) const;

    // Whether an update has arrived since the last call. Also true at first and after Clear, so that the client
    // subscribes.
    bool CheckForUpdates() { return m_hasUpdates.exchange(false); }

    std::atomic<bool> mustRepeat = false; // a subscription has failed

private:
    std::atomic<bool> m_hasUpdates = true;
    mutable std::mutex m_mutex;
    std::map<DocumentReference, std::optional<State>> m_documents; // guarded
};

} // namespace lantern
