// The backend of a world in a database: checks the access rules of all reads and writes, and runs the maintenance.
#pragma once

#include "engine/device/Clock.h"
#include "engine/documents/AccountTables.h"
#include "engine/documents/DocumentDatabase.h"
#include "engine/documents/WorldBackend.h"

#include <atomic>
#include <cstdint>
#include <filesystem>
#include <functional>
#include <optional>
#include <string>
#include <thread>

namespace lantern {

class DatabaseWorld : public WorldBackend
{
public:
    DatabaseWorld(const std::filesystem::path& path, const WorldDefinition& world);
    ~DatabaseWorld() override;

    void Read(const std::string& session, const std::function<void(DocumentReader&)>& work) override
    {
        Read(session, work, AnySize);
    }
    void Write(const std::string& session, const std::function<void(DocumentTransaction&)>& work,
               Durability durability) override
    {
        Write(session, work, durability, {}, std::nullopt);
    }
    void UseAccounts(const std::function<void(AccountRegister&)>& work) override;
    bool HasChanged() override;
    std::optional<DocumentSnapshot> ReadUpdate(const std::string& session, const DocumentReference& document,
                                               std::optional<DocumentVersion>& seen) override;
    void Maintain() override;

    // For servers. Reading more than `maxBytesRead`, access checks included, throws AccessDenied.
    void Read(const std::string& session, const std::function<void(DocumentReader&)>& work, size_t maxBytesRead);
    void CheckSize(const DocumentReference& document, size_t bytes) const; // see DocumentRules
    // False when the client has sent this write before: then it isn't applied again.
    bool Write(const std::string& session, const std::function<void(DocumentTransaction&)>& work, Durability durability,
               const ExpectedWrite& expected, const std::optional<IdempotencyKey>& idempotencyKey);
    void ReleaseMemory() { m_database.ReleaseMemory(); } // of the last transaction; else the next one does it
    bool HasUpdates() const { return m_database.HasUpdates(); }
    bool IsAppendOnly(const DocumentReference& document) const { return m_database.IsAppendOnly(document); }
    // Inside a transaction.
    DocumentVersion GetVersion(const DocumentReference& document) { return m_database.GetVersion(document); }
    std::vector<DocumentVersion> GetVersions(const std::vector<DocumentReference>& documents)
    {
        return m_database.GetVersions(documents);
    }
    // When it last succeeded; 1970 when another process does it.
    UtcTime GetLastMaintenance() const { return m_lastMaintenance; }
    std::string FindUser(const std::string& session) { return m_accounts.FindUser(session); }
    bool HasWritten(const std::string& session, UtcTime lastWrite) { return m_accounts.HasWritten(session, lastWrite); }
    void StoreWebSignInResult(std::string_view hashedProof, std::string_view subject, std::string_view accessToken);

private:
    const DocumentRules& GetRules() const;
    [[noreturn]] void RethrowRefusal(const std::string& session);
    void RunCreationHooks(DocumentTransaction& documents);
    void RunMaintenance(std::stop_token stop) const;

    const std::filesystem::path m_path;
    const WorldDefinition m_world;
    DocumentDatabase m_database;
    AccountTables m_accounts;
    bool m_hasOwnChanges = false;

    // It counts as running until subscribers have been notified of its changes.
    enum class Maintenance
    {
        Idle,
        Running,
        Notifying
    };
    Maintenance m_maintenance = Maintenance::Idle;
    UtcTime m_maintenanceStart;
    UtcTime m_lastMaintenance;
    bool m_hasFailed = false; // written by the maintenance thread until it is done
    std::atomic<bool> m_isMaintenanceDone = false;
    std::jthread m_maintenanceThread; // last: it ends before the rest does
};

} // namespace lantern
