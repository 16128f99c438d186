// Daily backups of a world's file, in a folder beside it. They are verified, and the newest few are kept.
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
        int number = 0;  // the highest is the newest; dates may be wrong
        std::string day; // 2027-01-15
    };
    std::vector<Backup> List() const;         // the newest first
    std::optional<Backup> FindIntact() const; // the newest that can be read

    // Throws if the disk is nearly full or the world is damaged, and leaves no partial backup. After a stop request it
    // goes on for two seconds, in which most backups are completed.
    Backup Make(std::stop_token stop = {}) const;
    // The same if today has no backup yet. Errors go to the log.
    void MakeDaily(std::stop_token stop) const;

    // Replaces the world by a backup, and keeps the old one beside the backups. Throws while the world is in use.
    void Restore(const std::filesystem::path& backup) const;
    // Like Restore, but only if the world is damaged, and even while other processes use it: they go on with the
    // restored one. An empty path starts a new world. Close all stores of this process first.
    void Repair(const std::filesystem::path& backup) const;

    // The lock of the process that maintains the world; none while another process has it. Some process has it whenever
    // the world is in use, so it also prevents a restore then.
    std::unique_ptr<FileLock> TryLockMaintenance() const;

private:
    void SaveReplacedWorld() const;
    void Replace(const std::filesystem::path& backup) const;

    const std::filesystem::path m_world;
    const std::filesystem::path m_folder;
};

// The faults in the structure of a world or of a backup. Throws when it can't be checked now.
std::vector<std::string> CheckWorldFile(const std::filesystem::path& file);
// Documents with a value that can't be read, as "COLLECTION DOCUMENT".
std::vector<std::string> FindUnreadableDocuments(const std::filesystem::path& file);

} // namespace lantern
