// Writes the player's records to the player's document. Each write includes everything that is pending, so that goods
// are never saved without their payment. Parts that couldn't be written stay pending and are retried.
#pragma once

#include "cloud/DelayedSaves.h"
#include "cloud/PurchaseReceipt.h"
#include "core/AppTypes.h"
#include "engine/async/Task.h"
#include "engine/documents/DocumentTransaction.h"

#include <functional>
#include <optional>
#include <vector>

namespace lantern {

class CloudStoreService;

// A write that holds the player's document, and perhaps others that belong to the same step.
struct UserWrite
{
    NetworkOpKind kind = NetworkOpKind::SetUser;
    UserParts parts; // of the player's document

    // Writes the other documents. False: it is no longer right to do so, and nothing at all is written.
    std::function<bool(DocumentTransaction&)> writeOthers;
    // Puts the records back as they were, when nothing was written. Without it they stay, and are saved later.
    std::function<void()> rollBack;

    std::vector<PurchaseReceipt> receipts; // for what was paid for with money
    std::function<void()> onSaved;         // once the parts are saved, be it with a later write
};

class PlayerSaves
{
public:
    explicit PlayerSaves(CloudStoreService& cloud) : m_cloud(cloud) {}

    void Reset(); // another player, or the same anew
    void Tick();  // each frame in which the game plays

    void Add(UserParts parts) { m_waiting.Add(parts); }
    void Schedule(SaveKind kind, double seconds) { m_waiting.Schedule(kind, seconds); }

    // False when nothing was written because `writeOthers` or the access rules refused it. Within the session it
    // completes even when the caller has been cancelled, so that the records always match the document.
    Task<bool> WriteAsync(UserWrite write);

    bool IsStalled() const;           // the store hasn't taken anything for a while, or the last write failed
    void MarkStalled();               // a read has: so would a write
    double GetUnsavedSeconds() const; // since the last save

    Document BuildFields(UserParts parts) const; // what a save of them writes

private:
    Document BuildReceipts(const std::vector<PurchaseReceipt>& receipts) const;

    CloudStoreService& m_cloud;
    DelayedSaves m_waiting;
    std::vector<PurchaseReceipt> m_receipts;      // of purchases that wait with the others
    std::vector<std::function<void()>> m_onSaved; // of writes that are pending
    Task<bool> m_save;                            // the one in the background
    double m_nextSave = 0;                        // real time before which none is tried there
    int m_lastWrite = 0;                          // number of the write that began last
    std::optional<double> m_lateSince;            // real time at which the first one began that has no answer
    double m_savedAt = 0;                         // real time at which the last one began that was written
};

} // namespace lantern
