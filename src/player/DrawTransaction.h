// A transaction for a paid random draw (gacha). Payment and result are saved before the result is shown, which prevents
// save scumming:
//
//     const SummonResult heroes = co_await Host().DrawAsync([=, this](DrawTransaction& draw) {
//         Player().Profile().AddGoods(GoodsType::CRYSTAL, -cost);
//         return Draw(draw, count);
//     });
//     Show(heroes);
//
// Only PlayerHost::DrawAsync creates one. Functions that draw for a player take it as an argument.
#pragma once

#include "core/Random.h"

namespace lantern {

class DrawTransaction
{
public:
    DrawTransaction(const DrawTransaction&) = delete;

    Random& random = Random::Get();

private:
    friend class PlayerHost;
    DrawTransaction() = default;
};

} // namespace lantern
