// The operators' document that every client reads at the start: supported versions, and closed features.
#pragma once

#include "engine/documents/Document.h"

namespace lantern {

class ServerConfig;

// Updates the switches in `config`. False when the game is closed or this version is too old. Throws when a version is
// malformed.
bool ReadLoginDocument(const Document& login, ServerConfig& config);

} // namespace lantern
