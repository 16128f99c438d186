#include "features/dungeons/AdvancementProgress.h"

#include "tables/TableManager.h"

namespace lantern {

const AdvancementRow& AdvancementProgress::GetCurrentRow() const
{
    return Tables().GetAdvancement(m_step);
}

const AdvancementRow& AdvancementProgress::GetPreviousRow() const
{
    return Tables().GetAdvancement(m_step - 1);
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
