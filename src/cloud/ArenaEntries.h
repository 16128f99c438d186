// The parties that players leave in the arenas, for others to fight.
#pragma once

#include "core/AppTypes.h"
#include "core/BattleTypes.h"
#include "engine/async/Task.h"
#include "engine/documents/DocumentTransaction.h"

#include <optional>
#include <string>
#include <vector>

namespace lantern {

class CloudStoreService;

class ArenaEntries
{
public:
    explicit ArenaEntries(CloudStoreService& cloud) : m_cloud(cloud) {}

    // The player's own, as it stands after a match.
    Task<> SaveAsync(BattleType arena, bool bBlock = true);

    // Some whose rating lies near the player's own: down to `gap` below it, and a fifth of that above it.
    Task<std::vector<Document>> QueryByRatingAsync(BattleType arena, int gap);

    // A player's entry in the server's arena, or else in that of all servers. NONE is the player's own server.
    Task<std::optional<Document>> GetUserAsync(std::string userId, ServerType server);

    DocumentReference GetOwnDocument(BattleType arena) const;

private:
    Document BuildEntry(BattleType arena) const;

    CloudStoreService& m_cloud;
};

} // namespace lantern
