// Opens the database of the shared world, and defines its indexes, access rules and maintenance.
#pragma once

#include "engine/documents/DocumentStore.h"

#include <filesystem>
#include <memory>

namespace lantern {

WorldDefinition MakeGameWorld();
WorldDefinition MakeWorldWithoutBots(); // for tests and measurements
std::filesystem::path GetWorldFile();   // throws for a remote world

// Opens the world that the command line names: a local file or a server.
std::unique_ptr<DocumentStore> OpenWorldStore(WorldDefinition world);
// Where the player's sign-in keys for that world are stored. Each world has its own, so that no server can use those of
// another one.
std::filesystem::path GetAccountFolder();

} // namespace lantern
