// Counting towards the goal of one step: of the guide, of the story, of an endless mission.
#pragma once

#include <cstdint>

namespace lantern {

// Actions add up. States, such as a level or a floor reached, replace what was there: they can fall again.
enum class ProgressMode
{
    Add,
    Replace
};

struct StepChange
{
    bool bChanged = false;
    bool bCompleted = false; // by this report, not before
};

// Takes a report into `progress`, which never passes the goal.
StepChange ReportProgress(std::int64_t& progress, std::int64_t goal, std::int64_t count, ProgressMode mode);

} // namespace lantern
