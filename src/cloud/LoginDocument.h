// The operators' document that every client reads at the start: which versions may play, and what is closed.
#pragma once

#include "engine/documents/Document.h"

namespace lantern {

class ServerConfig;

// Takes over the switches. False when this version of the game is too old to play. Throws when a version can't be read.
bool ReadLoginDocument(const Document& login, ServerConfig& config);

} // namespace lantern
