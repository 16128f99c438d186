// What the people of a world do in its documents. See WorldBots.
#pragma once

#include "engine/documents/WorldDefinition.h"

namespace lantern {

// They come to a server together with its first player: leave their parties in its arenas and have their guilds there.
// False when they were there before.
bool EnsureServerBots(DocumentTransaction& documents, const DocumentReference& newcomer);

// What they have done since the last time: something for their guilds, a word in the chat, an answer to whoever wants
// to join them.
MaintenanceSteps SimulateBots(DocumentReader& documents, UtcTime now);

} // namespace lantern
