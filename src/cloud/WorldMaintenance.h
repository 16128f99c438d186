// Sets up a new world with what clients need to start, and maintains it, on the server or in the game itself offline:
// every ten minutes it updates the rankings and removes old chat messages and guild data. The access rules don't apply
// here.
#pragma once

#include "engine/documents/WorldDefinition.h"

namespace lantern {

inline constexpr size_t KeptMessages = 200; // of a channel; players see the newest 50

void InitializeWorld(DocumentTransaction& documents);
MaintenanceSteps MaintainWorld(DocumentReader& documents, UtcTime now);

} // namespace lantern
