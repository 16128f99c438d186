// Somebody with an ordinary account and a changed game. He knows the documents and their names, and writes what he
// likes through the store, as every game does: into a file or to a service, it is all the same to him.
#pragma once

#include "engine/documents/DocumentStore.h"

#include <string>
#include <vector>

namespace lantern {

// Whom he finds there: a player with a nickname, who is the master of a guild that takes everybody, and has said
// something in the chat.
struct ForbiddenWriteTargets
{
    std::string intruder; // his own user id; he plays on KOR1 and has no nickname
    std::string victim;
    std::string victimName;
    std::string guild;
    std::string chatLine; // the victim's, in the channel ENGLISH
};

// Tries everything, each attempt by itself, and tells which of them went in.
std::vector<std::string> TryForbiddenWrites(DocumentStore& store, const ForbiddenWriteTargets& scene);

} // namespace lantern
