// Games are killed at random moments while they save. What they had reported as saved is there, writes that belong
// together are there together, and the file is sound.
#include "../documents/StoreFixture.h"
#include "cloud/WorldStore.h"
#include "engine/documents/AccountRegister.h"
#include "engine/documents/DocumentDatabase.h"
#include "engine/services/Accounts.h"
#include "Stress.h"

#include <cstdio>
#include <random>

namespace lantern {
namespace {

constexpr int Clients = 3;
constexpr int RoundsPerWorld = 20;

// Saves without end. Each save counts up in the player's document and adds a receipt.
Task<> SaveForever(DocumentStore& store, std::string user, int64_t& count)
{
    for (;;) {
        const int64_t number = ++count;
        WriteBatch batch;
        batch.Merge({"2User", user},
                    {{"AAUserData", Document{{"Count", number}}},
                     {"Char", Document{{"1", Document{{"Text", std::string(number * 997 % 9000, 'x')}}}}}});
        batch.Merge({"2User", user + "ReceiptID"}, {{std::to_string(number), Document{{"ProductID", "gold"}}}});
        co_await store.Commit(std::move(batch), number % 8 ? Durability::ProcessEnd : Durability::PowerCut);
        std::printf("%lld\n", static_cast<long long>(number));
        std::fflush(stdout);
    }
}

// The game that gets killed: prints its user's id, then the number of each save that is done.
void Play(std::span<const std::string> arguments)
{
    const std::filesystem::path folder = arguments[0];
    DocumentStore store(folder / "world.db", MakeWorldWithoutBots());
    Accounts accounts(store, folder / arguments[1]);
    const AccountResult signIn = Finish(accounts.SignInAsGuest());
    const std::string user = signIn.userId;
    std::puts((user + signIn.error).c_str());
    std::fflush(stdout);
    int64_t count = Finish(store.Get({"2User", user})).data.GetMap("AAUserData").Get<int64_t>("Count", 0);
    for (int i = 0; i < 4; ++i) // on their way at the same time
        SaveForever(store, user, count).Forget();
    for (;;)
        Scheduler::Get().Tick(0, 0);
}
const bool g_added = AddStressProcess("play", Play);

struct Player
{
    std::string user;
    int64_t saved = 0; // the last number that was reported
};

void Check(const std::filesystem::path& folder, const Player& player)
{
    DocumentDatabase database(folder / "world.db", MakeWorldWithoutBots());
    database.Read([&](DocumentReader& documents) {
        const Document user = documents.Get({"2User", player.user}).data;
        const Document receipts = documents.Get({"2User", player.user + "ReceiptID"}).data;
        const int64_t count = user.GetMap("AAUserData").Get<int64_t>("Count", 0);
        EXPECT_GE(count, player.saved) << "lost what was reported as saved";
        EXPECT_EQ(static_cast<int64_t>(receipts.Size()), count) << "half a batch";
    });
    if (GetTestDatabase()) // which looks after itself
        return;
    SqlRows rows = database.GetSql().Select("PRAGMA integrity_check");
    ASSERT_TRUE(rows.Next());
    EXPECT_EQ(rows.GetText(0), "ok");
}

TEST(KilledWriters, KeepReportedSaves)
{
    const int kills = GetStressOptions().count ? GetStressOptions().count : 24;
    std::mt19937_64 random(GetStressOptions().seed);
    std::optional<TestFolder> folder;
    std::vector<Player> players;
    int64_t saves = 0;
    for (int round = 0; round * Clients < kills && !HasFailure(); ++round) {
        if (round % RoundsPerWorld == 0) {
            folder.emplace();
            players.assign(Clients, {});
        }
        std::deque<RunningProcess> games;
        for (int i = 0; i < Clients; ++i)
            games.emplace_back("play", std::vector{folder->path.string(), "player" + std::to_string(i)});
        // Some die while they start or make the world, most of them while they save.
        std::vector<std::string> users(Clients);
        if (random() % 4 != 0)
            for (int i = 0; i < Clients; ++i)
                users[i] = games[i].ReadLine();
        for (RunningProcess& game : games) {
            std::this_thread::sleep_for(std::chrono::microseconds(random() % 40'000));
            game.Kill();
        }
        for (int i = 0; i < Clients; ++i) {
            const std::string user = users[i].empty() ? games[i].ReadLine() : users[i];
            if (user.empty())
                continue; // killed before it printed its user id
            EXPECT_TRUE(IsUserId(user)) << user;
            EXPECT_TRUE(players[i].user.empty() || players[i].user == user) << "lost an account";
            players[i].user = user;
            for (std::string line; !(line = games[i].ReadLine()).empty(); ++saves)
                players[i].saved = std::max<int64_t>(players[i].saved, std::stoll(line));
            Check(folder->path, players[i]);
        }
    }
    EXPECT_GT(saves, 0) << "no save succeeded";
    std::printf("%d games killed, %lld saves reported, seed %llu\n", kills, static_cast<long long>(saves),
                static_cast<unsigned long long>(GetStressOptions().seed));
}

} // namespace
} // namespace lantern
