// Player files and presets, for the option --player of the game and the tools.
//
//     LoadPlayer(Player(), ReadPlayerFile(options.player)); // a path, or a preset: "starter", "late" or "grown"
//
// A file holds the player's document, as in a world, as editable JSON. Load the tables before.
#pragma once

#include "engine/documents/Document.h"

#include <string>

namespace lantern {

class PlayerData;

Document WritePlayer(PlayerData& player);
// Resets every record and loads the document; the account stays signed in. Throws a DocumentError that names the
// invalid field.
void LoadPlayer(PlayerData& player, const Document& document);

// Throws an ArgumentError for a file that is missing or invalid.
Document ReadPlayerFile(const std::string& name);
void WritePlayerFile(const std::string& name, PlayerData& player);

} // namespace lantern
