#include "features/arena/ArenaOpponentList.h"

namespace lantern {

void ArenaOpponentList::Init()
{
    m_entries.clear();
    m_bSearching = false;
}

} // namespace lantern
