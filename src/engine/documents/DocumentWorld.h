// What the document store must be told about the game whose documents it keeps.
#pragma once

#include "engine/documents/Credential.h"
#include "engine/documents/DocumentRules.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <random>
#include <string>
#include <vector>

namespace lantern {

// A field that queries may ask for: {"7Guild*", "Rating_*.Rating"}. A star stands for any letters; in a path only its
// first part may hold one.
struct DocumentIndex
{
    std::string collection;
    std::string path;
};

struct DocumentWorld
{
    std::vector<DocumentIndex> indexes;
    std::shared_ptr<const DocumentRules> rules; // without them nobody may do anything

    // The world's own work, with every right: once when it is made, and every ten minutes while it is in use, in one of
    // the games that share it.
    std::function<void(DocumentTransaction&)> found;
    std::function<void(DocumentTransaction&)> tend;

    IdentityCheck webIdentityCheck; // without it, sign-ins with a web account are refused

    uint64_t seed = std::random_device()(); // for queries that pick at random
};

} // namespace lantern
