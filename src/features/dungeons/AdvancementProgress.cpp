#include "features/dungeons/AdvancementProgress.h"

#include "tables/TableManager.h"

#include <algorithm>

namespace lantern {

const AdvancementRow& AdvancementProgress::GetCurrentRow() const
{
    return Tables().GetAdvancement(m_step);
}

const AdvancementRow& AdvancementProgress::GetPreviousRow() const
{
    // The player may have won trials that only newer versions of the game have.
    const int known = static_cast<int>(Tables().GetAdvancementRows().size());
    return Tables().GetAdvancement(std::min(m_step, known) - 1);
}

double AdvancementProgress::GetStatBonus() const
{
    return m_step > 0 ? GetPreviousRow().GetStatUp() : 0;
}

void AdvancementProgress::VisitFields(DocumentFields& document)
{
    document.Map("Advancement", [this](DocumentFields& fields) { fields.Required("Level", m_step); });
}

} // namespace lantern
