// Fixture with the whole game but no window: a world of its own, with the preset "late" in the lobby.
#pragma once

#include "../core/TempFolder.h"
#include "app/GameHost.h"
#include "battle/BattleModeManager.h"
#include "battle/PlayerBattleHost.h"
#include "cloud/CloudStoreService.h"
#include "cloud/WorldStore.h"
#include "core/constants/Social.h"
#include "engine/app/Application.h"
#include "engine/device/Paths.h"
#include "engine/documents/DocumentDatabase.h"
#include "engine/ui/PointerInput.h"
#include "player/PlayerFile.h"
#include "player/PlayerProfile.h"
#include "ui/GameManager.h"
#include "ui/UIManager.h"

#include <filesystem>
#include <gtest/gtest.h>
#include <memory>
#include <utility>

namespace lantern {

class GameFixture : public testing::Test
{
protected:
    void SetUp() override
    {
        Paths::Get().world = Paths::Get().profile = folder;
        Scene::Get().GetRoot().SetSizeDelta({1080, 1920});
        GameManager::Instance().Init(host, battle);
        late = ReadPlayerFile("late");
        BattleModeManager::Get().Reset();
        Player().SetServerType(ServerType::GLO2);
        LoadPlayer(Player(), late);
        Player().SetLoaded(true);
        host.EnterLobby();
    }
    void TearDown() override
    {
        Application::Get() = {};
        PointerInput::Get().CancelAll();
        Cloud().Close();
        Scene::Get().Clear();
    }

    void RunFor(double seconds)
    {
        for (double time = 0; time < seconds; time += 0.1) {
            Scheduler::Get().WaitForWork();
            RunWithoutStore(0.1);
        }
    }
    // For a store that doesn't answer.
    static void RunWithoutStore(double seconds)
    {
        for (double time = 0; time < seconds; time += 0.1) {
            Application::Get().RunFrame(0.1);
            GameManager::Instance().Tick();
        }
    }

    // An open write transaction on the world blocks the store.
    template <class Function>
    void DuringOutage(Function play)
    {
        DocumentDatabase(folder / "world.db", MakeGameWorld()).Write([&](DocumentTransaction&) { play(); });
    }

    template <class T>
    T Await(Task<T> task)
    {
        while (!task.IsDone())
            RunFor(0.1);
        return task.Result();
    }

    static void Tap(Vec2 position)
    {
        PointerInput::Get().Press(position);
        PointerInput::Get().Release(position);
    }

    // A new player, whose document is saved in this world.
    void SignInAsGuest()
    {
        const auto enter = []() -> Task<> {
            const AccountResult account = co_await Cloud().Accounts().SignInAsGuest();
            co_await Cloud().LoadPlayerAsync(account.userId, LoginType::GUEST, ServerType::GLO2);
        };
        enter().Forget();
        Player().SetLoaded(false);
        for (int i = 0; i < 600 && !Player().IsLoaded(); ++i)
            RunFor(0.1);
        ASSERT_TRUE(Player().IsLoaded());
    }
    // The same for a world with other rules, for example such that fail.
    void SignInAsGuest(std::shared_ptr<const DocumentRules> rules)
    {
        Cloud().Close();
        WorldDefinition world = MakeGameWorld();
        world.rules = std::move(rules);
        Cloud().Init(host, std::move(world));
        SignInAsGuest();
    }
    void CreateGuild() // "Owls", with the player as its master
    {
        Player().Profile().AddGoods(GoodsType::CRYSTAL, GameConstants::GuildCreateCost);
        ASSERT_TRUE(Await(Cloud().Guild().CreateAsync(0, "Owls", "", GuildJoinType::FREE)));
    }
    // The progress of "late" or "starter" for the player who is signed in.
    static Document ReadProgress(const std::string& preset)
    {
        const PlayerProfile& profile = Player().Profile();
        Document progress = ReadPlayerFile(preset);
        progress.Map("AAUserData").Set("AAUID", profile.GetUserId()).Set("NickName", profile.GetNickName());
        progress.Erase("Guild");
        progress.Map("Dungeon").Erase("ARENA"); // the arena's ranking rejects such a jump
        progress.Map("Dungeon").Erase("ARENA_GLOBAL");
        return progress;
    }

    const TempFolder own;
    const std::filesystem::path& folder = own.path;
    GameHost host{Cloud()};
    PlayerBattleHost battle{Player()};
    Document late;
};

} // namespace lantern
