// Forbidden writes that a modified client with an ordinary account could try, to a local world or to a service.
#pragma once

#include "engine/documents/DocumentStore.h"

#include <string>
#include <vector>

namespace lantern {

// The victim has a nickname, is the master of a guild that everyone can join, and has posted in the chat.
struct ForbiddenWriteTargets
{
    std::string intruder; // user id of the modified client's player, who is on KOR1 and has no nickname
    std::string victim;
    std::string victimName;
    std::string guild;
    std::string chatLine; // the victim's, in the channel ENGLISH
};

// Tries each write in a transaction of its own. Returns those that were accepted.
std::vector<std::string> TryForbiddenWrites(DocumentStore& store, const ForbiddenWriteTargets& scene);

} // namespace lantern
