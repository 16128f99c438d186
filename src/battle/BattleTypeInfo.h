// Table of the battle types: panel, time limit, map, music, win condition, behaviour of the enemies and result screen.
// The simulation uses neither map, music nor result screen. They are here so that a new battle type needs only one row.
#pragma once

#include "core/BattleTypes.h"
#include "core/ScreenTypes.h"

namespace lantern {

// HUD panel of a battle.
enum class BattlePanel
{
    Lobby,
    Boss,
    Dungeon,
    Duel
};

// Win condition of a round.
enum class WinCondition
{
    Never,    // the reward depends on the score only
    Always,   // the same, but shown as a victory
    Score,    // enough enemies killed
    Defeated, // enough enemies despawned
    HpRatio   // a higher share of HP left than the opponent
};

struct BattleGoal
{
    WinCondition win = WinCondition::Never;
    int count = 0;  // of enemies; the last one ends the battle. 0: only time or the death of a party ends it
    int wins = 1;   // rounds to win the match
    int losses = 1; // rounds to lose it
};

struct EnemyBehaviour
{
    enum Kind
    {
        Fight,
        Wander,
        Stand
    } kind = Fight;
    float speed = 5;
};

struct BattleTypeInfo
{
    static constexpr float AwayX = 10000;

    BattleType type;
    BattlePanel panel;
    float seconds;        // 0: no limit
    float openingSeconds; // intro during which units stand still: ready screen, or entrance of a boss
    float partyX;         // position of the party; AwayX: not visible
    int map;              // 0: depends on the stage
    SoundId music;
    BattleGoal goal;
    EnemyBehaviour behaviour;
    PopupId result; // result screen

    bool IsDuel() const { return panel == BattlePanel::Duel; } // against another player's party
    bool HasHeroEnemies() const
    {
        return IsDuel() || type == BattleType::FIGURE_DUNGEON || type == BattleType::EVENT_DUNGEON;
    }
};

const BattleTypeInfo& GetBattleTypeInfo(BattleType type); // for NONE an empty row

} // namespace lantern
