// Everything that differs from one kind of goods to the next, a row each.
#pragma once

#include "core/BattleTypes.h"
#include "core/GoodsTypes.h"

#include <string_view>

namespace lantern {

struct GoodsInfo
{
    GoodsType type;
    std::string_view word;                 // its name in the reward columns of the tables
    std::string_view icon;                 // empty: shown by the picture of the hero, pet ... that it is
    bool hasId = false;                    // a reward names which one: a hero's id, a pass, a number of stages
    bool inProfile = false;                // the profile holds an amount of it
    double startAmount = 0;                // what a new player has in the profile
    BattleType dungeon = BattleType::NONE; // the dungeon that holds it as tickets
};

const GoodsInfo& GetGoodsInfo(GoodsType type); // an empty row for NONE, MAX and unknown numbers
const GoodsInfo* FindGoodsInfo(std::string_view word);

namespace GameUtil {
std::string_view GetGoodsIconName(GoodsType type); // a sprite of the lobby atlas; empty, and noted, when it has none
}

} // namespace lantern
