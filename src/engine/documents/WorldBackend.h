// Where a world is at home, as its store's thread sees it. Every call may wait for its answer.
#pragma once

#include "engine/documents/AccountRegister.h"
#include "engine/documents/DocumentTransaction.h"

#include <atomic>
#include <functional>
#include <memory>
#include <optional>
#include <stop_token>
#include <string>

namespace lantern {

// What the game's thread and a home far away tell each other while a call waits.
struct BackendStatus
{
    std::atomic<bool> isReachable = true;   // false while calls are repeated
    std::atomic<bool> isRolledBack = false; // the world lacks what this game has written; see WorldRolledBack
    std::stop_token ending;                 // requested when the store is about to end: waiting calls give up soon
};

class WorldBackend
{
public:
    virtual ~WorldBackend() = default;

    // One transaction in the name of whoever the session belongs to. `work` may run again when somebody else was
    // faster. Throws AccessDenied where the rules say no.
    virtual void Read(const std::string& session, const std::function<void(DocumentReader&)>& work) = 0;
    virtual void Write(const std::string& session, const std::function<void(DocumentTransaction&)>& work,
                       Durability durability) = 0;
    virtual void UseAccounts(const std::function<void(AccountRegister&)>& work) = 0;

    virtual bool HasChanged() = 0; // since it was last asked, whoever did it

    // The document when it isn't as it was `seen`, which this brings up to date.
    virtual std::optional<DocumentSnapshot> ReadUpdate(const std::string& session, const DocumentReference& document,
                                                       std::optional<DocumentVersion>& seen) = 0;

    // Does the world's own work when it is time, unless that is somebody else's.
    virtual void Maintain() = 0;
};

// Runs on the store's thread. The contact lives longer than the home.
using OpenWorldBackend = std::function<std::unique_ptr<WorldBackend>(BackendStatus&)>;

} // namespace lantern
