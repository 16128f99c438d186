/*
 * Finds the table row for the stage at the current index.
 */
#include "features/dungeons/AdventureProgress.h"

#include "tables/TableManager.h"

namespace lantern {

const AdventureStageRow* AdventureProgress::GetAdventureRow() const
{
    return Tables().GetAdventureStage(GetIndex());
}

} // namespace lantern
