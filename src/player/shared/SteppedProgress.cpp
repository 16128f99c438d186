#include "player/shared/SteppedProgress.h"

#include <algorithm>

namespace lantern {

StepChange ReportProgress(std::int64_t& progress, std::int64_t goal, std::int64_t count, ProgressMode mode)
{
    const std::int64_t before = progress;
    progress = std::min(mode == ProgressMode::Replace ? count : progress + count, goal);
    return {.bChanged = progress != before, .bCompleted = before < goal && progress >= goal};
}

} // namespace lantern
