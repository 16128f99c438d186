// The way of a player who has signed in: from the document to the records, into the lobby, and what has to be put right
// there first.
#pragma once

#include "engine/async/Task.h"

namespace lantern {

class CloudStoreService;

// The account and the server are set, the records are a new player's.
Task<> EnterGame(CloudStoreService& cloud);

} // namespace lantern
