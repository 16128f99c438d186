// What a world does by itself, with nobody's rights but its own: it begins with what a game needs to start, and every
// ten minutes it draws up the rankings and clears away old chat and what guilds no longer need.
#pragma once

#include "engine/documents/WorldDefinition.h"

namespace lantern {

inline constexpr size_t KeptMessages = 200; // of a channel; players see the newest 50

void InitializeWorld(DocumentTransaction& documents);
MaintenanceSteps MaintainWorld(DocumentReader& documents, UtcTime now);

} // namespace lantern
