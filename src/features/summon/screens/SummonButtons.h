// Buttons to summon, on the summon screen and its result screen: for an advert, or 10, 30 or 300 for crystals.
#pragma once

#include "player/shared/SummonCollection.h"
#include "ui/View.h"

#include <functional>

namespace lantern {

class SummonButtons : public View
{
public:
    void OnCreate() override;
    void SetHandlers(std::function<void()> advert, std::function<void(int)> summon);
    void Refresh(const SummonCollection& summons); // dims the ones that the player can't afford
};

} // namespace lantern
