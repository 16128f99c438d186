// Players as files: what the option --player of the game and of every tool takes.
//
//     LoadPlayer(Player(), ReadPlayerFile(options.player)); // a file's name, "starter", "late" or "grown"
//
// The file holds the player's document as it stands in a world, as JSON text that one can edit. The tables have to be
// loaded before.
#pragma once

#include "engine/documents/Document.h"

#include <string>

namespace lantern {

class PlayerData;

Document WritePlayer(PlayerData& player);
// Every record anew from the document. The account stays the one that is signed in. Throws a DocumentError that says
// where the document is wrong.
void LoadPlayer(PlayerData& player, const Document& document);

// Throws an ArgumentError, fit to be shown, when there is no such player.
Document ReadPlayerFile(const std::string& name);
void WritePlayerFile(const std::string& name, PlayerData& player);

} // namespace lantern
