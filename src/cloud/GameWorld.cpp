#include "cloud/GameWorld.h"

#include "cloud/AccessRules.h"
#include "cloud/WorldUpkeep.h"
#include "engine/device/Paths.h"

namespace lantern {

DocumentWorld MakeGameWorld()
{
    DocumentWorld world;
    world.indexes = {
        {"3NickName", "NickName"},
        {"8GuildName", "GuildNameLower"},
        {"4Arena*", "2Rating"},
        {"7Guild*", "GuildData.GuildNameLower"},
        {"7Guild*", "GuildData.EmptyMemberCount"},
        {"7Guild*", "GuildData.RefreshTime"},
        {"7Guild*", "Rating_*.Rating"},
        // for the rankings
        {"2User*", "AAUserData.StageBest"},
        {"2User*", "Dungeon.WORLDBOSS.VN0"},
        {"2User*", "Dungeon.ARENA.VN0"},
    };
    world.rules = std::make_shared<AccessRules>();
    world.found = FoundWorld;
    world.tend = TendWorld;
    return world;
}

std::filesystem::path GetWorldFile()
{
    return Paths::Get().world / "world.db";
}

} // namespace lantern
