// The ways to summon, on the summon screen and under its results: for an advert, or 10, 30 or 300 for crystals.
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
    void Refresh(const SummonCollection& summons); // what can't be paid looks so, and says why when it is tapped
};

} // namespace lantern
