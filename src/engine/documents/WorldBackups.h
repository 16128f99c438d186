// Backups of a world's file in a folder beside it: one for each day on which the world is in use, checked after
// writing. The newest few are kept.
//
//     WorldBackups backups(GetWorldFile());
//     backups.Make();                       // now; players needn't wait for it
//     if (const auto backup = backups.FindIntact())
//         backups.Restore(backup->file);
#pragma once

#include "engine/device/FileLock.h"

#include <filesystem>
#include <memory>
#include <optional>
#include <stop_token>
#include <string>
#include <vector>

namespace lantern {

class WorldBackups
{
public:
    explicit WorldBackups(std::filesystem::path world);

    struct Backup
    {
        std::filesystem::path file;
        int number = 0;  // the highest is the newest, whatever the clocks said
        std::string day; // 2027-01-15
    };
    std::vector<Backup> List() const;         // the newest first
    std::optional<Backup> FindIntact() const; // the newest that can be read

    // Throws when the disk has no room to spare or the world is damaged, and leaves no partial backup. After a stop
    // request it goes on for two seconds, in which most backups are completed.
    Backup Make(std::stop_token stop = {}) const;
    // The same if today has no backup yet. Errors go to the log.
    void MakeDaily(std::stop_token stop) const;

    // Replaces the world by a backup, and keeps the old one beside the backups. Throws while the world is in use.
    void Restore(const std::filesystem::path& copy) const;
    // Like Restore, but only when the world is damaged, and even while other processes use it: they go on with the
    // copy. An empty path starts a new world. Close all stores of this process first.
    void Repair(const std::filesystem::path& copy) const;

    // The lock of the process that maintains the world; none while another process has it. Since some process has it
    // whenever the world is in use, it also keeps a restore from running then.
    std::unique_ptr<FileLock> TryLockMaintenance() const;

private:
    void Keep() const;
    void Replace(const std::filesystem::path& copy) const;

    const std::filesystem::path m_world;
    const std::filesystem::path m_folder;
};

// The faults in the structure of a world or of a backup. Throws when it can't be checked now.
std::vector<std::string> CheckWorldFile(const std::filesystem::path& file);
// Documents with a value that can't be read, as "COLLECTION DOCUMENT".
std::vector<std::string> FindUnreadableDocuments(const std::filesystem::path& file);

} // namespace lantern
