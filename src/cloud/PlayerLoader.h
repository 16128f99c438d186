// Loads the player after sign-in: fills the records from the document, enters the lobby, and ends interrupted battles.
#pragma once

#include "engine/async/Task.h"

namespace lantern {

class CloudStoreService;

// Requires records that are set to a new player, with the account and the server.
Task<> EnterGame(CloudStoreService& cloud);

} // namespace lantern
