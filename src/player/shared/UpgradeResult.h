// Why an upgrade was made or not. Screens say so in their own words.
#pragma once

namespace lantern {

enum class UpgradeResult
{
    Done,
    Locked,
    AtMaximum,
    NotEnough,
    NeedsTranscend,
    NothingToDo // nothing that a reset could give back, nothing that a roll could change
};

} // namespace lantern
