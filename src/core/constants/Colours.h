// Colours with a meaning on all screens: rarities, card bars, damage texts.
#pragma once

#include "core/constants/Party.h"
#include "engine/scene/Geometry.h"

#include <array>

namespace lantern::GameConstants {

inline constexpr std::array<Colour, TopRarity + 1> RarityColors = {{{0.875f, 0.894f, 0.949f, 1},
                                                                    {0.435f, 0.863f, 0.478f, 1},
                                                                    {0.345f, 0.706f, 1, 1},
                                                                    {0.780f, 0.482f, 1, 1},
                                                                    {1, 0.690f, 0.180f, 1}}};
inline constexpr Colour CardBarShortColor = {0.373f, 0.914f, 0.949f, 1}; // too few cards
inline constexpr Colour CardBarReadyColor = {0.847f, 0.482f, 1, 1};

} // namespace lantern::GameConstants

namespace lantern::GameUtil {

// Damage texts.
inline constexpr Colour ColorRed = {0.75f, 0, 0, 0.85f};
inline constexpr Colour ColorGreen = {0, 0.81f, 0.12f, 0.85f};
inline constexpr Colour ColorBlue = {0, 0.17f, 0.81f, 0.85f};

} // namespace lantern::GameUtil
