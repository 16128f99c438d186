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

constexpr float Brief = TimeLimitShortDungeon, Long = TimeLimitDungeon;
constexpr float Ready = 2.4f, BossEnters = 1.4f, TrainerEnters = 1.9f;
constexpr float Away = BattleTypeInfo::AwayX;

constexpr BattleGoal Paid{WinCondition::Never};
constexpr BattleGoal Played{WinCondition::Always};
constexpr BattleGoal Duellists{WinCondition::HpRatio};
constexpr BattleGoal Strike(int count)
{
    return {WinCondition::Score, count};
}
constexpr BattleGoal Defeat(int count)
{
    return {WinCondition::Defeated, count};
}
constexpr BattleGoal BestOfThree{WinCondition::HpRatio, 0, 2, 2};
constexpr BattleGoal ThreeRaids{WinCondition::Defeated, ClearScoreBossRaid, 3, 1};

constexpr EnemyBehaviour Fights{EnemyBehaviour::Fight, EnemyMoveSpeed};
constexpr EnemyBehaviour Duels{EnemyBehaviour::Fight, DuelMoveSpeed};
constexpr EnemyBehaviour Strolls{EnemyBehaviour::Wander, EnemyMoveSpeed};
constexpr EnemyBehaviour Idles{EnemyBehaviour::Wander, EnemyMoveSpeed * 0.2f};
constexpr EnemyBehaviour Stands{EnemyBehaviour::Stand, EnemyMoveSpeed};

constexpr BattleTypeInfo NoBattle{NONE, Lobby, 0, 0, 0, 0, SoundId::NONE, Paid, Stands, None};

// clang-format off
constexpr std::array<BattleTypeInfo, ToInt(MAX)> BattleTypes = {{
    // type              panel    seconds             opening     x  map  music              goal                            enemies  result
    {LOBBY,                Lobby,   0,                  0,             -6, 0, BGM_LOBBY,         Paid,                           Fights,  None},
    {LOBBY_STAGE_BOSS,     Boss,    TimeLimitStageBoss, 0,             -6, 0, BGM_LOBBY,         Paid,                           Fights,  None},
    {GOLD_DUNGEON,         Dungeon, Brief,              0,              0, 5, BGM_STONE_DUNGEON, Paid,                           Strolls, UIPopupDungeonResult},
    {EXP_DUNGEON,          Dungeon, Brief,              0,              0, 4, BGM_STONE_DUNGEON, Paid,                           Stands,  UIPopupDungeonResult},
    {RELIC_DUNGEON,        Boss,    Long,               0,            -10, 4, BGM_WORLDBOSS,     Strike(ClearScoreRelicDungeon), Fights,  UIPopupRelicDungeonResult},
    {WORLDBOSS,            Dungeon, Long,               BossEnters,   -10, 7, BGM_WORLDBOSS,     Paid,                           Fights,  UIPopupDungeonResult},
    {ARENA,                Duel,    TimeLimitArena,     Ready,         -6, 3, BGM_ARENA,         Duellists,                      Duels,   UIPopupArenaResult},
    {ADVANCEMENT,          Duel,    TimeLimitArena,     Ready,         -6, 3, BGM_ARENA,         Duellists,                      Duels,   UIPopupArenaResult},
    {ADVENTURE,            Boss,    Long,               0,              0, 0, BGM_BATTLE,        Defeat(ClearScoreAdventure),    Fights,  UIPopupAdventureResult},
    {TOWER,                Boss,    Long,               0,              0, 3, BGM_TOWER,         Defeat(ClearScoreTower),        Fights,  UIPopupTowerResult},
    {TOWER_CHAR,           Boss,    Long,               0,            -10, 6, BGM_TOWER,         Defeat(ClearScoreTowerChar),    Fights,  UIPopupTowerCharResult},
    {TRAINING,             Dungeon, Long,               TrainerEnters,-10, 1, BGM_BATTLE,        Played,                         Stands,  UIPopupDungeonResult},
    {TREASURE_CHAR,        Boss,    Long,               0,              0, 6, BGM_TOWER,         Strike(StageMonsterCount),      Fights,  UIPopupTreasureResult},
    {TREASURE_PET,         Boss,    Long,               0,              0, 1, BGM_STONE_DUNGEON, Strike(ClearScoreAdventure),    Idles,   UIPopupTreasureResult},
    {TOTEM_DUNGEON,        Boss,    Long,               0,            -10, 7, BGM_WORLDBOSS,     Strike(ClearScoreTotemDungeon), Fights,  UIPopupRelicDungeonResult},
    {GUILD_BOSS,           Boss,    Long,               0,            -10, 0, BGM_WORLDBOSS,     Paid,                           Fights,  UIPopupGuildDungeonBossResult},
    {DAILY_DUNGEON,        Boss,    Long,               0,              0, 0, BGM_BATTLE,        Defeat(ClearScoreAdventure),    Fights,  UIPopupDailyDungeonResult},
    {TOUCH_DUNGEON,        Dungeon, Brief,              0,           Away, 5, BGM_STONE_DUNGEON, Played,                         Strolls, UIPopupDungeonResult},
    {BREAKTHROUGH_DUNGEON, Dungeon, Brief,              0,              0, 2, BGM_STONE_DUNGEON, Paid,                           Stands,  UIPopupDungeonResult},
    {IFRIT_DUNGEON,        Boss,    Long,               0,            -10, 2, BGM_WORLDBOSS,     Strike(ClearScoreRelicDungeon), Fights,  UIPopupRelicDungeonResult},
    {FIGURE_DUNGEON,       Boss,    Long,               0,             -6, 6, BGM_TOWER,         Strike(ClearScoreFigureDungeon),Fights,  UIPopupTreasureResult},
    {GUILD_WAR,            Duel,    TimeLimitArena,     Ready,         -6, 6, BGM_ARENA,         Duellists,                      Duels,   UIPopupGuildDungeonWarResult},
    {ARENA_GLOBAL,         Duel,    TimeLimitArena,     Ready,         -6, 3, BGM_ARENA,         BestOfThree,                    Duels,   UIPopupArenaResult},
    {EVENT_DUNGEON,        Boss,    Long,               0,             -6, 0, BGM_BATTLE,        Defeat(ClearScoreEventDungeon), Fights,  UIPopupEventDungeonResult},
    {BOSS_RAID,            Boss,    TimeLimitStageBoss, 0,             -6, 0, BGM_WORLDBOSS,     ThreeRaids,                     Fights,  UIPopupBossRaidResult},
}};
// clang-format on

constexpr bool StandInOrder()
{
    for (int place = 0; place < ToInt(MAX); ++place)
        if (BattleTypes[place].type != BattleType(place))
            return false;
    return true;
}
static_assert(StandInOrder(), "each row stands at the number of its type");
} // namespace

const BattleTypeInfo& GetBattleTypeInfo(BattleType type)
{
    return type > NONE && type < MAX ? BattleTypes[ToInt(type)] : NoBattle;
}

} // namespace lantern
