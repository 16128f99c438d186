// Change notifications between the processes that share a world, for documents that clients subscribe to.
#pragma once

#include "engine/documents/Sql.h"
#include "engine/documents/WorldDefinition.h"

#include <optional>
#include <span>
#include <vector>

namespace lantern {

class ChangeNotifications
{
public:
    ChangeNotifications(Sql& sql, const WorldDefinition& world) : m_sql(sql), m_watched(world.watched) {}

    bool IsWatched(const DocumentReference& document) const;

    void Announce(std::span<const DocumentChange> changes); // once the running transaction is done
    bool HasAnnounced() const { return m_hasAnnounced; }    // whether there was anything to announce
    // What others have announced since the last call. Nullopt: any document may have changed.
    std::optional<std::vector<DocumentReference>> TakeChanges() const;

private:
    Sql& m_sql;
    const std::vector<DocumentReference> m_watched;
    bool m_hasAnnounced = false;
};

} // namespace lantern
