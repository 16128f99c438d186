// A connection to a world in an SQLite file, which many games on this machine may use at the same time.
#pragma once

#include "engine/documents/Sql.h"
#include "engine/documents/WorldBackups.h"

#include <chrono>
#include <filesystem>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

struct sqlite3;
struct sqlite3_stmt;

namespace lantern {

class Sqlite : public Sql
{
public:
    explicit Sqlite(const std::filesystem::path& file); // creates it if it is missing
    Sqlite(const Sqlite&) = delete;

    void RunScript(const std::string& sql) override;
    void Read(const std::function<void()>& work) override;
    void Write(const std::function<void()>& work, Durability durability) override;
    bool HasSingleWriter() const override { return true; }
    void WriteReadCommitted(const std::function<void()>& work, Durability durability) override
    {
        Write(work, durability);
    }
    int64_t GetTableVersion() override;
    void SetTableVersion(int64_t version) override;
    std::string GetAutoIncrementType() const override { return "INTEGER PRIMARY KEY AUTOINCREMENT"; }
    void CheckIsNew() override;
    std::optional<std::vector<std::string>> TakeNotifications() override;
    bool TryLockMaintenance() override;
    void MakeDailyBackup(std::stop_token stop) override { m_backups.MakeDaily(std::move(stop)); }

private:
    struct Close
    {
        void operator()(sqlite3* database) const;
        void operator()(sqlite3_stmt* statement) const;
    };
    std::unique_ptr<SqlCursor> Query(std::string_view sql, const std::vector<SqlValue>& values) override;
    void Execute(std::string_view sql, const std::vector<SqlValue>& values) override;
    sqlite3_stmt* Prepare(std::string_view sql);
    void Transact(const char* begin, const std::function<void()>& work);

    std::mutex& m_writeMutex;
    int m_logPages = 0; // length of the write-ahead log after the last commit
    int64_t m_dataVersion = 0;
    std::chrono::steady_clock::time_point m_waitingSince; // for the write lock
    std::unique_ptr<sqlite3, Close> m_database;
    std::unordered_map<std::string, std::unique_ptr<sqlite3_stmt, Close>> m_statements; // prepared once
    Durability m_durability = Durability::ProcessEnd;
    const WorldBackups m_backups;
    std::unique_ptr<FileLock> m_maintenanceLock;
};

} // namespace lantern
