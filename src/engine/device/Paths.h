// The folders of the game: its assets, the player's profile and the local world. And safe ways to write files.
#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

namespace lantern {

struct Paths
{
    static Paths& Get();

    std::filesystem::path assets;  // beside the program; read-only
    std::filesystem::path profile; // settings and account; created on first use, readable by its owner only
    std::filesystem::path world;   // the documents that all players share
    std::string worldAddress;      // of a server, which replaces the local world; empty: none
    int worldTimeout = 20;         // seconds without an answer of the server until the game reports an outage

private:
    Paths();
};

// Creates a folder and its parents, accessible to the owner only.
void MakePrivateFolder(const std::filesystem::path& folder);

// fsync: renamed, linked and new files of this folder survive a power cut once this returns.
void SyncFolder(const std::filesystem::path& folder);

// Replaces a file atomically: readers see the old content or the new one. Throws std::system_error if that fails.
// Surviving a power cut takes some milliseconds.
void ReplaceFile(const std::filesystem::path& file, std::string_view content, bool survivesPowerCut = true);

// None if the file is missing or unreadable.
std::optional<std::string> ReadFile(const std::filesystem::path& file);

} // namespace lantern
