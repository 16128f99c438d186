#include "player/PlayerPresets.h"

#include "core/constants/Events.h"
#include "core/constants/Growth.h"
#include "core/constants/Party.h"
#include "core/constants/Time.h"
#include "core/DungeonTable.h"
#include "core/GoodsInfo.h"
#include "features/characters/CharacterCollection.h"
#include "features/characters/CostumeCollection.h"
#include "features/characters/FigureCollection.h"
#include "features/dungeons/AdvancementProgress.h"
#include "features/dungeons/AdventureProgress.h"
#include "features/dungeons/DungeonDataSet.h"
#include "features/dungeons/DungeonRewardTracks.h"
#include "features/dungeons/TowerProgress.h"
#include "features/events/AttendanceState.h"
#include "features/events/GuideProgress.h"
#include "features/events/PostBox.h"
#include "features/events/QuestProgressBook.h"
#include "features/events/SevenDayState.h"
#include "features/events/StoryProgress.h"
#include "features/growth/BossRaidDiceRoll.h"
#include "features/growth/GrowStatData.h"
#include "features/growth/RelicCollection.h"
#include "features/pets/PetCollection.h"
#include "features/shop/EventPassProgress.h"
#include "player/CharDeck.h"
#include "player/PlayerData.h"
#include "player/PlayerProfile.h"
#include "player/StageDropProgress.h"
#include "player/UserStateFlags.h"
#include "tables/TableManager.h"

#include <algorithm>
#include <cmath>
#include <map>

