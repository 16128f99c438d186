// Arena entries: the teams that players save for asynchronous duels, and the search for opponents by rating.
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

    // Saves the player's own entry, with team and rating.
    Task<> SaveAsync(BattleType arena, bool bBlock = true);

    // Random entries, which can include the player's own, with a rating from `gap` below the player's to a fifth of
    // that above it, or in the top tier the whole `gap`.
    Task<std::vector<Document>> QueryByRatingAsync(BattleType arena, int gap);

    // A player's entry in the arena of `server`, or in the global arena if there is none. NONE: the player's own
    // server.
    Task<std::optional<Document>> GetUserAsync(std::string userId, ServerType server);

    DocumentReference GetOwnDocument(BattleType arena) const;

private:
    Document BuildEntry(BattleType arena) const;

    CloudStoreService& m_cloud;
};

} // namespace lantern
