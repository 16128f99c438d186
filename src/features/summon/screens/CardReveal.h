// How a card that was just drawn makes its entrance: a white flash, and for the two best rarities light around it and a
// jolt.
#pragma once

#include "core/constants/Party.h"

#include <array>

namespace lantern {

class View;

struct RevealStep
{
    Colour glow;
    float seconds = 0; // that the card shakes; 0: no light and no jolt
    float strength = 0;
    float vibrato = 0;
};

using RevealSteps = std::array<RevealStep, GameConstants::TopRarity + 1>; // by rarity

// The card has the children "Fade" and "Fresh" and, where it likes, "Sparks" for the best ones.
void PlayReveal(const View& card, int rarity, const RevealSteps& steps);
void HideReveal(const View& card); // it just stands there

} // namespace lantern
