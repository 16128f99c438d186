// Names of the collections of shared documents. Some collections exist once for each server; some once for each of the
// two server groups: the first servers of all countries, and the second ones. The names are stored and can't change.
#pragma once

#include "core/AppTypes.h"
#include "core/BattleTypes.h"
#include "engine/documents/DocumentTransaction.h"

#include <string>
#include <string_view>

namespace lantern {

namespace Collections {
inline constexpr std::string_view World = "0World"; // the state of its maintenance
inline constexpr std::string_view Login = "1Login";
inline constexpr std::string_view User = "2User";                              // of a server
inline constexpr std::string_view NickName = "3NickName";                      // ids end with the server's suffix
inline constexpr std::string_view Arena = "4Arena";                            // of a server
inline constexpr std::string_view ArenaGlobal = "4ArenaGlobal";                // of a group
inline constexpr std::string_view Ranking = "5Ranking";                        // of a server
inline constexpr std::string_view RankingArenaGlobal = "5Ranking_ArenaGlobal"; // of a group
inline constexpr std::string_view Chat = "6Chat";
inline constexpr std::string_view SystemChat = "zz6Chat";
inline constexpr std::string_view Guild = "7Guild";                // of a group
inline constexpr std::string_view GuildRanking = "7Guild_Ranking"; // of a group
inline constexpr std::string_view GuildName = "8GuildName";
} // namespace Collections

// One server of each group.
inline constexpr ServerType ServerGroups[] = {ServerType::KOR1, ServerType::KOR2};

bool IsSecondServer(ServerType server);
std::string GetServerSuffix(ServerType server); // empty for the first Korean server, "_KOR2", "_EUR1" ...
std::string GetGroupSuffix(ServerType server);  // empty, or "2" for the second servers

std::string OfServer(std::string_view collection, ServerType server);
std::string OfGroup(std::string_view collection, ServerType server);

// The player's team in the arena of the server, or in the global arena of its group.
DocumentReference GetArenaTeam(BattleType arena, const std::string& userId, ServerType server);

// The form in which names of players and guilds are compared: two that differ only in capitals are the same.
std::string LowerName(std::string_view name);

} // namespace lantern
