// A random draw that the player pays for. Payment and result are saved before the result is shown, so that quitting the
// game can't undo a bad draw:
//
//     const SummonResult heroes = co_await Host().DrawAsync([=, this](RandomDraw& draw) {
//         Player().Profile().AddGoods(GoodsType::CRYSTAL, -cost); // pay, draw and give
//         draw.changed = UserPart::CHARACTERS;
//         return Draw(draw, count);
//     });
//     Show(heroes);
//
// Only PlayerHost::DrawAsync makes one. Whatever draws for a player takes it as an argument.
#pragma once

#include "core/AppTypes.h"
#include "core/Random.h"
#include "core/Reward.h"
#include "player/UserParts.h"

namespace lantern {

class PlayerData;

class RandomDraw
{
public:
    RandomDraw(const RandomDraw&) = delete;

    Random& random = Random::Get();
    UserParts changed; // to be saved
    // Gives rewards, some of which may be a hero by chance. The result is what the player got, see RewardGrant.
    RewardList Give(PlayerData& player, RewardList rewards, RewardAddType source);

private:
    friend class PlayerHost;
    RandomDraw() = default;
};

} // namespace lantern
