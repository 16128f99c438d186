// Random draws cost nothing during an outage, and show their result only after it is saved.
#include "battle/DungeonRewards.h"
#include "battle/PlayerMatch.h"
#include "CloudFixture.h"
#include "core/TextId.h"
#include "features/characters/CharacterCollection.h"
#include "features/growth/BossRaidDiceRoll.h"
#include "features/growth/RelicCollection.h"
#include "features/pets/PetCollection.h"
#include "features/summon/CloverState.h"

#include <semaphore>

namespace lantern {
namespace {

template <class T>
Task<> Forget(Task<T> draw)
{
    co_await draw;
}

struct DrawCase
{
    const char* name;
    std::function<Task<>(PlayerData&)> begin;
    std::function<double(PlayerData&)> getLeft; // of what it costs
};

DrawCase MakeCase(const char* name, GoodsType price, std::function<Task<>(PlayerData&)> begin)
{
    return {name, std::move(begin), [price](PlayerData& player) { return player.Profile().GetGoods(price); }};
}

DrawCase MakeSweep(BattleType dungeon)
{
    return {EnumName(dungeon).data(),
            [dungeon](PlayerData& player) { return Forget(SweepDungeonAsync(player, dungeon, 1)); },
            [dungeon](PlayerData& player) {
                return static_cast<double>(player.Dungeons().GetDungeonRecord(dungeon).GetTickets());
            }};
}

OwnedCharacter& FindTopHero(PlayerData& player)
{
    return *player.Characters().GetCharacter(player.Characters().GetGradeIds(GameConstants::TopRarity).front());
}

RelicRecord& FindRelic(PlayerData& player)
{
    return *player.Relics().GetRelics().GetOrder().front();
}

const DrawCase Draws[] = {
    MakeCase("heroes", GoodsType::CRYSTAL,
             [](PlayerData& player) { return Forget(player.Characters().SummonAsync(10, 1)); }),
    MakeCase("pets", GoodsType::CRYSTAL, [](PlayerData& player) { return Forget(player.Pets().SummonAsync(10, 1)); }),
    {"heroes for an advert", [](PlayerData& player) { return Forget(player.Characters().SummonByAdvertAsync(1)); },
     [](PlayerData& player) { return player.Characters().GetAdSummonCount(); }},
    MakeCase("clovers", GoodsType::CLOVER_DROP,
             [](PlayerData& player) { return Forget(player.Clover().DrawAsync(2)); }),
    {"clovers for an advert", [](PlayerData& player) { return Forget(player.Clover().DrawByAdvertAsync()); },
     [](PlayerData& player) { return player.Clover().GetCount(); }},
    MakeCase("potentials", GoodsType::ARENA_STONE,
             [](PlayerData& player) { return Forget(FindTopHero(player).RollPotentialsAsync()); }),
    MakeCase("dice of the raid", GoodsType::BOSS_RAID_COIN,
             [](PlayerData& player) { return Forget(player.BossRaidDice().RollAsync()); }),
    {"a relic", [](PlayerData& player) { return Forget(player.Relics().UseCopyAsync(FindRelic(player))); },
     [](PlayerData& player) { return static_cast<double>(FindRelic(player).GetQuantity()); }},
    {"all relics", [](PlayerData& player) { return player.Relics().LevelUpAllAsync(); },
     [](PlayerData& player) { return static_cast<double>(FindRelic(player).GetQuantity()); }},
    MakeSweep(BattleType::TREASURE_CHAR),
    MakeSweep(BattleType::TREASURE_PET),
    MakeSweep(BattleType::FIGURE_DUNGEON),
};

class DrawTest : public CloudFixture
{
protected:
    DrawTest()
    {
        EXPECT_TRUE(client.SignIn());
        for (const GoodsType goods :
             {GoodsType::CRYSTAL, GoodsType::CLOVER_DROP, GoodsType::ARENA_STONE, GoodsType::BOSS_RAID_COIN})
            client.player.Profile().SetGoods(goods, 10000);
        FindTopHero(client.player).SetTranscend(1);
        client.rules->fail = [this] { silence.acquire(); };
    }

    void BeSilent() { client.rules->callsUntilFault = 1; }
    void Answer()
    {
        silence.release();
        Finish(client.cloud.SaveAsync()); // after everything in the queue
    }