namespace lantern {

namespace {

// Presets don't use random numbers, so that they are always the same.

void FinishGuide(PlayerData& player, int steps)
{
    RewardList rewards; // unused: presets set the goods directly
    for (; steps > 0 && player.Guide().GetState() == GuideState::GUIDE; --steps) {
        const GuideRow& row = player.Guide().GetCurrent().GetRow();
        player.Guide().AddProgress(row.GetProgressType(), row.GetProgress());
        player.Guide().Receive(rewards);
    }
}

void FinishStory(PlayerData& player, int steps)
{
    RewardList rewards;
    for (; steps > 0 && player.Story().GetCurrent(); --steps) {
        const StoryRow& row = player.Story().GetCurrent()->GetRow();
        player.Story().AddProgress(row.GetProgressType(), row.GetProgress());
        player.Story().Receive(rewards);
    }
}

void MakeStarter(PlayerData& player)
{
    PlayerProfile& profile = player.Profile();
    profile.SetNickName("Ember");
    profile.SetStage(12);
    profile.SetGoods(GoodsType::GOLD, 20000);
    profile.SetGoods(GoodsType::EXP, 50000);
    profile.SetGoods(GoodsType::CRYSTAL, 3000);
    for (const int charId : {40001, 40002, 40101})
        player.Characters().GetCharacter(charId)->SetQuantity(7);
    player.Characters().AutoFillDeck();
    FinishGuide(player, 6);
}

// --- late ---

constexpr std::int64_t LateStage = 71250; // unlocks the last member of the party

void SetCurrencies(PlayerProfile& profile)
{
    static const std::map<GoodsType, double> amounts = {
        {GoodsType::GOLD, 5e13},          {GoodsType::EXP, 5e14},
        {GoodsType::EXP_PET, 5e6},        {GoodsType::CRYSTAL, 400000},
        {GoodsType::BREAKTHROUGH, 5e6},   {GoodsType::GUILD_DUNGEON_TICKET, 1},
        {GoodsType::BOSS_RAID_TICKET, 2}, {GoodsType::GUILD_DUNGEON_WAR_TICKET, 1},
        {GoodsType::GOLDEN_KEY, 300},     {GoodsType::DAILY_DUNGEON_TICKET, 2}};
    for (const GoodsType goods : EnumMembers<GoodsType>())
        if (GetGoodsInfo(goods).inProfile)
            profile.SetGoods(goods, amounts.contains(goods) ? amounts.at(goods) : 25000);
}

// Adds up the cost of each level, which a reset refunds.
template <class Card>
void BuyLevels(Card& card, std::int64_t level, double (Card::*getCost)() const)
{
    double spent = 0;
    for (card.SetLevel(1); card.GetLevel() < level; card.SetLevel(card.GetLevel() + 1))
        spent += (card.*getCost)();
    card.SetUsedExp(spent);
}

void LevelUpCard(SummonedCard& card, int number)
{
    card.SetQuantity(20 + number * 7 % 50);
    card.SetTranscend(8 - number % 4);
    while (card.GetBreakThrough() <= card.GetMaxBreakThrough() / 2 &&
           card.CheckBreakThrough() != UpgradeResult::NeedsTranscend)
        card.SetBreakThrough(card.GetBreakThrough() + 1);
    BuyLevels(card, card.GetMaxLevel() - number % 5, &SummonedCard::GetLevelUpExpCost);
    if (card.IsTopRarity()) {
        card.GetIfrit().SetBreakThrough(25);
        card.GetIfrit().SetLevel(120 + number % 10);
    }
}

void SetSummonProgress(SummonCollection& cards)
{
    cards.SetSummonLevel(8);
    cards.SetSummonRewardLevel(6);
    cards.SetSummonCountTotal(32500);
    cards.FindCounter(SummonCollection::StandingBanner)->SetCeilingCount(32500);
    cards.FindCounter(SummonCollection::StandingBanner)->SetReceiveCount(30000);
}

void LevelUpHeroes(CharacterCollection& heroes)
{
    constexpr int FirstMissing = 40102, LastMissing = 40105;
    constexpr int LastHero = 40426; // later ones are missing, too
    int number = 0;
    for (OwnedCharacter* hero : heroes.GetCharacters()) {
        const int id = hero->GetId();
        if ((id >= FirstMissing && id <= LastMissing) || id > LastHero)
            continue;
        LevelUpCard(*hero, ++number);
        if (!hero->IsTopRarity())
            continue;
        hero->GetFame().SetLevel(hero->GetTranscend() * GameConstants::FameLevelStep - 4);
        for (const WeaponStatType stat : EnumMembers<WeaponStatType>())
            hero->GetWeapon(stat).SetLevel(hero->GetTranscend() - number % 3);
        int slots = 0;
        for (CharPotentialSlot& slot : hero->GetPotentials()) {
            slot.SetOption(static_cast<PotentialType>((number + slots) % ToInt(PotentialType::MAX)));
            slot.SetGrade(GameConstants::TopRarity - slots % 4);
            ++slots;
        }
    }
    heroes.AutoFillDeck();
    SetSummonProgress(heroes);
}

// Seals are at the beginning of their first stats; on all other tabs, the last stats are unlocked.
std::int64_t GetLateLevel(const GrowStatRow& row)
{
    constexpr std::int64_t UnlimitedStatLevel = 5000;
    switch (row.tab) {
    case GrowTabType::ENCHANT:
        return 50000;
    case GrowTabType::LEVEL:
        return 22000;
    case GrowTabType::SEAL:
        return row.bLast ? 0 : 1500;
    default:
        return row.levelMax == GrowStatRow::NoMaximum ? UnlimitedStatLevel : row.levelMax;
    }
}

void LevelUpGrowStats(PlayerProfile& profile, GrowStatData& stats)
{
    for (const GrowStatRow& row : GetGrowStatRows()) {
        const std::int64_t levels = GetLateLevel(row);
        stats.SetStatLevel(row.stat, levels);
        const GoodsType goods = GetGrowTabRow(row.tab).goods;
        if (goods == GoodsType::NONE)
            continue;
        double spent = profile.GetUsedGoods(goods);
        for (std::int64_t level = 1; level <= levels; ++level)
            spent += std::floor(GetGrowPrice(row.price, static_cast<double>(level)));
        profile.SetUsedGoods(goods, spent);
    }
    const std::int64_t points = stats.GetStatLevel(GrowStatType::ATTACK_LEVEL);
    stats.SetLevelPointIndex(points / GameConstants::LevelStatCapStep);
    stats.SetLevelPointUse(points * 4);
}

void FillCollections(PlayerData& player)
{
    constexpr int LastPet = 60040; // later ones are missing, as for most players
    int number = 0;
    for (OwnedPet* pet : player.Pets().GetPets())
        if (pet->GetId() <= LastPet)
            LevelUpCard(*pet, ++number);
    player.Pets().SetEquippedPetId(LastPet);
    SetSummonProgress(player.Pets());
    for (OwnedFigure* figure : player.Figures().GetFigures()) {
        figure->SetQuantity(4 + ++number % 5);
        BuyLevels(*figure, 15 + number % 15, &OwnedFigure::GetLevelUpCost);
    }
    for (RelicRecord* relic : player.Relics().GetRelics()) {
        relic->SetLevel(relic->GetRow().GetLevelMax() - ++number % 150);
        relic->SetQuantity(number % 3);
    }
    constexpr int LastCostume = 1224;
    for (const auto& [charId, rows] : Tables().GetCostumeRows())
        for (const CostumeRow& row : rows) {
            if (row.GetId() > LastCostume)
                continue;
            CostumeData& costume = *player.Costumes().FindCostume(charId, row.GetId());
            costume.SetQuantity(++number % 3);
            costume.SetTranscend(costume.IsLocked() ? 0 : 1);
        }
}

void ClearDungeons(PlayerData& player)
{
    for (const DungeonInfo& info : GetDungeonInfos()) {
        DungeonProgress& dungeon = player.Dungeons().GetDungeonRecord(info.type);
        const int cleared = dungeon.GetValueCount() * 2 / 3;
        for (int stage = 0; stage < cleared; ++stage)
            dungeon.SetValue(stage, info.clearScore);
        dungeon.SetFloorIndex(cleared);
    }
    player.Dungeons().AddArenaRating(3200);
    player.Dungeons().AddGlobalArenaRating(2400);
    player.Dungeons().GetDungeonRecord(BattleType::WORLDBOSS).SetValue(0, 1e15);

    const auto getProgress = [](std::size_t stageCount) { return static_cast<int>(stageCount * 3 / 4); };
    player.Adventure().SetIndex(getProgress(Tables().GetAdventureStages().size()));
    player.Tower().SetIndex(getProgress(Tables().GetTowerRows().size()));
    player.TowerChar().SetIndex(getProgress(Tables().GetTowerCharRows().size()));
    player.Advancement().SetStep(getProgress(Tables().GetAdvancementRows().size()));
    player.BossRaidDice().SetIndex(12);
    player.BossRaidDice().SetStat(45);
    for (int step = 0; step < 300; ++step)
        player.Training().LevelUp();
    player.Training().SetDamageMax(player.Training().GetDamageTarget() * 1.1);
    player.TouchDungeon().SetDamageMax(40);
    player.AvoidDungeon().SetBestTime(30);
    for (int deck = 0; deck < GameConstants::ArenaDeckCount; ++deck) {
        player.ArenaGlobalDeck().AutoFill(deck);
        player.BossRaidDeck().AutoFill(deck);
    }
}

// Each feature has some rewards to claim.
void SetEventProgress(PlayerData& player)
{
    player.StageDrop().SetIndex(static_cast<int>(LateStage / 100) - 3);
    for (const PassType pass : EnumMembers<PassType>())
        if (pass != PassType::LEVEL3 && pass != PassType::STAGE3)
            player.PassProgress().ReceiveAll(pass);
    player.Attendance().SetDayIndex(3);
    player.SevenDay().SetDay(4);
    for (const QuestProgressKind kind : EnumMembers<QuestProgressKind>())
        player.Quests().AddQuestProgress(kind, 5);
    for (const QuestType type : {QuestType::DAY, QuestType::REPEAT, QuestType::DICE, QuestType::REPEAT_EVENT})
        if (!player.Quests().HasCompleteQuest(type)) { // their goals are higher
            const QuestRow& first = Tables().GetQuestRows().Find(type).front();
            player.Quests().AddQuestProgress(first.GetProgressType(), first.GetProgress());
        }
    player.PostBox().Tick();
    player.PostBox().AddMonthlyProductMails(PostMailKind::MONTH_CRYSTAL, true);
    FinishGuide(player, GameConstants::GuideEndId - GameConstants::FirstGuideId);
    FinishStory(player, static_cast<int>(Tables().GetStoryRows().size()) - 3);
}

void MakeLate(PlayerData& player)
{
    player.Profile().SetNickName("Halcyon");
    player.Profile().SetLevel(900);
    player.Profile().SetStage(LateStage);
    SetCurrencies(player.Profile());
    LevelUpHeroes(player.Characters());
    LevelUpGrowStats(player.Profile(), player.GrowStats());
    FillCollections(player);
    ClearDungeons(player);
    SetEventProgress(player);
}

// --- grown ---

constexpr double LargeAmount = 8'888'888;
constexpr double AbbreviatedAmount = 8.88e16; // of goods that screens show with units

void MaximizeCard(SummonedCard& card)
{
    card.SetQuantity(8888);
    if (!card.IsTopRarity())
        return;
    card.GetIfrit().SetBreakThrough(Ifrit::GetMaxBreakThrough() - 1);
    card.GetIfrit().SetLevel(card.GetIfrit().GetMaxLevel());
}

void MakeGrown(PlayerData& player)
{
    MakeLate(player);
    PlayerProfile& profile = player.Profile();
    profile.SetNickName("Wanderwillow");
    profile.SetLevel(8888);
    profile.SetStage(600'000);
    for (const GoodsType goods : EnumMembers<GoodsType>())
        if (profile.GetGoods(goods) > 1000) // without tickets, which stay few
            profile.SetGoods(goods,
                             goods == GoodsType::GOLD || goods == GoodsType::EXP ? AbbreviatedAmount : LargeAmount);
    for (OwnedCharacter* hero : player.Characters().GetCharacters())
        MaximizeCard(*hero);
    for (OwnedPet* pet : player.Pets().GetPets())
        MaximizeCard(*pet);
    for (OwnedFigure* figure : player.Figures().GetFigures())
        figure->SetQuantity(8888);
}

using PresetFunction = void (*)(PlayerData&);

PresetFunction FindPreset(std::string_view name)
{
    static const std::map<std::string_view, PresetFunction> presets = {
        {"starter", MakeStarter}, {"late", MakeLate}, {"grown", MakeGrown}};
    const auto found = presets.find(name);
    return found == presets.end() ? nullptr : found->second;
}

} // namespace

std::unique_ptr<PlayerData> MakePlayerPreset(std::string_view name)
{
    const PresetFunction setUp = FindPreset(name);
    if (!setUp)
        return nullptr;
    auto player = std::make_unique<PlayerData>();
    player->ResetAll();
    player->StateFlags().SetResetUpdate(GameConstants::DataVersion);
    setUp(*player);
    return player;
}

} // namespace lantern
