/*
 * Collects the outcome of calls and prints them as a row of a table. Count files a fine reply
 * under its response time and any other under one of three error counters, so the answers and
 * percentiles cover successful calls alone. Add merges the statistics of one source into another,
 * and PrintHead writes the headings for the rows of Print.
 */
#include "CallStatistics.h"

#include <algorithm>
#include <fmt/format.h>

namespace lantern {

void CallStatistics::Count(const WorldConnection::Reply& reply, double milliseconds)
{
    if (reply.IsFine()) {
        responseTimes.push_back(milliseconds);
        return;
    }
    lastError = reply.GetProblem();
    // What is neither refused nor busy counts as an error, including calls that got no answer.
    if (reply.answer.outcome() == wire::Answer::REFUSED)
        ++refused;
    else if (reply.answer.outcome() == wire::Answer::BUSY)
        ++busy;
    else
        ++errors;
}

void CallStatistics::Add(const CallStatistics& other)
{
    responseTimes.insert(responseTimes.end(), other.responseTimes.begin(), other.responseTimes.end());
    refused += other.refused;
    busy += other.busy;
    errors += other.errors;
    conflicts += other.conflicts;
    // An empty text must not erase a problem noted earlier.
    if (!other.lastError.empty())
        lastError = other.lastError;
}

void CallStatistics::PrintHead()
{
    fmt::print("{:12}{:>10}{:>10}{:>10}{:>10}{:>10}{:>9}{:>9}{:>9}{:>11}{:>9}\n", "", "answers", "a second", "p50 ms",
               "p99 ms", "max ms", "refused", "busy", "errors", "conflicts", "skipped");
}

void CallStatistics::Print(const std::string& name, double seconds)
{
    // Percentiles are read by position, so the times must be in order.
    std::ranges::sort(responseTimes);
    // The position is rounded down: of 5 times, p99 takes position 3.96, thus the fourth, and a
    // fraction of 1 the last. Without times there is no position, and 0 is shown.
    const auto getPercentile = [this](double fraction) {
        return responseTimes.empty()
                   ? 0
                   : responseTimes[static_cast<size_t>(fraction * static_cast<double>(responseTimes.size() - 1))];
    };
    fmt::print("{:12}{:>10}{:>10.0f}{:>10.1f}{:>10.1f}{:>10.1f}{:>9}{:>9}{:>9}{:>11}{:>9}\n", name,
               responseTimes.size(), static_cast<double>(responseTimes.size()) / seconds, getPercentile(0.5),
               getPercentile(0.99), getPercentile(1), refused, busy, errors, conflicts, skipped);
    if (!lastError.empty())
        fmt::print("            {}\n", lastError);
    std::fflush(stdout);
}

} // namespace lantern
