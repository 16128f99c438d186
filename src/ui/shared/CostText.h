// Writes the cost of an upgrade on its button as "1,250/300": what the player has, and what it needs.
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

// The price alone. Large amounts show three digits: a price that isn't reached is rounded up where it would read like
// what the player holds.
std::string FormatPrice(const Cost& cost);

// Too little is red, enough is cyan.
std::string FormatCost(const Cost& cost);

// Cyan can only be read on dark ground: in dark letters, as on the paper of a button, enough stays plain.
void WriteCost(Text& text, const Cost& cost);

// Writes the cost on a button and covers the button while it can't be paid; it may still be tapped, and says why.
void ShowCost(SceneObject& button, const Cost& cost, std::string_view text = "TextDesc");

// Cards on their way to the next ascension: the gauge "Bar/Bar" with the number "Bar/Num".
void ShowCardBar(SceneObject& card, const Cost& cards);

} // namespace lantern
