// The operators' document that every client reads at the start: supported versions, and closed features.
#pragma once

#include "cloud/Collections.h"

namespace lantern {

class ServerConfig;

inline const DocumentReference LoginDocument{std::string(Collections::Login), "Data"};

// Names of its fields. They are stored and can't change.
namespace LoginField {
inline constexpr const char* LowestVersion = "Google";
inline constexpr const char* ReviewedVersion = "Review";
inline constexpr const char* ClosedParts = "ServerBlock"; // a map of texts for players by ServerConfigKind
inline constexpr const char* PracticeShop = "PracticeShop";
} // namespace LoginField

// Updates the switches in `config`. False when the game is closed or this version is too old. Throws when a version is
// malformed.
bool ReadLoginDocument(const Document& login, ServerConfig& config);

} // namespace lantern
