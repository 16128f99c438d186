// Writes the player's records to the player's document. Each write contains all of them, so that goods are never saved
// without their payment; the store finds out what has changed. Failed writes are retried.
#pragma once

#include "cloud/DelayedSaves.h"
#include "cloud/PurchaseReceipt.h"
#include "core/AppTypes.h"
#include "engine/async/Task.h"
#include "engine/documents/DocumentTransaction.h"

#include <functional>
#include <optional>
#include <utility>
#include <vector>

namespace lantern {

class CloudStoreService;

// A transaction that writes the player's document, and others that must change together with it.
struct UserWrite
{
    NetworkOpKind kind = NetworkOpKind::SetUser;

    // Writes the other documents. Returns false when that is no longer valid: then nothing is written.
    std::function<bool(DocumentTransaction&)> writeOthers;
    // Restores the records when nothing was written. Without it they keep the change, which is saved later.
    std::function<void()> rollBack;

    std::vector<PurchaseReceipt> receipts; // of purchases with money
    std::function<void()> onSaved;         // once the records are saved, with this or a later write
    bool bLast = false;                    // of the session, which can't wait for another write
};

class PlayerSaves
{
public:
    explicit PlayerSaves(CloudStoreService& cloud) : m_cloud(cloud) {}

    void Reset(); // for another player or session
    void Tick();  // each frame in which the game plays

    void Add() { m_pending.Add(); }
    void Schedule(SaveKind kind, double seconds) { m_pending.Schedule(kind, seconds); }

    // False when nothing was written because `writeOthers` or the access rules refused it. Within the session it
    // completes even when the caller has been cancelled, so that the records always match the document.
    Task<bool> WriteAsync(UserWrite write);

    // Waits while a write is under way that may be rolled back. Others would contain its changes, such as a name that
    // another player has taken, and be refused, too. To be called before records are changed or copied for such a
    // write.
    Task<> AwaitReversibleWriteAsync();

    bool IsStalled() const;           // no write was answered for a while, or the last one failed
    void MarkStalled();               // after a read without an answer
    double GetUnsavedSeconds() const; // since the last save

    Document BuildFields() const; // the player's document, as the records are now

private:
    Document BuildReceipts(const std::vector<PurchaseReceipt>& receipts) const;

    CloudStoreService& m_cloud;
    DelayedSaves m_pending;
    std::vector<PurchaseReceipt> m_receipts;      // of purchases that may not be stored yet
    std::vector<std::function<void()>> m_onSaved; // callbacks of pending writes
    Task<bool> m_save;                            // the running save in the background
    double m_nextSave = 0;                        // real time of the next attempt there
    int m_lastWrite = 0;                          // number of the latest write
    int m_reversibleWrite = 0;                    // number of the latest one that may be rolled back; 0: none is
    std::optional<double> m_unansweredSince;      // real time; none: all writes were answered
    double m_savedAt = 0;                         // real time at which the last successful write began
};

} // namespace lantern
