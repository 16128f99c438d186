// What an upgrade costs, as its button says it: "1,250/300", with what the player holds in cyan when it is enough and
// in red when it isn't.
//
//     ShowCost(Find("btnLevelUp"), {.held = profile.GetGoods(GoodsType::EXP), .needed = hero.GetLevelUpExpCost()});
#pragma once

#include "core/GameNumber.h"
#include "ui/View.h"

#include <optional>
#include <string>

namespace lantern {

struct Cost
{
    double held = 0;
    std::optional<double> needed = {}; // none: there is no further step
    bool bPlain = false;               // whole numbers in full, as cards are counted

    bool IsMet() const { return needed && held >= *needed; }
};

std::string FormatCost(const Cost& cost);

// Writes the cost on a button and covers the button while it can't be paid; it may still be tapped, and says why.
void ShowCost(SceneObject& button, const Cost& cost, std::string_view text = "TextDesc");

// Cards on their way to the next ascension: the gauge "Bar/Bar" with the number "Bar/Num".
void ShowCardBar(SceneObject& card, const Cost& cards);

} // namespace lantern
