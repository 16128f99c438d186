#include "player/PlayerHost.h"

#include "features/arena/ArenaUserEntry.h"

namespace lantern {

std::vector<ArenaUserCharEntry> PlayerHost::GetTeam(std::optional<int>)
{
    return {};
}

} // namespace lantern