    TestClient client = MakeClient("ann");
    PlayerData& player = client.player;
    std::binary_semaphore silence{0};
};

TEST_F(DrawTest, DrawDuringOutageCostsNothing)
{
    for (const DrawCase& draw : Draws) {
        SCOPED_TRACE(draw.name);
        FindRelic(player).SetQuantity(5);
        const double before = draw.getLeft(player);
        Clock::Get().Advance(10); // since the last save
        client.host.boxes.clear();
        client.host.said.clear();
        BeSilent();
        const Task<> task = draw.begin(player);
        EXPECT_FALSE(task.IsDone());
        client.cloud.Requests().HandleTimeout();
        EXPECT_TRUE(task.IsDone());
        EXPECT_EQ(client.host.boxes.size() + client.host.said.size(), 1u) << "the player is told why";
        EXPECT_EQ(draw.getLeft(player), before);
        Answer();
        EXPECT_EQ(draw.getLeft(player), before) << "nor later";
    }
}

TEST_F(DrawTest, DrawResultAppearsOnlyAfterSave)
{
    for (const DrawCase& draw : Draws) {
        SCOPED_TRACE(draw.name);
        FindRelic(player).SetQuantity(5);
        const double before = draw.getLeft(player);
        Finish(client.cloud.SaveAsync()); // the world answers, and then no more
        BeSilent();
        const Task<> task = draw.begin(player);
        const double left = draw.getLeft(player);
        EXPECT_LT(left, before);
        Clock::Get().Advance(5);
        client.cloud.Requests().HandleTimeout();
        EXPECT_TRUE(draw.begin(player).IsDone());
        EXPECT_EQ(draw.getLeft(player), left) << "the player would pay again";
        EXPECT_FALSE(task.IsDone());
        Answer();
        EXPECT_TRUE(RunFramesUntil([&] { return task.IsDone(); }));
        EXPECT_EQ(draw.getLeft(player), left);
    }
}

// Otherwise a player whose game crashes pays again for the same step of the guide or a quest.
TEST_F(DrawTest, DrawIsSavedWithItsProgress)
{
    for (const DrawCase& draw : Draws) {
        SCOPED_TRACE(draw.name);
        FindRelic(player).SetQuantity(5);
        Finish(draw.begin(player));
        const Document stored = Read(client.cloud.GetUserDocument());
        Document expected = client.cloud.Saves().BuildFields();
        expected.Erase("AAUserData"); // contains the time
        for (const auto& [name, value] : expected)
            EXPECT_TRUE(stored.Has(name) && *stored.Find(name) == value) << name;
    }
}

// Otherwise a running match would never end: it waits for its own treasure.
TEST_F(DrawTest, NextDrawDoesNotWaitForLastResultToClose)
{
    const auto draw = [this] { return player.Characters().SummonAsync(10, 1); };
    Finish(client.cloud.SaveAsync()); // the world answers, and then no more
    BeSilent();
    client.host.isBusy = true;
    const auto first = draw();
    client.cloud.Requests().HandleTimeout();
    silence.release();
    EXPECT_TRUE(RunFramesUntil([&] { return TestClient::Succeeds(draw()); }));
    EXPECT_FALSE(first.IsDone());
    client.host.isBusy = false;
    EXPECT_TRUE(RunFramesUntil([&] { return first.IsDone(); }));
}

// The match ends without its treasure, which arrives later.
TEST_F(DrawTest, TreasureRewardArrivesAfterOutage)
{
    PlayerMatch match(player);
    DungeonProgress& dungeon = player.Dungeons().GetDungeonRecord(BattleType::TREASURE_PET);
    for (const double sinceLastSave : {0, 10}) { // an outage after the draw, and one before it
        SCOPED_TRACE(sinceLastSave);
        const std::int64_t tickets = dungeon.GetTickets();
        Finish(client.cloud.SaveAsync());
        Clock::Get().Advance(sinceLastSave);
        client.host.shown.clear();
        BeSilent();
        Task<BattleResult> end = match.EndAsync({.type = BattleType::TREASURE_PET, .bWin = true}, 0);
        EXPECT_FALSE(end.IsDone());
        client.cloud.Requests().HandleTimeout();
        EXPECT_TRUE(end.IsDone());
        EXPECT_FALSE(TestClient::Succeeds(std::move(end)));
        EXPECT_TRUE(client.host.shown.empty());
        Answer();
        EXPECT_TRUE(RunFramesUntil([&] { return !client.host.shown.empty(); }));
        EXPECT_EQ(dungeon.GetTickets(), tickets - 1);
    }
}

} // namespace
} // namespace lantern
