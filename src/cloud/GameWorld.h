// The world that all players share, as the document store must know it.
#pragma once

#include "engine/documents/DocumentStore.h"

#include <filesystem>
#include <memory>

namespace lantern {

WorldDefinition MakeGameWorld();
WorldDefinition MakeWorldWithoutBots(); // the same without its people, for tests and measurements
std::filesystem::path GetWorldFile();   // throws when the world is at home elsewhere

// The world that the command line names, in its file or behind its service.
std::unique_ptr<DocumentStore> OpenWorldStore(WorldDefinition world);
// Where a player's keys to that world are kept: no world gets to see those of another one.
std::filesystem::path GetAccountFolder();

} // namespace lantern
