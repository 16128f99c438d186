// Main-thread cost of saving: an advanced player saves everything.
#include "cloud/CloudStoreService.h"
#include "cloud/WorldStore.h"
#include "core/constants/Social.h"
#include "engine/device/Crypto.h"
#include "engine/device/Paths.h"
#include "engine/documents/DocumentDatabase.h"
#include "GameTables.h"
#include "Limits.h"
#include "player/PlayerFile.h"
#include "player/PlayerProfile.h"
#include "tables/TableManager.h"

#include <algorithm>
#include <chrono>
#include <thread>

namespace lantern {

namespace {

void LoadTables()
{
    LoadTablesOnce();
}

// An advanced player who is signed in.
struct SavingGame
{
    SavingGame()
    {
        LoadTables();
        Paths::Get().world = folder;
        Paths::Get().profile = folder / "profile";
        cloud.Init(host, MakeWorldWithoutBots());
        Task<AccountResult> account = cloud.Accounts().SignInAsGuest();
        Finish(account);
        Task<> load = cloud.LoadPlayerAsync(account.Result().userId, LoginType::GUEST, ServerType::KOR1);
        Finish(load);
        LoadPlayer(player, ReadPlayerFile("late"));
        player.Profile().SetNickName(
            std::string(GameConstants::DefaultNickName)); // the saved name isn't claimed in this world
        // The rules would refuse progress that wasn't made in this world, so it is written without them first.
        DocumentDatabase(GetWorldFile(), MakeWorldWithoutBots()).Write([&](DocumentTransaction& documents) {
            documents.Merge(cloud.GetUserDocument(), cloud.Saves().BuildFields());
        });
    }
    ~SavingGame()
    {
        cloud.Close();
        std::filesystem::remove_all(folder);
    }

    // Runs frames until the task is done. Returns the longest one in milliseconds.
    template <class T>
    static double Finish(Task<T>& task)
    {
        double longest = 0;
        while (!task.IsDone()) {
            std::this_thread::sleep_for(std::chrono::microseconds(200));
            const auto start = std::chrono::steady_clock::now();
            Scheduler::Get().Tick(0, 0);
            const std::chrono::duration<double, std::milli> taken = std::chrono::steady_clock::now() - start;
            longest = std::max(longest, taken.count());
        }
        return longest;
    }

    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("lanternroad-bench-" + ToHex(RandomBytes(6)));
    PlayerData player;
    CloudStoreService cloud{player};
    CloudHost host{cloud};
};

} // namespace

static void BuildAndMergeLatePlayer(benchmark::State& state)
{
    SavingGame game;
    Document stored = game.cloud.Saves().BuildFields();
    for (auto _ : state)
        benchmark::DoNotOptimize(Merge(stored, game.cloud.Saves().BuildFields()));
}
LIMIT(BuildAndMergeLatePlayer, 3, "ms");

// The longest frame while a save runs, including the one that starts it.
static void FramesOfAFullSave(benchmark::State& state)
{
    SavingGame game;
    double longest = 0;
    for (auto _ : state) {
        const auto start = std::chrono::steady_clock::now();
        Task<> save = game.cloud.SaveAsync();
        const std::chrono::duration<double, std::milli> first = std::chrono::steady_clock::now() - start;
        longest = std::max({longest, first.count(), SavingGame::Finish(save)});
        save.Result(); // throws when nothing was saved
    }
    state.counters["ms in a frame"] = longest;
}
LIMIT(FramesOfAFullSave, 8, "ms in a frame");

} // namespace lantern
