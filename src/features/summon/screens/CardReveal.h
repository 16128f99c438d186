// Reveal animation of a drawn card: a white flash, and for the two highest rarities also a glow and a shake.
#pragma once

#include "core/constants/Party.h"

#include <array>

namespace lantern {

class View;

struct RevealEffect
{
    Colour glow;
    float seconds = 0; // duration of the shake; 0: neither glow nor shake
    float strength = 0;
    float vibrato = 0;
};

using RevealEffects = std::array<RevealEffect, GameConstants::TopRarity + 1>; // by rarity

// The card needs the children "Fade" and "Fresh". "Sparks", for the top rarity, is optional.
void PlayReveal(const View& card, int rarity, const RevealEffects& effects);
void HideReveal(const View& card); // shows the card without effects

} // namespace lantern
