#include "engine/documents/WorldBackups.h"

#include "engine/device/Clock.h"
#include "engine/device/Log.h"
#include "engine/device/Paths.h"
#include "engine/documents/DocumentJson.h"
#include "engine/documents/SqliteError.h"
#include "engine/documents/StoreError.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <fmt/chrono.h>
#include <functional>
#include <memory>
#include <sqlite3.h>

namespace fs = std::filesystem;

namespace lantern {

namespace {

constexpr size_t MaxBackups = 4;
constexpr int PagesPerStep = 1000;
constexpr int LockTimeout = 20000; // milliseconds
constexpr std::chrono::seconds StopGracePeriod{2};

struct Close
{
    void operator()(sqlite3* database) const { sqlite3_close(database); }
};
using Database = std::unique_ptr<sqlite3, Close>;

// Interrupts long operations two seconds after a stop request.
class StopDeadline
{
public:
    explicit StopDeadline(std::stop_token stop) : m_stop(std::move(stop)) {}

    bool HasPassed()
    {
        if (!m_stop.stop_requested())
            return false;
        const auto now = std::chrono::steady_clock::now();
        m_time = m_time.value_or(now + StopGracePeriod);
        return now >= *m_time;
    }

private:
    const std::stop_token m_stop;
    std::optional<std::chrono::steady_clock::time_point> m_time;
};

// `deadline` interrupts long operations. It must outlive the database.
Database Open(const fs::path& file, int mode, StopDeadline* deadline = nullptr)
{
    sqlite3* database = nullptr;
    const int result = sqlite3_open_v2(file.c_str(), &database, mode | SQLITE_OPEN_NOMUTEX, nullptr);
    Database opened(database);
    CheckSqlite(result, database, file);
    sqlite3_busy_timeout(database, LockTimeout);
    if (deadline)
        sqlite3_progress_handler(
            database, 10000, [](void* deadline) -> int { return static_cast<StopDeadline*>(deadline)->HasPassed(); },
            deadline);
    return opened;
}

void Run(const Database& database, const char* sql, const std::function<void(std::string)>& useText = {})
{
    const auto read = [](void* use, int, char** texts, char**) {
        if (const auto& useText = *static_cast<const std::function<void(std::string)>*>(use); useText && texts[0])
            useText(texts[0]);
        return 0;
    };
    CheckSqlite(
        sqlite3_exec(database.get(), sql, read, const_cast<std::function<void(std::string)>*>(&useText), nullptr),
        database.get());
}

// Copies a snapshot, while others go on writing.
void CopyAll(const Database& from, const Database& to, StopDeadline& deadline)
{
    Run(from, "BEGIN; SELECT count(*) FROM sqlite_master"); // begins the snapshot
    sqlite3_backup* backup = sqlite3_backup_init(to.get(), "main", from.get(), "main");
    int result = backup ? SQLITE_OK : sqlite3_errcode(to.get());
    while (result == SQLITE_OK && !deadline.HasPassed())
        result = sqlite3_backup_step(backup, PagesPerStep);
    sqlite3_backup_finish(backup);
    if (result != SQLITE_DONE)
        CheckSqlite(result == SQLITE_OK ? SQLITE_INTERRUPT : result, to.get());
}

std::string GetToday()
{
    return fmt::format("{:%Y-%m-%d}", fmt::gmtime(Clock::Get().GetUtcNow()));
}

// A backup must leave disk space for the players' saves.
void CheckFreeSpace(const fs::path& folder, std::uintmax_t size)
{
    if (const auto available = fs::space(folder).available; available < 2 * size)
        throw DiskFull(fmt::format("{}: only {} MB of disk space are free", folder.string(), available >> 20));
}

std::vector<std::string> FindProblems(const fs::path& file, StopDeadline* deadline = nullptr)
{
    std::vector<std::string> problems;
    if (!fs::exists(file))
        return {"file not found"};
    try {
        const Database database = Open(file, SQLITE_OPEN_READWRITE, deadline);
        Run(database, "SELECT count(*) FROM sqlite_master WHERE name IN ('document', 'field')",
            [&](std::string tables) {
                if (tables != "2")
                    problems.emplace_back("doesn't contain a world");
            });
        Run(database, "PRAGMA integrity_check(10)", [&](std::string text) {
            if (text != "ok")
                problems.push_back(std::move(text));
        });
    } catch (const WorldUnreadable& error) {
        problems.emplace_back(error.what());
    }
    return problems;
}

} // namespace

std::vector<std::string> CheckWorldFile(const fs::path& file)
{
    return FindProblems(file);
}

std::vector<std::string> FindUnreadableDocuments(const fs::path& file)
{
    std::vector<std::string> unreadable;
    const auto add = [](void* list, int, char** columns, char**) {
        try {
            ReadValue(columns[1] ? columns[1] : "");
        } catch (const ValueUnreadable&) {
            static_cast<std::vector<std::string>*>(list)->emplace_back(columns[0]);
        }
        return 0;
    };
    const Database database = Open(file, SQLITE_OPEN_READWRITE);
    sqlite3_exec(database.get(),
                 "SELECT collection || ' ' || document.name, value FROM document JOIN field ON document = document.id",
                 add, &unreadable, nullptr);
    unreadable.erase(std::ranges::unique(unreadable).begin(), unreadable.end());
    return unreadable;
}

WorldBackups::WorldBackups(fs::path world) : m_world(std::move(world)), m_folder(m_world.parent_path() / "copies") {}

std::vector<WorldBackups::Backup> WorldBackups::List() const
{
    std::vector<Backup> backups;
    std::error_code missing;
    for (const fs::directory_entry& entry : fs::directory_iterator(m_folder, missing)) {
        const std::string name = entry.path().filename();
        int number = 0, year = 0, month = 0, day = 0, end = 0;
        if (std::sscanf(name.c_str(), "%d-%4d-%2d-%2d.db%n", &number, &year, &month, &day, &end) == 4 &&
            end == static_cast<int>(name.size()))
            backups.push_back({entry.path(), number, fmt::format("{:04}-{:02}-{:02}", year, month, day)});
    }
    std::ranges::sort(backups, std::greater(), &Backup::number);
    return backups;
}

std::optional<WorldBackups::Backup> WorldBackups::FindIntact() const
{
    for (Backup& backup : List())
        try {
            if (CheckWorldFile(backup.file).empty())
                return std::move(backup);
        } catch (const StoreError& error) { // try the next one
            LogProblem(error.what());
        }
    return std::nullopt;
}

WorldBackups::Backup WorldBackups::Make(std::stop_token stop) const
{
    MakePrivateFolder(m_folder);
    const FileLock lock(m_folder);
    CheckFreeSpace(m_folder, fs::file_size(m_world));
    const fs::path draft = m_folder / "draft";
    fs::remove(draft); // of a process that was killed
    StopDeadline deadline(std::move(stop));
    try {
        const Database copy = Open(draft, SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE);
        CopyAll(Open(m_world, SQLITE_OPEN_READWRITE), copy, deadline);
        Run(copy, "PRAGMA journal_mode = DELETE"); // one file, without others beside it
        if (const auto problems = FindProblems(draft, &deadline); !problems.empty())
            throw WorldUnreadable(fmt::format("{} is damaged: {}", m_world.string(), problems.front()));
    } catch (...) {
        fs::remove(draft);
        throw;
    }
    std::vector<Backup> backups = List();
    Backup made;
    made.number = backups.empty() ? 1 : backups.front().number + 1;
    made.day = GetToday();
    made.file = m_folder / fmt::format("{:04}-{}.db", made.number, made.day);
    fs::rename(draft, made.file);
    SyncFolder(m_folder);
    for (size_t old = MaxBackups - 1; old < backups.size(); ++old)
        fs::remove(backups[old].file);
    return made;
}

void WorldBackups::MakeDaily(std::stop_token stop) const
try {
    const std::vector<Backup> backups = List();
    const bool isFromToday = !backups.empty() && backups.front().day == GetToday();
    std::error_code isMissing;
    // The first backup of a new world is nearly empty, so another one follows on the same day.
    if (isFromToday && fs::file_size(m_world, isMissing) <= 2 * fs::file_size(backups.front().file, isMissing))
        return;
    Make(stop);
} catch (const std::exception& error) {
    if (!stop.stop_requested()) // else it is made the next time
        LogProblem(fmt::format("The daily backup failed: {}", error.what()));
}

std::unique_ptr<FileLock> WorldBackups::TryLockMaintenance() const
{
    return FileLock::Try(m_world.string() + ".lock");
}

void WorldBackups::Restore(const fs::path& backup) const
{
    const auto maintenanceLock = TryLockMaintenance();
    if (!maintenanceLock)
        throw StoreError("this world is in use; stop its server or close the game first");
    MakePrivateFolder(m_folder);
    const FileLock lock(m_folder);
    Replace(backup);
}

void WorldBackups::Repair(const fs::path& backup) const
{
    MakePrivateFolder(m_folder);
    const FileLock lock(m_folder);
    if (!CheckWorldFile(m_world).empty())
        Replace(backup);
}

// Operators can look up in it what the backup lacks.
void WorldBackups::SaveReplacedWorld() const
{
    int number = 1;
    while (fs::exists(m_folder / fmt::format("replaced-{}.db", number)))
        ++number;
    const auto getTarget = [&](const char* suffix) {
        return m_folder / fmt::format("replaced-{}.db{}", number, suffix);
    };
    try {
        for (const char* suffix : {"", "-wal"})
            if (fs::exists(m_world.string() + suffix))
                fs::copy_file(m_world.string() + suffix, getTarget(suffix));
    } catch (const fs::filesystem_error& error) {
        for (const char* suffix : {"", "-wal"})
            fs::remove(getTarget(suffix));
        ThrowFileError(error.code().value(), error.what());
    }
}

// Changes the content of the same file through SQLite: processes that have it open see that like any other change.
void WorldBackups::Replace(const fs::path& backup) const
{
    SaveReplacedWorld();
    const Database world = Open(m_world, SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE);
    sqlite3_db_config(world.get(), SQLITE_DBCONFIG_RESET_DATABASE, 1, nullptr); // works on damaged files, too
    Run(world, "VACUUM");
    sqlite3_db_config(world.get(), SQLITE_DBCONFIG_RESET_DATABASE, 0, nullptr);
    StopDeadline never({});
    if (!backup.empty())
        CopyAll(Open(backup, SQLITE_OPEN_READONLY), world, never);
}

} // namespace lantern
