// Runs beside WorldMaintenance: adds the bots of WorldBots.h to the world's documents, and simulates their activity.
#pragma once

#include "engine/documents/WorldDefinition.h"

namespace lantern {

// Adds the bots to a server, with their arena entries and guilds, when its first player joins. False when it has them
// already.
bool EnsureServerBots(DocumentTransaction& documents, const DocumentReference& newcomer);

// Activity since the last maintenance: guild visits, chat messages, and answers to requests to join a guild.
MaintenanceSteps SimulateBots(DocumentReader& documents, UtcTime now);

} // namespace lantern
