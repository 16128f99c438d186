// Everything that differs from one kind of battle to the next, a row each.
#pragma once

#include "core/BattleTypes.h"
#include "core/ScreenTypes.h"

namespace lantern {

// The lobby's panel for the running fight.
enum class BattlePanel
{
    Lobby,
    Boss,
    Dungeon,
    Duel
};

// What makes a round a victory.
enum class WinCondition
{
    Never,    // what was achieved is paid, that is all
    Always,   // the same, but called a victory
    Score,    // enough enemies were struck down
    Defeated, // enough enemies were struck down and have vanished
    HpRatio   // more is left of the own party than of the other
};

struct BattleGoal
{
    WinCondition win = WinCondition::Never;
    int count = 0;  // enemies; the battle ends with the last of them. 0: it ends by time, or with a party
    int wins = 1;   // rounds that win the match
    int losses = 1; // rounds that lose it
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
    float openingSeconds; // units stand still meanwhile: during the ready screen, or while a boss appears
    float partyX;         // where the party's formation stands; AwayX: not on the field
    int map;              // 0: depends on the stage
    SoundId music;
    BattleGoal goal;
    EnemyBehaviour behaviour;
    PopupId result; // screen that shows how it ended

    bool IsDuel() const { return panel == BattlePanel::Duel; } // against another player's party
    bool HasHeroEnemies() const
    {
        return IsDuel() || type == BattleType::FIGURE_DUNGEON || type == BattleType::EVENT_DUNGEON;
    }
};

const BattleTypeInfo& GetBattleTypeInfo(BattleType type); // of NONE: a row without a fight

} // namespace lantern
