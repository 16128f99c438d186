// A second client in the test's world, with its own player and profile folder.
#pragma once

#include "cloud/CloudStoreService.h"
#include "core/constants/Social.h"
#include "engine/device/Paths.h"
#include "player/PlayerProfile.h"

#include <filesystem>
#include <utility>

namespace lantern {

struct SecondClient
{
    explicit SecondClient(const std::filesystem::path& folder)
    {
        const std::filesystem::path own = std::exchange(Paths::Get().profile, folder / "neighbour");
        cloud.Init(host);
        Paths::Get().profile = own;
    }
    ~SecondClient() { cloud.Close(); }

    Task<> EnterAsync()
    {
        const AccountResult account = co_await cloud.Accounts().SignInAsGuest();
        co_await cloud.LoadPlayerAsync(account.userId, LoginType::GUEST, ServerType::GLO2);
    }

    Task<bool> CreateGuildAsync(GuildJoinType joinType = GuildJoinType::FREE) // "Owls"
    {
        player.Profile().SetGoods(GoodsType::CRYSTAL, GameConstants::GuildCreateCost);
        return cloud.Guild().CreateAsync(0, "Owls", "", joinType);
    }

    PlayerData player;
    CloudStoreService cloud{player};
    CloudHost host{cloud};
};

} // namespace lantern
