// The world that all players share, as the document store must know it.
#pragma once

#include "engine/documents/DocumentWorld.h"

#include <filesystem>

namespace lantern {

// For DocumentStore: `DocumentStore store(GetWorldFile(), MakeGameWorld());`
DocumentWorld MakeGameWorld();
DocumentWorld MakeEmptyWorld(); // the same without its people, for tests and measurements
std::filesystem::path GetWorldFile();

} // namespace lantern
