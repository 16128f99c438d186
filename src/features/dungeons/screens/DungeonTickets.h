// Ticket counter of a dungeon, with the time until the next ticket is refilled.
#pragma once

#include "ui/View.h"

namespace lantern {

class DungeonProgress;

class DungeonTickets : public View
{
public:
    void Reset(const DungeonProgress& record) const;
};

} // namespace lantern
