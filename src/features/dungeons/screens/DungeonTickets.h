// How many tickets of a dungeon are left, and when the next one comes.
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
    // As they are shown now; a text is written only when it changes.
    std::int64_t m_tickets = -1;
    std::int64_t m_minutes = -1;
};

} // namespace lantern
