// Result of an upgrade, or the reason why it failed.
#pragma once

namespace lantern {

enum class UpgradeResult
{
    Done,
    Locked,
    AtMaximum,
    NotEnough,
    NeedsTranscend,
    NothingToDo // no cost to refund by a reset, no slot to change by a roll
};

} // namespace lantern
