// Progress towards the goal of a step of the guide, the story or the endless missions.
#pragma once

#include <cstdint>

namespace lantern {

// Add counts actions. Replace sets a state, such as a level, which can also decrease.
enum class ProgressMode
{
    Add,
    Replace
};

struct StepChange
{
    bool bChanged = false;
    bool bCompleted = false; // with this report
};

// Updates `progress`, and clamps it to the goal.
StepChange ReportProgress(std::int64_t& progress, std::int64_t goal, std::int64_t count, ProgressMode mode);

} // namespace lantern
