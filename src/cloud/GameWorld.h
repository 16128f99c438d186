// The world that all players share, as the document store must know it.
#pragma once

#include "engine/documents/DocumentStore.h"

#include <filesystem>
#include <memory>

namespace lantern {

WorldDefinition MakeGameWorld();
WorldDefinition MakeWorldWithoutBots(); // for tests and measurements
std::filesystem::path GetWorldFile();   // throws for a remote world

// The world that the command line names, in its file or behind its service.
std::unique_ptr<DocumentStore> OpenWorldStore(WorldDefinition world);
// Keeps the player's keys to that world. Each world has its own, so that none can use those of another one.
std::filesystem::path GetAccountFolder();

} // namespace lantern
