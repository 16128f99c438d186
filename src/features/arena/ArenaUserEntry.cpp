#include "features/arena/ArenaUserEntry.h"

namespace lantern {

void ArenaUserCharEntry::VisitFields(DocumentFields& fields)
{
    fields.Required("ID", m_charId);
    fields.Optional("CostumeID", m_costumeId);
    fields.Optional("Level", m_level);
    fields.Optional("Transcend", m_transcend);
    fields.Optional("IfritLevel", m_ifritLevel);
    fields.Map("Stat", [this](DocumentFields& stats) {
        m_bHasStats = true;
        for (const StatType type : EnumMembers<StatType>())
            stats.Optional(EnumName(type), m_stats[type]);
    });
}

} // namespace lantern
