// Table of the goods: currencies, tickets, heroes, pets and all other rewards and prices.
#pragma once

#include "core/BattleTypes.h"
#include "core/GoodsTypes.h"

#include <string_view>

namespace lantern {

struct GoodsInfo
{
    GoodsType type;
    std::string_view key;                  // name in the reward columns of the tables
    std::string_view icon;                 // empty: the icon of the rewarded hero, pet ... is shown
    bool hasId = false;                    // rewards also have an id: of a hero, a pass, a number of stages
    bool inProfile = false;                // a currency: the profile holds an amount
    int perDay = 0;                        // daily tickets in the profile: every day begins with so many, or more
    BattleType dungeon = BattleType::NONE; // a ticket: for this dungeon
};

const GoodsInfo& GetGoodsInfo(GoodsType type); // an empty row for NONE, MAX and unknown numbers
const GoodsInfo* FindGoodsInfo(std::string_view key);

namespace GameUtil {
std::string_view GetGoodsIconName(GoodsType type); // in the lobby atlas; empty, and logged, if missing
}

} // namespace lantern
