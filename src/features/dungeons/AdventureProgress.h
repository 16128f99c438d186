// The adventure: chapters of ten stages, one after the other.
#pragma once

#include "core/constants/Dungeons.h"
#include "player/shared/IndexRecord.h"

namespace lantern {

class AdventureStageRow;

class AdventureProgress : public IndexRecord
{
public:
    using IndexRecord::IndexRecord;
    int GetChapter() const { return GetIndex() / GameConstants::AdventureViewSlotCount; }
    int GetStageInChapter() const { return GetIndex() % GameConstants::AdventureViewSlotCount; }
    const AdventureStageRow* GetAdventureRow() const; // the next stage; none after the last one
};

} // namespace lantern
