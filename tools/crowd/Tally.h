// How a world answered calls of one kind.
#pragma once

#include "net/WorldConnection.h"

#include <string>
#include <vector>

namespace lantern {

struct Tally
{
    void Count(const WorldConnection::Reply& reply, double milliseconds);
    void Add(const Tally& other);
    void Print(const std::string& what, double seconds);
    static void PrintHead();

    std::vector<double> answers; // milliseconds
    int refused = 0;             // by a rule
    int busy = 0;                // asked for too much
    int faults = 0;              // no answer, or none of use
    int conflicts = 0;           // writes that came too late
    int skipped = 0;             // not sent, since all players still waited for answers
    std::string lastProblem;
};

} // namespace lantern
