#include "cloud/GameWorld.h"

#include "cloud/AccessRules.h"
#include "cloud/WorldLife.h"
#include "cloud/WorldUpkeep.h"
#include "engine/device/Paths.h"

namespace lantern {

DocumentWorld MakeEmptyWorld()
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

DocumentWorld MakeGameWorld()
{
    DocumentWorld world = MakeEmptyWorld();
    world.tend = [](DocumentTransaction& documents) {
        LetPeopleLive(documents);
        TendWorld(documents);
    };
    world.welcome = [](DocumentTransaction& documents, const DocumentReference& newcomer) {
        if (WelcomeToServer(documents, newcomer))
            TendWorld(documents);
    };
    return world;
}

std::filesystem::path GetWorldFile()
{
    return Paths::Get().world / "world.db";
}

} // namespace lantern
