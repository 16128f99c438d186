// The interface between the document store and a world in a database or on a server. Used on the store's thread; every
// call may block.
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

// Shared by the game's thread and a remote backend while a call blocks.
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

    // One transaction with the rights of the session's player. `work` may run again after a conflict with another one.
    // Throws AccessDenied where the rules forbid it.
    virtual void Read(const std::string& session, const std::function<void(DocumentReader&)>& work) = 0;
    virtual void Write(const std::string& session, const std::function<void(DocumentTransaction&)>& work,
                       Durability durability) = 0;
    virtual void UseAccounts(const std::function<void(AccountRegister&)>& work) = 0;

    virtual bool HasChanged() = 0; // since the last call

    // The document if it has another version than `seen`, which is updated.
    virtual std::optional<DocumentSnapshot> ReadUpdate(const std::string& session, const DocumentReference& document,
                                                       std::optional<DocumentVersion>& seen) = 0;

    // Starts maintenance when it is due, unless another process does it.
    virtual void Maintain() = 0;
};

// Runs on the store's thread. The status outlives the backend.
using OpenWorldBackend = std::function<std::unique_ptr<WorldBackend>(BackendStatus&)>;

} // namespace lantern
