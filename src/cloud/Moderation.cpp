#include "cloud/Moderation.h"

#include "cloud/Collections.h"
#include "features/arena/ArenaUserEntry.h"
#include "player/PlayerFields.h"

#include <algorithm>

namespace lantern {

namespace {

std::vector<ServerType> FindServers(DocumentReader& documents, const std::string& userId)
{
    std::vector<ServerType> servers;
    for (const ServerType server : EnumMembers<ServerType>())
        if (documents.Get({OfServer(Collections::User, server), userId}, {PlayerField::UserId}).exists)
            servers.push_back(server);
    return servers;
}

// Opponents are found by the rating of their teams, which is that of the player's own document.
void SetRating(DocumentTransaction& documents, const std::string& userId, ServerType server, BattleType arena,
               bool bBlocked)
{
    const DocumentReference team = GetArenaTeam(arena, userId, server);
    if (!documents.Get(team, {PlayerField::UserId}).exists)
        return;
    const Document user = documents.Get({OfServer(Collections::User, server), userId}, {PlayerField::Dungeons}).data;
    const Value* rating = FindRating(user, arena);
    documents.Merge(team, {{ArenaField::Rating, bBlocked || !rating ? DeleteField : *rating}});
}

} // namespace

bool HasBlockField(const Document& user)
{
    return std::ranges::any_of(BlockFields, [&](const std::string& field) { return user.Has(field); });
}

bool SetBlocked(DocumentTransaction& documents, const std::string& userId, bool bBlocked)
{
    const std::vector<ServerType> servers = FindServers(documents, userId);
    for (const ServerType server : servers) {
        documents.Merge({OfServer(Collections::User, server), userId},
                        bBlocked ? Document{{"Block", true}}
                                 : Document{{"Block", DeleteField}, {"block", DeleteField}});
        SetRating(documents, userId, server, BattleType::ARENA, bBlocked);
        SetRating(documents, userId, server, BattleType::ARENA_GLOBAL, bBlocked);
    }
    return !servers.empty();
}

bool SetChatBan(DocumentTransaction& documents, const std::string& userId, int lastDay)
{
    const std::vector<ServerType> servers = FindServers(documents, userId);
    for (const ServerType server : servers)
        documents.Merge({OfServer(Collections::User, server), userId},
                        {{ChatBanField, lastDay == 0 ? DeleteField : Value(lastDay)}});
    return !servers.empty();
}

} // namespace lantern
