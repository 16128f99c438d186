#include "cloud/ArenaEntries.h"

#include "cloud/CloudStoreService.h"
#include "cloud/Collections.h"
#include "core/constants/Party.h"
#include "core/constants/Social.h"
#include "features/arena/ArenaUserEntry.h"
#include "features/dungeons/DungeonDataSet.h"
#include "features/pets/PetCollection.h"
#include "player/PlayerFields.h"
#include "player/PlayerProfile.h"
#include "player/shared/DocumentFields.h"

#include <cmath>
#include <fmt/format.h>

namespace lantern {

namespace {

constexpr std::size_t OpponentLimit = 20;

Document BuildTeam(const std::vector<ArenaUserCharEntry>& team)
{
    Document slots;
    for (int slot = 0; slot < GameConstants::DeckSlotCount; ++slot) {
        ArenaUserCharEntry hero = slot < std::ssize(team) ? team[slot] : ArenaUserCharEntry();
        if (hero.GetCharId() == 0)
            for (const StatType stat : EnumMembers<StatType>())
                hero.SetStat(stat, 1);
        DocumentFields fields = DocumentFields::Writer(slots.Map(std::to_string(slot)));
        hero.VisitFields(fields);
    }
    return slots;
}

} // namespace

DocumentReference ArenaEntries::GetOwnDocument(BattleType arena) const
{
    return GetArenaTeam(arena, m_cloud.Player().Profile().GetUserId(), m_cloud.GetServer());
}

Document ArenaEntries::BuildEntry(BattleType arena) const
{
    const PlayerData& player = m_cloud.Player();
    Document entry{{ArenaField::NickName, player.Profile().GetNickName()},
                   {ArenaField::Rating, player.Dungeons().GetDungeonRecord(arena).GetValue(0)},
                   {ArenaField::PetId, player.Pets().GetEquippedPetId()},
                   {PlayerField::UserId, player.Profile().GetUserId()}};
    if (arena == BattleType::ARENA) {
        entry.Set(ArenaField::Team, BuildTeam(player.Host().GetTeam(std::nullopt)));
        return entry;
    }
    entry.Set(ArenaField::Level, player.Profile().GetLevel());
    entry.Set(ArenaField::Server, ToInt(player.GetServerType()));
    for (int deck = 0; deck < GameConstants::ArenaDeckCount; ++deck)
        entry.Set(ArenaField::Team + std::to_string(deck), BuildTeam(player.Host().GetTeam(deck)));
    return entry;
}

// In one transaction with the player's own document, since the access rules compare the ratings.
Task<> ArenaEntries::SaveAsync(BattleType arena, bool bBlock)
{
    co_await m_cloud.Saves().AwaitReversibleWriteAsync();
    const auto write = [document = GetOwnDocument(arena), entry = BuildEntry(arena)](DocumentTransaction& documents) {
        documents.Merge(document, entry);
        return true;
    };
    co_await m_cloud.WriteUserAsync({.kind = NetworkOpKind::SaveArenaDB, .writeOthers = write}, bBlock);
}

// The result may include the own entry.
Task<std::vector<Document>> ArenaEntries::QueryByRatingAsync(BattleType arena, int gap)
{
    const DungeonDataSet& dungeons = m_cloud.Player().Dungeons();
    const double rating = dungeons.GetDungeonRecord(arena).GetValue(0);
    const int tier = arena == BattleType::ARENA ? dungeons.GetArenaTier() : dungeons.GetGlobalArenaTier();
    const double gapAbove = tier < GameConstants::TopTier ? std::nearbyint(static_cast<float>(gap) * 0.2f) : gap;
    const auto query = DocumentQuery(GetOwnDocument(arena).collection, ArenaField::Rating)
                           .Above(rating - gap)
                           .Below(rating + gapAbove)
                           .Limit(OpponentLimit);
    std::vector<Document> entries;
    for (DocumentSnapshot& found :
         co_await m_cloud.Requests().Run(NetworkOpKind::SaveArenaDB, m_cloud.Store().Query(query), false))
        entries.push_back(std::move(found.data));
    co_return entries;
}

Task<std::optional<Document>> ArenaEntries::GetUserAsync(std::string userId, ServerType server)
{
    server = m_cloud.GetServer(server);
    auto entry = co_await m_cloud.GetDocumentAsync(NetworkOpKind::GetArenaUserInfo,
                                                   GetArenaTeam(BattleType::ARENA, userId, server));
    if (entry)
        co_return entry;
    // Some players take part only in the global arena.
    co_return co_await m_cloud.GetDocumentAsync(NetworkOpKind::GetArenaUserInfo,
                                                GetArenaTeam(BattleType::ARENA_GLOBAL, userId, server));
}

} // namespace lantern
