// The dungeons that one enters with tickets.
#pragma once

#include "core/BattleTypes.h"
#include "features/dungeons/screens/DungeonPage.h"

#include <array>

namespace lantern {

class DungeonListPage : public DungeonPage
{
public:
    // From the top, by the stage that opens them.
    static constexpr std::array Kinds = {
        BattleType::GOLD_DUNGEON,   BattleType::EXP_DUNGEON,          BattleType::WORLDBOSS,
        BattleType::TREASURE_CHAR,  BattleType::RELIC_DUNGEON,        BattleType::TREASURE_PET,
        BattleType::ARENA,          BattleType::IFRIT_DUNGEON,        BattleType::TOTEM_DUNGEON,
        BattleType::FIGURE_DUNGEON, BattleType::BREAKTHROUGH_DUNGEON, BattleType::ARENA_GLOBAL};

    void OnCreate() override;
    void Reset(ListScroll scroll) override;

private:
    ScrollView* m_view = nullptr;
};

} // namespace lantern
