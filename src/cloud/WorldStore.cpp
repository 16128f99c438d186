#include "cloud/WorldStore.h"

#include "cloud/AccessRules.h"
#include "cloud/BotActivity.h"
#include "cloud/Collections.h"
#include "cloud/Moderation.h"
#include "cloud/NameClaims.h"
#include "cloud/WorldMaintenance.h"
#include "engine/device/Paths.h"
#include "features/arena/ArenaUserEntry.h"
#include "features/arena/RankingService.h"
#include "features/guild/GuildInfo.h"
#include "net/RemoteWorld.h"

namespace lantern {

WorldDefinition MakeWorldWithoutBots()
{
    WorldDefinition world;
    world.indexes = {
        {"3NickName", "NickName"},
        {"3NickName", "Look"},
        {"3NickName", "LowerLook"},
        {"8GuildName", "GuildNameLower"},
        {"8GuildName", "Look"},
        {"8GuildName", "LowerLook"},
        {"4Arena*", ArenaField::Rating},
        {"7Guild*", GetGuildDataPath(GuildField::LowerName)},
        {"7Guild*", GetGuildDataPath(GuildField::FreeSlots)},
        {"7Guild*", GetGuildDataPath(GuildField::LastVisit)},
        {"7Guild*", "Rating_*.Rating"},
    };
    for (const RankingInfo& ranking : RankingService::GetInfos())
        if (!ranking.value.empty())
            world.indexes.push_back({"2User*", std::string(ranking.value)});
    world.appendOnlyRules = {{{std::string(Collections::Chat), "*"}, KeptMessages}};
    world.watched = {{std::string(Collections::Chat), "*"},
                     {std::string(Collections::SystemChat), "*"},
                     {std::string(Collections::User) + "*", "*DeviceID"}};
    world.rules = std::make_shared<AccessRules>();
    for (const std::string& field : BlockFields)
        world.accountBlockFields.push_back({std::string(Collections::User) + "*", field});
    world.initialize = InitializeWorld;
    world.maintenance = {MaintainWorld};
    world.migrate = MigrateNameClaims;
    return world;
}

WorldDefinition MakeGameWorld()
{
    WorldDefinition world = MakeWorldWithoutBots();
    world.maintenance = {SimulateBots, MaintainWorld};
    world.onDocumentCreated = [](DocumentTransaction& documents, const DocumentReference& newcomer) {
        if (EnsureServerBots(documents, newcomer))
            for (const auto& step : MaintainWorld(documents, Clock::Get().GetUtcNow()))
                step(documents);
    };
    return world;
}

std::filesystem::path GetWorldFile()
{
    if (!Paths::Get().worldAddress.empty())
        throw StoreError("This needs the world's folder, not a server's address.");
    return Paths::Get().world / "world.db";
}

std::unique_ptr<DocumentStore> OpenWorldStore(WorldDefinition world)
{
    if (Paths::Get().worldAddress.empty())
        return std::make_unique<DocumentStore>(GetWorldFile(), std::move(world));
    return std::make_unique<DocumentStore>([address = ParseWorldAddress(Paths::Get().worldAddress),
                                            timeout = Paths::Get().worldTimeout](BackendStatus& status) {
        return OpenRemoteWorld(address, status, std::chrono::seconds(timeout));
    });
}

std::filesystem::path GetAccountFolder()
{
    const Paths& paths = Paths::Get();
    if (paths.worldAddress.empty())
        return paths.profile;
    return paths.profile / "worlds" / ParseWorldAddress(paths.worldAddress).GetIdentity();
}

} // namespace lantern
