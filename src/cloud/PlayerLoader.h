// Loads the player after the sign-in: fills the records from the document, settles what was interrupted, and enters the
// lobby.
#pragma once

#include "engine/async/Task.h"

namespace lantern {

class CloudStoreService;

// The account and the server are set, the records are a new player's.
Task<> EnterGame(CloudStoreService& cloud);

} // namespace lantern
