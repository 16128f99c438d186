// The fields of players' documents that others read: other players, rankings, guilds and the access rules.
#pragma once

#include "core/BattleTypes.h"
#include "engine/documents/Document.h"

#include <string>

namespace lantern {

// The names are stored and can't change.
namespace PlayerField {
inline constexpr const char* UserId = "AAUID"; // also in a player's other documents, and in lists of players

inline constexpr const char* Profile = "AAUserData"; // a map with:
inline constexpr const char* NickName = "NickName";
inline constexpr const char* Level = "Level";
inline constexpr const char* StageBest = "StageBest";
inline constexpr const char* ProfileId = "ProfileID";
inline constexpr const char* CostumeId = "CostumeID";
inline constexpr const char* DeckIndex = "DeckID";

inline constexpr const char* Guild = "Guild"; // a map with:
inline constexpr const char* GuildName = "GuildName";
inline constexpr const char* JoinState = "JoinState";

inline constexpr const char* Decks = "CharDeck";
inline constexpr const char* Heroes = "Char";
inline constexpr const char* Dungeons = "Dungeon"; // a map for each, with:
inline constexpr const char* FirstValue = "VN0";   // in arenas the rating, against bosses the highest damage
} // namespace PlayerField

std::string GetNickName(const Document& player);
std::string GetGuildName(const Document& player);                  // also while a request to join is pending
const Value* FindRating(const Document& player, BattleType arena); // none before the first match

} // namespace lantern
