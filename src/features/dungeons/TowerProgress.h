// Progress in the two towers, whose floors are cleared one after the other.
#pragma once

#include "player/shared/IndexRecord.h"

namespace lantern {

class TowerCharRow;
class TowerRow;

class TowerProgress : public IndexRecord
{
public:
    using IndexRecord::IndexRecord;
    const TowerRow* GetTowerRow() const; // the next floor; none above the last one
};

class TowerCharProgress : public IndexRecord
{
public:
    using IndexRecord::IndexRecord;
    int GetFloor() const { return GetIndex(); }
    void SetFloor(int floor) { SetIndex(floor); }
    const TowerCharRow* GetRow() const; // the next floor; none above the last one
    int GetBoss(int floor) const;       // the hero that guards it
};

} // namespace lantern
