// Upgrades of heroes, pets, relics and costumes, and their reset.
#include "features/characters/CharacterCollection.h"
#include "features/characters/CostumeCollection.h"
#include "features/characters/FigureCollection.h"
#include "features/growth/GrowStatData.h"
#include "features/growth/RelicCollection.h"
#include "features/pets/PetCollection.h"
#include "player/PlayerProfile.h"
#include "PlayerFixture.h"

namespace lantern {
namespace {

class UpgradeTest : public PlayerFixture
{
protected:
    // Makes a hero owned with a single copy. Level, break-throughs and weapon keep what earlier
    // calls in the test gave them, as the same hero is returned each time.
    OwnedCharacter& GetOwned(int charId, int transcend = 0)
    {
        OwnedCharacter& hero = *player.Characters().GetCharacter(charId);
        hero.SetQuantity(1);
        hero.SetTranscend(transcend);
        return hero;
    }
    double Goods(GoodsType type) const { return player.Profile().GetGoods(type); }

    static constexpr int TopHero = 40401;
    static constexpr int CommonHero = 40001;
    static constexpr int TopPet = 60033;
    static constexpr int RarePet = 60017;
    static constexpr int CommonPet = 60001;
};

TEST_F(UpgradeTest, HeroLevelCostsFollowTheirFormula)
{
    struct Case
    {
        int hero;
        int level;
        double exp;
        int cards;
    };
    // The experience is level^5 times a factor, plus 500. The factor is 10 for the common hero and
    // grows for the top one, from 770 at level 70 to 6720 at level 80. Cards are asked for at some
    // levels: 50 takes 1000 copies of the common hero, 49 none. The literals are doubles because
    // 49^5 * 10 is 2824752490, too large for an int.
    for (const Case& entry : {Case{CommonHero, 1, 510, 0},
                              {CommonHero, 49, 49. * 49 * 49 * 49 * 49 * 10 + 500, 0},
                              {CommonHero, 50, 312500000. * 10 + 500, 1000},
                              {TopHero, 70, 1680700000. * 770 + 500, 0},
                              {TopHero, 80, 3276800000. * 6720 + 500, 5}}) {
        OwnedCharacter& hero = GetOwned(entry.hero);
        hero.SetLevel(entry.level);
        EXPECT_EQ(hero.GetLevelUpExpCost(), entry.exp) << entry.level;
        EXPECT_EQ(hero.GetLevelUpCardCost(), entry.cards) << entry.level;
    }
    OwnedCharacter& hero = GetOwned(TopHero);
    // The base is 100000 for each break-through including the next, with a factor on top later on:
    // after five it's 600000 * 2.1 = 1260000, after seven 800000 * 3.5.
    const std::pair<int, double> breakThroughs[] = {{0, 100000}, {3, 400000}, {5, 1260000}, {7, 3.5 * 800000}};
    for (const auto& [count, cost] : breakThroughs) {
        hero.SetBreakThrough(count);
        EXPECT_EQ(hero.GetBreakThroughCost(), cost) << count;
    }
}

TEST_F(UpgradeTest, PetCostsAndBonusesGrowWithLevel)
{
    const auto getOwned = [this](int petId, int level) -> OwnedPet& {
        OwnedPet& pet = *player.Pets().GetPet(petId);
        pet.SetQuantity(1);
        pet.SetLevel(level);
        return pet;
    };
    struct Case
    {
        int pet;
        int level;
        double exp;
        int cards;
    };
    // Experience is 100 plus the level times 100, 140 or 180 for the common, rare and top pet: 100
    // + 13 * 140 = 1920 and 100 + 69 * 180 = 12520. Copies are needed just at certain levels, as
    // with heroes.
    for (const Case& entry : {Case{CommonPet, 1, 200, 0},
                              {TopPet, 10, 1900, 0},
                              {RarePet, 13, 1920, 0},
                              {CommonPet, 49, 5000, 0},
                              {CommonPet, 50, 5100, 4000},
                              {TopPet, 69, 12520, 8}}) {
        const OwnedPet& pet = getOwned(entry.pet, entry.level);
        EXPECT_EQ(pet.GetLevelUpExpCost(), entry.exp) << entry.level;
        EXPECT_EQ(pet.GetLevelUpCardCost(), entry.cards) << entry.level;
    }
    OwnedPet& pet = getOwned(CommonPet, 1);
    EXPECT_EQ(pet.GetBreakThroughCost(), 60000);
    pet.SetBreakThrough(1);
    EXPECT_EQ(pet.GetBreakThroughCost(), 80000);

    const double base = pet.GetRow().GetValue();
    // Level 1 gives the plain value of the table, and the break-through set above doesn't change
    // it. Each further level multiplies by 1.012, so level 3 has the factor twice.
    EXPECT_EQ(pet.GetStatValue(0), base);
    pet.SetLevel(3);
    EXPECT_NEAR(pet.GetStatValue(0) / base, 1.012 * 1.012, 1e-7);
    pet.SetTranscend(1);
    EXPECT_NEAR(pet.GetStatValue(0) / base, 1.012 * 1.012 * 1.155, 1e-7);
    // With these arguments the factor 1.155 is gone, although the pet still has its ascension;
    // 1.0012 takes its place.
    EXPECT_NEAR(pet.GetStatValue(0, true, 3) / base, 1.012 * 1.012 * 1.0012, 1e-7);
}

TEST_F(UpgradeTest, WeaponLevelsAreLimitedByAscension)
{
    OwnedCharacter& hero = GetOwned(TopHero, 2);
    player.Profile().SetGoods(GoodsType::TOWER_STONE, 3500);
    // Two ascensions allow two levels for each stat. HP is full after them, while HIT could still
    // rise but fails for lack of stones. The two levels took 3000 stones together, so 500 stay.
    EXPECT_EQ(hero.LevelUpWeapon(WeaponStatType::HP), UpgradeResult::Done);
    EXPECT_EQ(hero.LevelUpWeapon(WeaponStatType::HP), UpgradeResult::Done);
    EXPECT_EQ(hero.LevelUpWeapon(WeaponStatType::HP), UpgradeResult::AtMaximum);
    EXPECT_EQ(hero.LevelUpWeapon(WeaponStatType::HIT), UpgradeResult::NotEnough);
    EXPECT_EQ(Goods(GoodsType::TOWER_STONE), 500);
    EXPECT_EQ(hero.GetUsedTowerStone(), 3000);
    EXPECT_EQ(hero.GetWeaponStat(WeaponStatType::HP, 0), 20);
    EXPECT_TRUE(host.bSaved);
    // Ascension doesn't help the common hero: its weapon has no levels to gain.
    EXPECT_EQ(GetOwned(CommonHero, 2).LevelUpWeapon(WeaponStatType::HP), UpgradeResult::AtMaximum);
}

TEST_F(UpgradeTest, FameLevelsRaiseFiveStatsInTurn)
{
    OwnedCharacter& hero = GetOwned(TopHero, 1);
    // Far more stones than the 29000 that are used, so the loop ends at the level limit and not
    // for lack of goods.
    player.Profile().SetGoods(GoodsType::ARENA_GLOBAL_STONE, 1e6);
    while (hero.LevelUpFame() == UpgradeResult::Done) {
    }
    EXPECT_EQ(hero.GetFame().GetLevel(), 10);
    EXPECT_EQ(hero.GetUsedFameStone(), 29000);
    EXPECT_EQ(hero.GetFame().GetStepIndex(), 0); // the finished step stays until the next one opens
    hero.SetTranscend(2);
    EXPECT_EQ(hero.GetFame().GetStepIndex(), 1);

    struct Case
    {
        StatType stat;
        int level;
        double bonus;
    };
    // Each level raises one of five stats in turn: ATTACK at 1 and 6, DAMAGE_MITIGATION at 5 and
    // 10. The first rise gives 11 and each later one is 1 larger, so two make 11 + 12 = 23, and 20
    // rises by level 100 make 11 + ... + 30 = 410. A level of -1 stands for the hero's own level,
    // here 10.
    for (const Case& entry : {Case{StatType::ATTACK, 1, 11},
                              {StatType::ATTACK, 6, 23},
                              {StatType::DAMAGE_MITIGATION, 4, 0},
                              {StatType::DAMAGE_MITIGATION, 5, 11},
                              {StatType::DAMAGE_MITIGATION, -1, 23},
                              {StatType::HP, 100, 410}})
        EXPECT_EQ(hero.GetFame().GetStatBonus(entry.stat, entry.level), entry.bonus) << entry.level;
}

TEST_F(UpgradeTest, LockedPotentialSlotsStayAndRaiseRollCost)
{
    OwnedCharacter& hero = GetOwned(TopHero, 3);
    std::vector<CharPotentialSlot>& slots = hero.GetPotentials();
    // Pays for one roll without locks at 500 and exactly 50 rolls with two locks at 1100.
    player.Profile().SetGoods(GoodsType::ARENA_STONE, 500 + 1100 * 50);
    EXPECT_EQ(hero.RollPotentialsAsync().Result(), UpgradeResult::Done);
    // Three ascensions open the first three slots; the fourth must stay empty.
    EXPECT_NE(slots[2].GetOption(), PotentialType::NONE);
    EXPECT_EQ(slots[3].GetOption(), PotentialType::NONE);

    slots[0].SetOption(PotentialType::HIT);
    slots[0].SetGrade(4);
    slots[0].SetLocked(true);
    slots[1].SetLocked(true);
    // A lock on a closed slot mustn't raise the price. If it did, the total used below wouldn't
    // come out at 50 rolls.
    slots[5].SetLocked(true); // not open yet
    while (hero.RollPotentialsAsync().Result() == UpgradeResult::Done) {
    }
    EXPECT_EQ(hero.GetUsedArenaStone(), 500 + 1100 * 50);
    EXPECT_EQ(slots[0].GetOption(), PotentialType::HIT);
    // At least, not equal, because the open third slot may have rolled HIT too.
    EXPECT_GE(hero.GetPotentialTotal(PotentialType::HIT), slots[0].GetValue());
    // Now all open slots are locked, so a roll could change nothing and is refused even with
    // plenty of stones.
    slots[2].SetLocked(true);
    player.Profile().SetGoods(GoodsType::ARENA_STONE, 1e6);
    EXPECT_EQ(hero.RollPotentialsAsync().Result(), UpgradeResult::NothingToDo);
    EXPECT_EQ(GetOwned(CommonHero, 3).RollPotentialsAsync().Result(), UpgradeResult::NothingToDo);
}

TEST_F(UpgradeTest, LevelResetRefundsCosts)
{
    PlayerProfile& profile = player.Profile();
    OwnedPet& pet = *player.Pets().GetPets().GetOrder().front();
    pet.SetQuantity(1);
    OwnedCharacter& common = GetOwned(CommonHero);
    OwnedCharacter& top = GetOwned(TopHero);
    // At level 1 there's nothing to refund.
    EXPECT_EQ(common.ResetLevel(), UpgradeResult::NothingToDo);

    profile.SetGoods(GoodsType::EXP, 1e7);
    profile.SetGoods(GoodsType::EXP_PET, 1e4);
    // The casts give the list one element type, since heroes and pets meet in their base class.
    // Four level-ups take each card from 1 to 5.
    for (SummonedCard* card :
         {static_cast<SummonedCard*>(&common), static_cast<SummonedCard*>(&top), static_cast<SummonedCard*>(&pet)})
        for (int level = 1; level < 5; ++level)
            ASSERT_EQ(card->LevelUp(), UpgradeResult::Done);
    EXPECT_EQ(common.ResetLevel(), UpgradeResult::Done); // free
    // A refused reset must leave the level as it was, so the hero can be reset later with its
    // costs still known.
    EXPECT_EQ(top.ResetLevel(), UpgradeResult::NotEnough);
    EXPECT_EQ(top.GetLevel(), 5);
    // Exactly the price of the two paid resets, hero and pet together.
    profile.SetGoods(GoodsType::CRYSTAL, 10000);
    EXPECT_EQ(top.ResetLevel(), UpgradeResult::Done);
    EXPECT_EQ(pet.ResetLevel(), UpgradeResult::Done);
    EXPECT_EQ(Goods(GoodsType::CRYSTAL), 0);
    // Both kinds of experience are back at their starting amounts, so the refund is complete.
    EXPECT_EQ(Goods(GoodsType::EXP), 1e7);
    EXPECT_EQ(Goods(GoodsType::EXP_PET), 1e4);
    // The sum of 3 means that all three are back at level 1.
    EXPECT_EQ(common.GetLevel() + top.GetLevel() + pet.GetLevel(), 3);
}

TEST_F(UpgradeTest, GrowthResetRefundsCosts)
{
    GrowStatData& stats = player.GrowStats();
    PlayerProfile& profile = player.Profile();
    profile.SetGoods(GoodsType::TOTEM, 1000);
    // One crystal less than the reset costs. The empty tab still answers NothingToDo, so that case
    // is found before the price matters.
    profile.SetGoods(GoodsType::CRYSTAL, 4999);
    EXPECT_EQ(stats.ResetTab(GrowTabType::TOTEM), UpgradeResult::NothingToDo);
    // Spends totems until the next level can't be paid or isn't allowed. A remainder may stay; the
    // refund is checked against the full 1000.
    while (stats.LevelUp(GrowStatType::HIT_TOTEM)) {
    }
    const std::int64_t level = stats.GetStatLevel(GrowStatType::HIT_TOTEM);
    EXPECT_GT(level, 0);
    EXPECT_EQ(stats.ResetTab(GrowTabType::TOTEM), UpgradeResult::NotEnough);
    EXPECT_EQ(stats.GetStatLevel(GrowStatType::HIT_TOTEM), level);
    profile.AddGoods(GoodsType::CRYSTAL, 1);
    EXPECT_EQ(stats.ResetTab(GrowTabType::TOTEM), UpgradeResult::Done);
    EXPECT_EQ(stats.GetStatLevel(GrowStatType::HIT_TOTEM), 0);
    EXPECT_EQ(Goods(GoodsType::TOTEM), 1000);
    // The refund also takes the totems out of the used amount, so a second reset couldn't pay them
    // again. The crystals stay counted as used.
    EXPECT_EQ(profile.GetUsedGoods(GoodsType::TOTEM), 0);
    EXPECT_EQ(profile.GetUsedGoods(GoodsType::CRYSTAL), 5000);
}

TEST_F(UpgradeTest, RelicsLevelUpWithCopies)
{
    RelicCollection& relics = player.Relics();
    RelicRecord& relic = *relics.GetRelics().GetOrder().front();
    // The chance falls with the level. The pairs 2 and 3, and 410 and 411, sit on either side of a
    // drop by one point.
    const std::pair<int, int> rates[] = {{0, 100},  {2, 100},  {3, 99},  {50, 88},
                                         {150, 66}, {250, 42}, {410, 6}, {411, 5}};
    for (const auto& [level, rate] : rates) {
        relic.SetLevel(level);
        EXPECT_EQ(relic.GetSuccessRate(), rate) << level;
    }

    // At level 0 the chance is 100 percent, so the result doesn't depend on the random numbers.
    // One of the two copies is used up.
    relic.SetLevel(0);
    relic.SetQuantity(2);
    EXPECT_EQ(relics.UseCopyAsync(relic).Result(), RelicUse::Success);
    EXPECT_EQ(relic.GetQuantity(), 1);
    // A relic at its highest level has no use for copies, so the whole stack is sold at once: 7
    // copies for 700 crystals. The next call finds none left.
    relic.SetLevel(relic.GetRow().GetLevelMax());
    relic.SetQuantity(7);
    EXPECT_EQ(relics.UseCopyAsync(relic).Result(), RelicUse::Sold);
    EXPECT_EQ(relics.UseCopyAsync(relic).Result(), RelicUse::None);
    EXPECT_EQ(Goods(GoodsType::CRYSTAL), 700);

    // One success is enough to finish the relic, and the copies left over are sold. The checks
    // follow right after Forget, so the task has to be done by the time it returns.
    relic.SetLevel(relic.GetRow().GetLevelMax() - 1);
    relic.SetQuantity(200);
    relics.LevelUpAllAsync().Forget();
    EXPECT_TRUE(relic.IsFinished());
    EXPECT_GT(Goods(GoodsType::CRYSTAL), 700);
    // The return counts both sales, and the player had no crystals before them.
    EXPECT_EQ(relics.GetCrystalReturn(), Goods(GoodsType::CRYSTAL));
}

TEST_F(UpgradeTest, CollectionStepsAreClaimedOnce)
{
    using enum CollectionKind;
    OwnedCharacter& common = GetOwned(CommonHero);
    common.SetLevel(35);
    // Asking for a step that isn't reached pays nothing, not even the lower steps that are. They
    // stay open, and the next line collects three of them for 300.
    EXPECT_EQ(common.ReceiveCollection(LEVEL, 3), 0) << "level 40 isn't reached";
    EXPECT_EQ(common.ReceiveCollection(LEVEL, 2), 300) << "with the two before it";
    EXPECT_EQ(common.ReceiveCollection(LEVEL, 2), 0) << "taken before";
    EXPECT_FALSE(common.HasAnyCollectionReward());

    OwnedCharacter& top = GetOwned(TopHero, 3);
    EXPECT_EQ(top.ReceiveCollection(TRANSCEND, 0), 100);
    top.SetLevel(90);
    // Pays what is still open on all heroes, so neither the 100 just taken nor the common hero's
    // 300 appears again.
    EXPECT_EQ(player.Characters().ReceiveAllCollections(), 200 + 300 + 4500);
    EXPECT_FALSE(player.Characters().HasAnyCollectionReward());
    EXPECT_EQ(player.Characters().ReceiveAllCollections(), 0);
}

TEST_F(UpgradeTest, CostumesAscendThreeTimes)
{
    CostumeData& costume = *player.Costumes().FindCostumeById(1201);
    EXPECT_EQ(costume.Transcend(), UpgradeResult::NotEnough);
    // Enough copies for all ascensions. Refunds wait until the last one is done; before that no
    // copy counts as spare.
    costume.SetQuantity(5);
    EXPECT_FALSE(costume.NeedsCopies());
    EXPECT_TRUE(costume.RefundSpareCopies().empty()); // they may still be needed
    while (costume.Transcend() == UpgradeResult::Done) {
    }
    EXPECT_EQ(player.Costumes().GetTotalBonus(), 9);
    // The copies that the ascensions didn't use turn into pieces as a single reward, and the stack
    // ends at 0.
    EXPECT_EQ(costume.RefundSpareCopies(), RewardList{RewardEntry(GoodsType::COSTUME_PIECE, 44000)});
    EXPECT_EQ(costume.GetQuantity(), 0);
}

TEST_F(UpgradeTest, FiveFiguresCombineToTheNextOne)
{
    FigureCollection& figures = player.Figures();
    const auto get = [&figures](int order) -> OwnedFigure& { return *figures.GetFigureByOrder(order); };
    get(0).SetQuantity(25);
    EXPECT_TRUE(figures.HasEnoughCardsNoti());
    // Figures made on the way are combined again in the same call: 25 of the first give 5 of the
    // second, and those give 1 of the third. The list reports both kinds, even though the five are
    // already used up.
    const SummonResultList made = figures.ComposeAll();
    EXPECT_EQ(made, (SummonResultList{{get(1).GetId(), 5}, {get(2).GetId(), 1}}));
    EXPECT_EQ(get(0).GetQuantity() + get(1).GetQuantity(), 0);
    EXPECT_EQ(get(2).GetQuantity(), 1);
    // Cost and bonus can be read although no copy is left. The bonus grows by a factor of 1.06 per
    // level above the first, so level 3 has it twice.
    EXPECT_EQ(get(0).GetLevelUpCost(), 107);
    get(0).SetLevel(3);
    EXPECT_DOUBLE_EQ(get(0).GetStatPercent(), get(0).GetRow().GetValue() * 1.06 * 1.06);
}

} // namespace
} // namespace lantern
