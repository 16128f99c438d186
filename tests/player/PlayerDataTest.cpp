// Saving and loading of a player, periodic resets, goods and rewards.
#include "core/DungeonTable.h"
#include "core/GoodsInfo.h"
#include "DocumentDifferences.h"
#include "engine/documents/DocumentJson.h"
#include "features/arena/ArenaOpponentList.h"
#include "features/characters/CharacterCollection.h"
#include "features/dungeons/DungeonDataSet.h"
#include "features/events/PostBox.h"
#include "features/events/QuestProgressBook.h"
#include "features/guild/GuildMembership.h"
#include "features/guild/GuildWarService.h"
#include "features/pets/PetCollection.h"
#include "features/shop/ShopPurchaseState.h"
#include "FirstVersionPlayer.h"
#include "player/CharDeck.h"
#include "player/PlayerProfile.h"
#include "player/shared/DocumentFields.h"
#include "PlayerFixture.h"

namespace lantern {
namespace {

using PlayerDataTest = PlayerFixture;

// A field that is written but not read back keeps its default in the second player, and since all
// defaults were changed before, the comparison returns its path. New fields are covered as soon as
// WritePlayer stores them.
TEST_F(PlayerDataTest, EverySavedFieldIsLoaded)
{
    const Document changed = MakeChangedDocument(player);
    PlayerData loaded;
    loaded.ResetAll();
    LoadPlayer(loaded, changed);
    const Document after = WritePlayer(loaded);
    EXPECT_EQ(FindDifference(changed, after), "");
    // Two empty documents would be equal as well, so this makes sure that there was something to
    // compare.
    EXPECT_GT(after.Size(), 40u);
}

TEST_F(PlayerDataTest, FirstVersionDocumentLoadsCompletely)
{
    const Document first = ReadFields(FirstPlayer);
    ASSERT_NO_THROW(LoadPlayer(player, first)) << "a field that came later has to be Optional";
    // Compares in one direction: the document written now may have more fields, but none of the
    // first version may be lost or changed.
    EXPECT_EQ(FindMissingField(first, WritePlayer(player)), "");
}

// Several players may use one device.
TEST_F(PlayerDataTest, ResetAllClearsPreviousPlayer)
{
    const Document changed = MakeChangedDocument(player);
    // A new player has random parts. The same seed before both resets makes them equal, so that
    // any difference left comes from the previous player.
    Random::Get().Seed(1);
    player.ResetAll();
    const Document fresh = WritePlayer(player);
    LoadPlayer(player, changed);
    // Shows that the loaded document really changed the player. Otherwise the comparison after the
    // second reset would prove nothing.
    EXPECT_NE(FindDifference(fresh, WritePlayer(player)), "");
    // The opponents are filled here and checked through their own getters below, besides the
    // comparison of documents.
    player.ArenaOpponents().EnsureOpponent();
    player.GuildWar().GetOpponent().SetGuildName("Owls");

    Random::Get().Seed(1);
    player.ResetAll();
    EXPECT_EQ(FindDifference(fresh, WritePlayer(player)), "");
    EXPECT_TRUE(player.ArenaOpponents().GetEntries().empty());
    EXPECT_EQ(player.GuildWar().GetOpponent().GetGuildName(), "");
}

TEST_F(PlayerDataTest, EveryTicketHasADungeonWithStages)
{
    // Goes from the ticket to its dungeon and back again, so a row that names the wrong ticket is
    // found too. Goods that open no dungeon are skipped.
    for (const GoodsType goods : EnumMembers<GoodsType>()) {
        const BattleType type = GetGoodsInfo(goods).dungeon;
        if (type == BattleType::NONE)
            continue;
        const DungeonInfo* dungeon = FindDungeonInfo(type);
        // Stops the test here, since the pointer is used in the next lines.
        ASSERT_TRUE(dungeon) << EnumName(type) << " has a ticket, but no row in DungeonTable.cpp";
        EXPECT_EQ(EnumName(dungeon->ticket), EnumName(goods)) << "in the row of " << EnumName(type);
        EXPECT_GT(player.Dungeons().GetDungeonRecord(type).GetValueCount(), 0)
            << EnumName(type) << " has no steps in assets/tables/ladders.json";
    }
}

TEST_F(PlayerDataTest, ErrorsNameTheInvalidField)
{
    // Saves the player, damages the document and loads it into a player of its own, so that one
    // case can't affect the next. Returns the text of the error, or an empty one if the document
    // was accepted.
    const auto load = [this](const std::function<void(Document&)>& damage) -> std::string {
        Document document = WritePlayer(player);
        damage(document);
        try {
            PlayerData other;
            other.ResetAll();
            LoadPlayer(other, document);
        } catch (const DocumentError& error) {
            return error.what();
        }
        return "";
    };
    EXPECT_EQ(load([](Document& user) { user.Map("AAUserData").Erase("ProfileID"); }),
              "\"AAUserData/ProfileID\" is missing");
    // A fraction is refused where a whole number is expected, instead of being cut to 1.
    EXPECT_EQ(load([](Document& user) { user.Map("Char").Map("40001").Set("Level", 1.5); }),
              "\"Char/40001/Level\" has the wrong type");
    // 2 to the power of 40 doesn't fit into 32 bits and has to be reported, not silently cut to
    // another deck.
    EXPECT_EQ(load([](Document& user) { user.Map("AAUserData").Set("DeckID", 1ll << 40); }),
              "\"AAUserData/DeckID\" is out of range");
    // These must load without an error: entries that the tables no longer know, and a whole
    // section that is absent.
    EXPECT_EQ(load([](Document& user) {
                  user.Map("Pet").Map("99999").Set("Level", 1); // a pet that no longer exists
                  user.Map("CharStat").Map("OLD_STAT");
                  user.Erase("Quest");
              }),
              "");
}

// A newer version of the game may have saved the player, with heroes that this one lacks.
TEST_F(PlayerDataTest, UnknownHeroesLeaveTheirDecks)
{
    constexpr int Unknown = 49999;
    // The unknown hero is put into a slot and also made the main one, because both references have
    // to be cleaned up when loading.
    player.Characters().SetDeckSlot(0, 7, Unknown);
    player.Characters().SetDeckMain(0, Unknown);
    // This deck holds nobody but the unknown hero, so after its removal a new main hero has to be
    // found for it.
    player.Characters().GetDeck(1).Clear();
    player.Characters().SetDeckSlot(1, 3, Unknown);
    player.ArenaGlobalDeck().GetDeck(2).SetSlot(4, Unknown);
    player.ArenaGlobalDeck().SetMainChar(2, Unknown);
    // Counted with the unknown hero still inside, which is why one less is expected after loading.
    const int members = player.Characters().CountDeckMembers();

    PlayerData loaded;
    loaded.ResetAll();
    LoadPlayer(loaded, WritePlayer(player));
    EXPECT_EQ(loaded.Characters().CountDeckMembers(), members - 1);
    // A main hero has to be a member of the deck, also in the one that had lost its last hero.
    EXPECT_TRUE(loaded.Characters().GetDeck(1).Contains(loaded.Characters().GetDeck(1).GetMainChar()));
    EXPECT_TRUE(loaded.Characters().GetCurrentDeck().Contains(loaded.Characters().GetDeckMain()));
    EXPECT_FALSE(loaded.ArenaGlobalDeck().IsInDeck(2, Unknown));
    EXPECT_NE(loaded.ArenaGlobalDeck().GetMainChar(2), Unknown);

    Document moreDecks = WritePlayer(player);
    // Points far beyond the decks there are. Loading has to end up with a deck that has members.
    moreDecks.Map("AAUserData").Set("DeckID", 50);
    LoadPlayer(loaded, moreDecks);
    EXPECT_GT(loaded.Characters().CountDeckMembers(), 0);
}

TEST_F(PlayerDataTest, MailsAreSavedAsOneText)
{
    player.PostBox().Tick();
    // Entries are separated by commas, their fields by spaces. The first field tells whether the
    // mail was received, the third is the hour at which it ends, and the last two are goods and
    // count. The morning mail ends tomorrow at 9, yesterday's evening mail today at 18.
    EXPECT_EQ(WritePlayer(player).GetMap("PostNew").Get<std::string>("Info", ""),
              "0 1 2026122609 9 478 1 1000,0 1 2026122518 18 478 1 1000");

    Document document = WritePlayer(player);
    const std::string newer = "0 2 2027040400 29 545 9999 7,0 99 2027040400 29 545 1 7"; // unknown goods and kind
    // One mail already received, one unreadable entry, one with a count beyond 32 bits, one with
    // gold, and the two that this version doesn't know.
    document.Map("PostNew").Set(
        "Info", "1 1 2026122609 9 478 1 1000,rubbish,0 2 2027040400 29 545 1 3000000000,0 0 0 18 140 0 50," + newer);
    LoadPlayer(player, document);
    std::vector<PostMailEntry>& mails = player.PostBox().GetMails();
    // Three come from the text, and the fourth was added on loading. Unreadable and unknown
    // entries don't appear among them.
    ASSERT_EQ(mails.size(), 4u); // the evening's free mail was missing
    EXPECT_TRUE(mails[0].IsReceived());
    EXPECT_EQ(mails[1].GetReward(), RewardEntry(GoodsType::CRYSTAL, 3000000000));
    EXPECT_EQ(mails[2].GetReward(), RewardEntry(GoodsType::GOLD, 50));
    EXPECT_EQ(mails[3].GetDayValue(), 18);
    player.PostBox().ReceiveAll();
    // Entries with unknown goods or kind are kept as text and written back at the end, so that a
    // newer version can still hand them out.
    EXPECT_TRUE(WritePlayer(player).GetMap("PostNew").Get<std::string>("Info", "").ends_with("," + newer));
}

TEST_F(PlayerDataTest, GoodsAreClampedToValidRange)
{
    PlayerProfile& profile = player.Profile();
    profile.SetGoods(GoodsType::GOLD, 30);
    // Taking 50 from 30 stops at zero, but the whole 50 count as used.
    profile.AddGoods(GoodsType::GOLD, -50);
    EXPECT_EQ(profile.GetGoods(GoodsType::GOLD), 0);
    EXPECT_EQ(profile.GetUsedGoods(GoodsType::GOLD), 50);
    // An infinite amount is held at the largest finite number. Gains leave the count of used goods
    // as it was.
    profile.AddGoods(GoodsType::GOLD, std::numeric_limits<double>::infinity());
    EXPECT_EQ(profile.GetGoods(GoodsType::GOLD), std::numeric_limits<double>::max());
    EXPECT_EQ(profile.GetUsedGoods(GoodsType::GOLD), 50);
}

TEST_F(PlayerDataTest, ExperienceRaisesLevel)
{
    PlayerProfile& profile = player.Profile();
    // One point less than level 1 requires. The next call reaches it exactly, which raises the
    // level and leaves no rest.
    profile.SetExp(9000009);
    EXPECT_EQ(profile.GetLevel(), 1);
    profile.SetExp(9000010);
    EXPECT_EQ(profile.GetLevel(), 2);
    EXPECT_EQ(profile.GetExp(), 0);
    // One call raises at most 500 levels, here from 2 to 502. More experience than the level
    // requires may therefore be left over.
    profile.SetExp(1e12);
    EXPECT_EQ(profile.GetLevel(), 502); // the rest waits
    EXPECT_GT(profile.GetExp(), profile.GetRequiredExp());
}

TEST_F(PlayerDataTest, DailyResetRunsOncePerDay)
{
    PlayerProfile& profile = player.Profile();
    const auto setTickets = [&](double daily, double war) {
        profile.SetGoods(GoodsType::DAILY_DUNGEON_TICKET, daily);
        profile.SetGoods(GoodsType::GUILD_DUNGEON_WAR_TICKET, war);
    };
    setTickets(0, 0);
    player.Guild().SetDoingGuildWarBattle(true);
    // The day has not changed, so spent tickets stay spent and a running war battle goes on.
    profile.Tick();
    EXPECT_EQ(profile.GetGoods(GoodsType::DAILY_DUNGEON_TICKET), 0);
    EXPECT_TRUE(player.Guild().GetDoingGuildWarBattle());

    // Two days back is not a new day: nothing is reset, and nothing is saved.
    SkipHours(-48);
    profile.Tick();
    EXPECT_FALSE(host.bSaved);
    // 72 hours forward after 48 back is the day after the start, the first one that may reset.
    SkipHours(72);
    profile.Tick();
    EXPECT_EQ(profile.GetGoods(GoodsType::DAILY_DUNGEON_TICKET), 2);
    EXPECT_EQ(profile.GetGoods(GoodsType::GUILD_DUNGEON_WAR_TICKET), 1);
    EXPECT_FALSE(player.Guild().GetDoingGuildWarBattle()) << "closing the game now would cost the new ticket";
    EXPECT_TRUE(host.bSaved);

    // The tick in between stores a date 500 days ahead. After the correction that date must not be
    // waited for, so the very next day resets again.
    SkipHours(24 * 500); // a wrong clock must not block resets after its correction
    profile.Tick();
    SkipHours(-24 * 500);
    profile.Tick();
    setTickets(0, 0);
    SkipHours(24);
    profile.Tick();
    EXPECT_EQ(profile.GetGoods(GoodsType::DAILY_DUNGEON_TICKET), 2);

    // The reset fills up to 2 and 1 tickets, but a larger stock is left as it is.
    setTickets(3, 5);
    SkipHours(24);
    profile.Tick();
    EXPECT_EQ(profile.GetGoods(GoodsType::DAILY_DUNGEON_TICKET), 3);
    EXPECT_EQ(profile.GetGoods(GoodsType::GUILD_DUNGEON_WAR_TICKET), 5);
}

TEST_F(PlayerDataTest, TicketsRefillEveryFourHours)
{
    DungeonProgress& dungeon = player.Dungeons().GetDungeonRecord(BattleType::GOLD_DUNGEON);
    // A new player has six tickets, the full stock, so spending one starts the wait for the next.
    dungeon.SpendTickets(1);
    EXPECT_EQ(dungeon.GetTickets(), 5);
    SkipHours(3);
    player.Dungeons().Tick();
    EXPECT_EQ(dungeon.GetTickets(), 5);
    // Five hours have passed in all, which is one interval of four. The stock is full again, and a
    // ticket time of 0 means that no refill is running.
    SkipHours(2);
    player.Dungeons().Tick();
    EXPECT_EQ(dungeon.GetTickets(), 6);
    EXPECT_EQ(dungeon.GetTicketTime(), 0);

    dungeon.SetTickets(8); // bought
    // Seven are left, still more than the full six, so no refill starts.
    dungeon.SpendTickets(1);
    EXPECT_EQ(dungeon.GetTicketTime(), 0);
    EXPECT_EQ(dungeon.GetUsedTickets(), 2);

    SkipHours(24 * 365); // the clock was wrong when these were spent
    // Leaves 4 tickets and a refill time that lies a year ahead once the clock is right again.
    dungeon.SpendTickets(3);
    SkipHours(-24 * 365);
    // This tick brings the refill time back to the present. Five hours later one ticket has been
    // added: 4 + 1 = 5.
    player.Dungeons().Tick();
    SkipHours(5);
    player.Dungeons().Tick();
    EXPECT_EQ(dungeon.GetTickets(), 5);
}

TEST_F(PlayerDataTest, RewardsChangeTheirRecords)
{
    PlayerProfile& profile = player.Profile();
    const double gold = profile.GetGoods(GoodsType::GOLD);
    // The returned list tells what the player really got: entries that stand for a choice or a
    // calculation are replaced by their result, and equal goods may be joined.
    const RewardList rewards =
        GrantRewards(player,
                     {RewardEntry(GoodsType::GOLD, 100), RewardEntry(GoodsType::CHAR, 40101, 2, 2),
                      RewardEntry(GoodsType::GOLD, 250), RewardEntry(GoodsType::ARENA_TICKET, 3),
                      RewardEntry(GoodsType::PET_MYTH, 1), RewardEntry(GoodsType::MONTH_HOTTIME, 1),
                      RewardEntry(GoodsType::GOLD_STAGE, 3, 1, 1)},
                     RewardAddType::USER_QUEST);
    EXPECT_EQ(player.Characters().GetCharacter(40101)->GetQuantity(), 2);
    EXPECT_EQ(player.Dungeons().GetDungeonRecord(BattleType::ARENA).GetTickets(), 9);
    EXPECT_EQ(profile.GetGoods(GoodsType::CRYSTAL), 5000);

    const auto find = [&rewards](GoodsType type) {
        return std::ranges::find(rewards, type, &RewardEntry::GetGoodsType);
    };
    // The mythic pet was drawn at random, so it is found as an entry of a concrete pet, whose id
    // leads to its rarity.
    ASSERT_NE(find(GoodsType::PET), rewards.end());
    EXPECT_EQ(player.Pets().GetPet(find(GoodsType::PET)->GetGoodsId())->GetRarity(), 4);
    // Two lines of gold became one; that of three stages is a line of its own: 15 kills at 200, and eleven times that
    // for beginners.
    EXPECT_EQ(std::ranges::count(rewards, RewardEntry(GoodsType::GOLD, 350)), 1);
    EXPECT_EQ(std::ranges::count(rewards, RewardEntry(GoodsType::GOLD, 15 * 200 * 11)), 1);
    // The joined line of 350 and the 33000 from the stages both have to reach the stock, each of
    // them once.
    EXPECT_EQ(profile.GetGoods(GoodsType::GOLD), gold + 350 + 15 * 200 * 11);
}

} // namespace
} // namespace lantern
