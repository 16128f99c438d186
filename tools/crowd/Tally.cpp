#include "Tally.h"

#include <algorithm>
#include <fmt/format.h>

namespace lantern {

void Tally::Count(const WorldConnection::Reply& reply, double milliseconds)
{
    if (reply.IsFine()) {
        answers.push_back(milliseconds);
        return;
    }
    lastProblem = reply.GetProblem();
    if (reply.answer.outcome() == wire::Answer::REFUSED)
        ++refused;
    else if (reply.answer.outcome() == wire::Answer::BUSY)
        ++busy;
    else
        ++faults;
}

void Tally::Add(const Tally& other)
{
    answers.insert(answers.end(), other.answers.begin(), other.answers.end());
    refused += other.refused;
    busy += other.busy;
    faults += other.faults;
    conflicts += other.conflicts;
    if (!other.lastProblem.empty())
        lastProblem = other.lastProblem;
}

void Tally::PrintHead()
{
    fmt::print("{:12}{:>10}{:>10}{:>10}{:>10}{:>10}{:>9}{:>9}{:>9}{:>11}{:>9}\n", "", "answers", "a second", "p50 ms",
               "p99 ms", "max ms", "refused", "busy", "faults", "conflicts", "skipped");
}

void Tally::Print(const std::string& what, double seconds)
{
    std::ranges::sort(answers);
    const auto getPart = [this](double part) {
        return answers.empty() ? 0 : answers[static_cast<size_t>(part * static_cast<double>(answers.size() - 1))];
    };
    fmt::print("{:12}{:>10}{:>10.0f}{:>10.1f}{:>10.1f}{:>10.1f}{:>9}{:>9}{:>9}{:>11}{:>9}\n", what, answers.size(),
               static_cast<double>(answers.size()) / seconds, getPart(0.5), getPart(0.99), getPart(1), refused, busy,
               faults, conflicts, skipped);
    if (!lastProblem.empty())
        fmt::print("            {}\n", lastProblem);
    std::fflush(stdout);
}

} // namespace lantern
