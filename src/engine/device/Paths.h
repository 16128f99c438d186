// The three places that the game reads or writes: what it ships, one player's own things, and the shared documents.
#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

namespace lantern {

struct Paths
{
    static Paths& Get();

    std::filesystem::path assets;  // stands beside the program; never written
    std::filesystem::path profile; // settings and account; made on first use, readable by its owner only
    std::filesystem::path world;   // the documents that all players share
    std::string worldAddress;      // of a service that has them instead; empty: they are in the folder
    int worldTimeout = 20;         // seconds without an answer from it until the game reports an outage

private:
    Paths();
};

// Makes a folder and those above it. What others may not read belongs into one of these.
void MakePrivateFolder(const std::filesystem::path& folder);

// fsync: what was renamed, linked or made in this folder outlasts a power cut once this returns.
void SyncFolder(const std::filesystem::path& folder);

// Replaces a file atomically: readers see the old content or the new one. Throws std::system_error when the disk
// refuses. Outlasting a power cut takes some milliseconds.
void ReplaceFile(const std::filesystem::path& file, std::string_view content, bool outlastsPowerCut = true);

// None when there is no such file or it can't be read.
std::optional<std::string> ReadFile(const std::filesystem::path& file);

} // namespace lantern
