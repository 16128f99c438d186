// What the bots of a world do in its documents. See WorldBots.
#pragma once

#include "engine/documents/WorldDefinition.h"

namespace lantern {

// Adds the bots to a server when its first player comes, with their arena entries and guilds. False when they are there
// already.
bool EnsureServerBots(DocumentTransaction& documents, const DocumentReference& newcomer);

// What the bots have done since the last maintenance: guild visits, chat messages, answers to players who want to join.
MaintenanceSteps SimulateBots(DocumentReader& documents, UtcTime now);

} // namespace lantern
