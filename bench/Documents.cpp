// Cost of the document store: reads, merges and queries under all access rules, with an advanced player's document of
// 200 kB.
#include "cloud/WorldStore.h"
#include "core/constants/Social.h"
#include "engine/device/Crypto.h"
#include "engine/documents/DatabaseWorld.h"
#include "engine/documents/DocumentJson.h"
#include "engine/documents/DocumentStore.h"
#include "GameTables.h"
#include "Limits.h"

#include <algorithm>
#include <chrono>
#include <functional>
#include <sys/wait.h>
#include <unistd.h>

namespace lantern {

static Document MakeUserDocument()
{
    Document user;
    Document& data = user.Map("AAUserData");
    data.Set("NickName", GameConstants::DefaultNickName); // another one has to be claimed
    for (int goods = 0; goods < 31; ++goods) {
        data.Set("GOODS" + std::to_string(goods), goods * 1234567.891);
        data.Set("GOODS" + std::to_string(goods) + "_Used", goods * 7654321.0);
    }
    Document& characters = user.Map("Char");
    for (int id = 40001; id <= 40130; ++id) {
        Document& character = characters.Map(std::to_string(id));
        for (const char* name : {"CostumeID", "Level", "Quantity", "Transcend", "BreakThrough", "LevelCollectionIndex",
                                 "TranscendCollection"})
            character.Set(name, id);
        character.Set("Lock", false);
        for (const char* name : {"UsedBreakThrough", "UsedEXP", "UsedArenaStone", "UsedTowerStone"})
            character.Set(name, id * 1234.5678);
        Document& potential = character.Map("Potential");
        for (int slot = 0; slot < 10; ++slot)
            potential.Set(std::to_string(slot), Document{{"PotentialType", slot}, {"Rarity", 4}, {"Lock", true}});
    }
    for (const char* kind : {"DAY", "REPEAT", "DICE", "ROULETTE"})
        for (int id = 20001; id <= 20400; ++id)
            user.Map("Quest").Map(kind).Set(std::to_string(id), Document{{"Progress", id}, {"ReceiveReward", true}});
    return user;
}

namespace {

// A world with one signed-in player.
struct BenchWorld
{
    explicit BenchWorld(const WorldDefinition& definition = MakeWorldWithoutBots())
        : world(std::in_place, folder / "world.db", definition)
    {
        world->UseAccounts([&](AccountRegister& accounts) {
            const auto opened = accounts.SignIn({CredentialKind::Guest, "secret"});
            session = opened->token;
            user = {"2User", opened->userId};
        });
        Merge(MakeUserDocument());
    }
    ~BenchWorld() { std::filesystem::remove_all(folder); }

