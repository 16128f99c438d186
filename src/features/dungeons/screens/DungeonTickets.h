// Ticket counter of a dungeon, with the time until the next ticket is refilled.
#pragma once

#include "ui/View.h"

#include <cstdint>

namespace lantern {

class DungeonProgress;

class DungeonTickets : public View
{
public:
    void Reset(const DungeonProgress& record);
    void OnUpdate() override;

private:
    const DungeonProgress* m_record = nullptr;
    // The values that are shown; texts are only set when these change.
    std::int64_t m_tickets = -1;
    std::int64_t m_minutes = -1;
};

} // namespace lantern
