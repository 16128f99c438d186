// A transaction for a paid random draw (gacha). Payment and result are saved before the result is shown, which prevents
// save scumming:
//
//     const SummonResult heroes = co_await Host().DrawAsync([=, this](DrawTransaction& draw) {
//         Player().Profile().AddGoods(GoodsType::CRYSTAL, -cost);
//         draw.dirtyParts = UserPart::CHARACTERS;
//         return Draw(draw, count);
//     });
//     Show(heroes);
//
// Only PlayerHost::DrawAsync creates one. Functions that draw for a player take it as an argument.
#pragma once

#include "core/AppTypes.h"
#include "core/Random.h"
#include "core/Reward.h"
#include "player/UserParts.h"

namespace lantern {

class PlayerData;

class DrawTransaction
{
public:
    DrawTransaction(const DrawTransaction&) = delete;

    Random& random = Random::Get();
    UserParts dirtyParts; // what the draw has changed, to be saved with it
    // Grants rewards, some of which may be a random hero. Returns them as the player got them, see RewardGrant.
    RewardList Grant(PlayerData& player, RewardList rewards, RewardAddType source);

private:
    friend class PlayerHost;
    DrawTransaction() = default;
};

} // namespace lantern
