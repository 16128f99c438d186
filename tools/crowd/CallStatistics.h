// Statistics of the calls in a load test: response times and errors.
#pragma once

#include "net/WorldConnection.h"

#include <string>
#include <vector>

namespace lantern {

struct CallStatistics
{
    void Count(const WorldConnection::Reply& reply, double milliseconds);
    void Add(const CallStatistics& other);
    void Print(const std::string& name, double seconds);
    static void PrintHead();

    std::vector<double> responseTimes; // milliseconds
    int refused = 0;                   // by a rule
    int busy = 0;                      // asked for too much
    int errors = 0;                    // no answer, or an unusable one
    int conflicts = 0;                 // writes that came too late
    int skipped = 0;                   // not sent, since all players still waited for answers
    std::string lastError;
};

} // namespace lantern
