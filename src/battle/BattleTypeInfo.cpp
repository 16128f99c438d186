/*
 * Keeps the fixed settings of the battle types in a constant table and hands out the row for a
 * given type. The rows are built from small named presets for goals, enemy behaviour, time limits
 * and intros, so a change to a preset reaches every row that names it. A lookup uses the numeric
 * value of the type as its index, which works only while the rows follow the order of the enum; a
 * check during compilation enforces this.
 */
#include "battle/BattleTypeInfo.h"

#include "core/constants/Battle.h"

#include <array>

namespace lantern {

namespace {
using namespace GameConstants;
using enum BattleType;
using enum PopupId;
using SoundId::BGM_ARENA, SoundId::BGM_BATTLE, SoundId::BGM_LOBBY, SoundId::BGM_STONE_DUNGEON, SoundId::BGM_TOWER,
    SoundId::BGM_WORLDBOSS;

constexpr BattlePanel Lobby = BattlePanel::Lobby, Boss = BattlePanel::Boss, Dungeon = BattlePanel::Dungeon,
                      Duel = BattlePanel::Duel;

constexpr float Short = TimeLimitShortDungeon, Long = TimeLimitDungeon;
// In seconds. Duels use ReadyScreen, WORLDBOSS uses BossIntro and TRAINING uses TrainerIntro; the
// other rows have 0 and start without an intro.
constexpr float ReadyScreen = 2.4f, BossIntro = 1.4f, TrainerIntro = 1.9f;
// Far outside the field; TOUCH_DUNGEON, the one row that uses it, thus shows no party.
constexpr float Away = BattleTypeInfo::AwayX;

constexpr BattleGoal ScoreOnly{WinCondition::Never};
constexpr BattleGoal AlwaysWon{WinCondition::Always};
// Wins and losses keep their default of 1, so the first round decides the match.
constexpr BattleGoal OneRound{WinCondition::HpRatio};
// Counts enemies once they are killed, whereas Despawn below waits until their death animation is
// over and they have left the field.
constexpr BattleGoal Kill(int count)
{
    return {WinCondition::Score, count};
}
constexpr BattleGoal Despawn(int count)
{
    return {WinCondition::Defeated, count};
}
// In order: condition, enemy count, wins, losses. A match standing at 1:1 has reached neither
// limit of 2, so a third round decides it.
constexpr BattleGoal BestOfThree{WinCondition::HpRatio, 0, 2, 2};
// Three rounds have to be won, but a single lost one ends the match. The enemy count applies to
// each round.
constexpr BattleGoal WinThree{WinCondition::Defeated, ClearScoreBossRaid, 3, 1};

constexpr EnemyBehaviour Fights{EnemyBehaviour::Fight, EnemyMoveSpeed};
constexpr EnemyBehaviour Duels{EnemyBehaviour::Fight, DuelMoveSpeed};
constexpr EnemyBehaviour Strolls{EnemyBehaviour::Wander, EnemyMoveSpeed};
// Wanders like Strolls, but at a fifth of the speed.
constexpr EnemyBehaviour Idles{EnemyBehaviour::Wander, EnemyMoveSpeed * 0.2f};
constexpr EnemyBehaviour Stands{EnemyBehaviour::Stand, EnemyMoveSpeed};

// Returned for types without a row, so that callers get a valid reference with no time limit and
// no result screen instead of having to test for null.
constexpr BattleTypeInfo NoBattle{NONE, Lobby, 0, 0, 0, 0, SoundId::NONE, ScoreOnly, Stands, None};

// clang-format off
constexpr std::array<BattleTypeInfo, ToInt(MAX)> BattleTypes = {{
    // type                panel    seconds             opening         x  map  music              goal                             enemies  result
    {LOBBY,                Lobby,   0,                  0,              -6, 0, BGM_LOBBY,         ScoreOnly,                       Fights,  None},
    {LOBBY_STAGE_BOSS,     Boss,    TimeLimitStageBoss, 0,              -6, 0, BGM_LOBBY,         ScoreOnly,                       Fights,  None},
    {GOLD_DUNGEON,         Dungeon, Short,              0,               0, 5, BGM_STONE_DUNGEON, ScoreOnly,                       Strolls, UIPopupDungeonResult},
    {EXP_DUNGEON,          Dungeon, Short,              0,               0, 4, BGM_STONE_DUNGEON, ScoreOnly,                       Stands,  UIPopupDungeonResult},
    {RELIC_DUNGEON,        Boss,    Long,               0,             -10, 4, BGM_WORLDBOSS,     Kill(ClearScoreRelicDungeon),    Fights,  UIPopupRelicDungeonResult},
    {WORLDBOSS,            Dungeon, Long,               BossIntro,     -10, 7, BGM_WORLDBOSS,     ScoreOnly,                       Fights,  UIPopupDungeonResult},
    {ARENA,                Duel,    TimeLimitArena,     ReadyScreen,    -6, 3, BGM_ARENA,         OneRound,                        Duels,   UIPopupArenaResult},
    {ADVANCEMENT,          Duel,    TimeLimitArena,     ReadyScreen,    -6, 3, BGM_ARENA,         OneRound,                        Duels,   UIPopupArenaResult},
    {ADVENTURE,            Boss,    Long,               0,               0, 0, BGM_BATTLE,        Despawn(ClearScoreAdventure),    Fights,  UIPopupAdventureResult},
    {TOWER,                Boss,    Long,               0,               0, 3, BGM_TOWER,         Despawn(ClearScoreTower),        Fights,  UIPopupTowerResult},
    {TOWER_CHAR,           Boss,    Long,               0,             -10, 6, BGM_TOWER,         Despawn(ClearScoreTowerChar),    Fights,  UIPopupTowerCharResult},
    {TRAINING,             Dungeon, Long,               TrainerIntro,  -10, 1, BGM_BATTLE,        AlwaysWon,                       Stands,  UIPopupDungeonResult},
    {TREASURE_CHAR,        Boss,    Long,               0,               0, 6, BGM_TOWER,         Kill(StageMonsterCount),         Fights,  UIPopupTreasureResult},
    {TREASURE_PET,         Boss,    Long,               0,               0, 1, BGM_STONE_DUNGEON, Kill(ClearScoreAdventure),       Idles,   UIPopupTreasureResult},
    {TOTEM_DUNGEON,        Boss,    Long,               0,             -10, 7, BGM_WORLDBOSS,     Kill(ClearScoreTotemDungeon),    Fights,  UIPopupRelicDungeonResult},
    {GUILD_BOSS,           Boss,    Long,               0,             -10, 0, BGM_WORLDBOSS,     ScoreOnly,                       Fights,  UIPopupGuildDungeonBossResult},
    {DAILY_DUNGEON,        Boss,    Long,               0,               0, 0, BGM_BATTLE,        Despawn(ClearScoreAdventure),    Fights,  UIPopupDailyDungeonResult},
    {TOUCH_DUNGEON,        Dungeon, Short,              0,            Away, 5, BGM_STONE_DUNGEON, AlwaysWon,                       Strolls, UIPopupDungeonResult},
    {BREAKTHROUGH_DUNGEON, Dungeon, Short,              0,               0, 2, BGM_STONE_DUNGEON, ScoreOnly,                       Stands,  UIPopupDungeonResult},
    {IFRIT_DUNGEON,        Boss,    Long,               0,             -10, 2, BGM_WORLDBOSS,     Kill(ClearScoreRelicDungeon),    Fights,  UIPopupRelicDungeonResult},
    {FIGURE_DUNGEON,       Boss,    Long,               0,              -6, 6, BGM_TOWER,         Kill(ClearScoreFigureDungeon),   Fights,  UIPopupTreasureResult},
    {GUILD_WAR,            Duel,    TimeLimitArena,     ReadyScreen,    -6, 6, BGM_ARENA,         OneRound,                        Duels,   UIPopupGuildDungeonWarResult},
    {ARENA_GLOBAL,         Duel,    TimeLimitArena,     ReadyScreen,    -6, 3, BGM_ARENA,         BestOfThree,                     Duels,   UIPopupArenaResult},
    {EVENT_DUNGEON,        Boss,    Long,               0,              -6, 0, BGM_BATTLE,        Despawn(ClearScoreEventDungeon), Fights,  UIPopupEventDungeonResult},
    {BOSS_RAID,            Boss,    TimeLimitStageBoss, 0,              -6, 0, BGM_WORLDBOSS,     WinThree,                        Fights,  UIPopupBossRaidResult},
}};
// clang-format on

constexpr bool AreInOrder()
{
    // Rows left out at the end would be filled with zeros, and their type 0 is LOBBY rather than
    // their index, so this loop finds missing rows as well as swapped ones. One row too many
    // doesn't compile in the first place.
    for (int index = 0; index < ToInt(MAX); ++index)
        if (BattleTypes[index].type != BattleType(index))
            return false;
    return true;
}
static_assert(AreInOrder(), "rows must be in the order of BattleType");
} // namespace

const BattleTypeInfo& GetBattleTypeInfo(BattleType type)
{
    // Both bounds are exclusive: NONE and MAX get NoBattle, which keeps the index inside the
    // array. The reference points to static data and stays valid as long as the program runs.
    return type > NONE && type < MAX ? BattleTypes[ToInt(type)] : NoBattle;
}

} // namespace lantern