    void Merge(const Document& fields)
    {
        world->Write(
            session, [&](DocumentTransaction& documents) { documents.Merge(user, fields); }, Durability::ProcessEnd);
    }

    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("lanternroad-bench-" + ToHex(RandomBytes(6)));
    std::optional<DatabaseWorld> world;
    std::string session;
    DocumentReference user;
};

} // namespace

static void ReadUserDocument(benchmark::State& state)
{
    BenchWorld fixture;
    for (auto _ : state)
        fixture.world->Read(fixture.session,
                            [&](DocumentReader& documents) { benchmark::DoNotOptimize(documents.Get(fixture.user)); });
    state.counters["kB"] = static_cast<double>(WriteValue(MakeUserDocument()).size()) / 1000;
}
LIMIT(ReadUserDocument, 3, "ms");

static void MergeSmallChange(benchmark::State& state)
{
    BenchWorld fixture;
    int64_t gold = 0;
    for (auto _ : state)
        fixture.Merge({{"AAUserData", Document{{"GOODS0", ++gold}, {"Stage", gold}}}});
}
LIMIT(MergeSmallChange, 0.5, "ms");

static void BuildAndMergeUserDocument(benchmark::State& state)
{
    Document stored = MakeUserDocument();
    for (auto _ : state)
        benchmark::DoNotOptimize(Merge(stored, MakeUserDocument()));
}
LIMIT(BuildAndMergeUserDocument, 3, "ms");

// The first save on a game server also creates its bots, and other saves wait for it.
static void FirstSaveOnServer(benchmark::State& state)
{
    LoadTablesOnce();
    for (auto _ : state)
        BenchWorld fixture(MakeGameWorld());
}
LIMIT(FirstSaveOnServer, 60, "ms");

namespace {

// Filled with too many documents for a query without an index.
struct CrowdedWorld
{
    explicit CrowdedWorld(const std::function<void(DocumentTransaction&)>& fill) { database.Write(fill); }
    ~CrowdedWorld() { std::filesystem::remove_all(folder); }

    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("lanternroad-bench-" + ToHex(RandomBytes(6)));
    DocumentDatabase database{folder / "world.db", MakeWorldWithoutBots()};
};

void AddArenaTeams(DocumentTransaction& documents)
{
    for (int64_t player = 0; player < 200'000; ++player)
        documents.Merge({"4Arena", std::to_string(player)}, {{"2Rating", 1000 + player * 7919 % 2000}, {"4Level", 1}});
}

// All are full but the one that was visited first.
void AddGuilds(DocumentTransaction& documents)
{
    for (int guild = 0; guild < 30'000; ++guild)
        documents.Merge({"7Guild", std::to_string(guild)},
                        {{"GuildData", Document{{"RefreshTime", guild}, {"EmptyMemberCount", guild == 0 ? 1 : 0}}}});
}

void RunQuery(benchmark::State& state, CrowdedWorld& world, const DocumentQuery& query)
{
    for (auto _ : state)
        world.database.Read([&](DocumentReader& documents) { benchmark::DoNotOptimize(documents.Query(query)); });
}

} // namespace

static void FindOpponents(benchmark::State& state)
{
    static CrowdedWorld world(AddArenaTeams);
    RunQuery(state, world, DocumentQuery("4Arena", "2Rating").Above(1700).Below(2060).Limit(20));
}
LIMIT(FindOpponents, 5, "ms");

static void FindTheBestThousand(benchmark::State& state)
{
    static CrowdedWorld world(AddArenaTeams);
    RunQuery(state, world, DocumentQuery("4Arena", "2Rating").Above(0).HighestBy("2Rating").Limit(1000));
}
LIMIT(FindTheBestThousand, 20, "ms");

static void FindGuildsToJoin(benchmark::State& state)
{
    static CrowdedWorld world(AddGuilds);
    const auto guilds = DocumentQuery("7Guild", "GuildData.EmptyMemberCount").AtLeast(1);
    RunQuery(state, world, DocumentQuery(guilds).HighestBy("GuildData.RefreshTime").Limit(15));
}
LIMIT(FindGuildsToJoin, 5, "ms");

// A thousand small writes from four concurrent processes.
static void FourClientsWrite(benchmark::State& state)
{
    BenchWorld fixture;
    fixture.world.reset(); // an open database must not pass into other processes
    for (auto _ : state) {
        const auto start = std::chrono::steady_clock::now();
        for (int game = 0; game < 4; ++game) {
            if (fork() != 0)
                continue;
            DatabaseWorld world(fixture.folder / "world.db", MakeWorldWithoutBots());
            for (int64_t i = 0; i < 250; ++i)
                world.Write(
                    fixture.session,
                    [&](DocumentTransaction& documents) {
                        documents.Merge(fixture.user, {{"AAUserData", Document{{"Stage", game * 1000 + i}}}});
                    },
                    Durability::ProcessEnd);
            _exit(0);
        }
        while (wait(nullptr) > 0)
            ;
        const std::chrono::duration<double, std::milli> taken = std::chrono::steady_clock::now() - start;
        state.counters["ms in all"] = taken.count();
    }
}
LIMIT(FourClientsWrite, 1000, "ms in all");

// The time until a listener receives a change that came over another connection, as from another process.
static void ChangeNotification(benchmark::State& state)
{
    BenchWorld fixture;
    const DocumentReference channel{"6Chat", "ENGLISH"};
    DocumentStore store(fixture.folder / "world.db", MakeWorldWithoutBots());
    store.SetSession(fixture.session);
    int notifications = 0;
    const DocumentListener listener = store.Listen(channel, [&](const DocumentSnapshot&) { ++notifications; });
    const auto await = [&](int count) {
        while (notifications < count)
            Scheduler::Get().Tick(0, 0);
    };
    await(1);
    double longest = 0;
    for (auto _ : state) {
        const auto start = std::chrono::steady_clock::now();
        DocumentDatabase(fixture.folder / "world.db", MakeWorldWithoutBots())
            .Write([&](DocumentTransaction& documents) { documents.Merge(channel, {{"1", notifications}}); });
        await(notifications + 1);
        const std::chrono::duration<double, std::milli> taken = std::chrono::steady_clock::now() - start;
        longest = std::max(longest, taken.count());
    }
    state.counters["ms until notified"] = longest;
}
LIMIT(ChangeNotification, 100, "ms until notified");

// The worst merge that a modified client can send, since other writers wait for it: many fields in descending order,
// which all belong before many stored ones.
static void MergeMixedFields(benchmark::State& state)
{
    std::string text = "{";
    Document stored;
    for (int i = 40'000; i > 10'000; --i) {
        text += "\"a" + std::to_string(i) + "\":1,";
        stored.Set("b" + std::to_string(50'000 - i), i);
    }
    text.back() = '}';
    for (auto _ : state) {
        Document copy = stored;
        benchmark::DoNotOptimize(Merge(copy, ReadFields(text)));
    }
}
LIMIT(MergeMixedFields, 30, "ms");

} // namespace lantern
