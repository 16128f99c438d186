// Constants of parties and decks, and the positions of their formations.
#pragma once

#include "engine/scene/Geometry.h"

#include <array>
#include <cstddef>

namespace lantern::GameConstants {

inline constexpr int TopRarity = 4;      // has potential, weapons, ifrit and fame
inline constexpr int TeamUnitCount = 16; // maximum in a party
inline constexpr int CharDeckCount = 10; // decks of the lobby
inline constexpr int DeckSlotCount = 25; // positions of a formation
inline constexpr int DeckMemberLimit = 10;
inline constexpr int ArenaDeckCount = 3;
inline constexpr std::array StartCharacterIds = {40001, 40002, 40003, 40004, 40005};
// Best stages that unlock the sixth to the sixteenth member of the party.
inline constexpr std::array SlotUnlockStages = {100, 300, 500, 1000, 10000, 20000, 30000, 40000, 50000, 60000, 70000};

// A grid of five by five positions: x by row, and by column z on the ground or else y.
constexpr std::array<Vec3, DeckSlotCount> MakeFormation(std::array<float, 5> rows, std::array<float, 5> columns,
                                                        bool onGround)
{
    std::array<Vec3, DeckSlotCount> positions;
    for (std::size_t slot = 0; slot < positions.size(); ++slot) {
        const float x = rows[slot / 5];
        const float column = columns[slot % 5];
        positions[slot] = onGround ? Vec3{x, 0, column} : Vec3{x, column, 0};
    }
    return positions;
}
// In battle, and on deck screens for the models and the markers below them.
inline constexpr auto FormationPositions = MakeFormation({3, 1.5f, 0, -1.5f, -3}, {0, 1.5f, -1.5f, 3, -3}, true);
inline constexpr auto DeckViewPositions =
    MakeFormation({3.4f, 1.7f, 0, -1.7f, -3.4f}, {0.15f, 1.3f, -1.1f, 2.5f, -2.3f}, false);
inline constexpr auto DeckSlotUIPositions = MakeFormation({340, 170, 0, -170, -340}, {0, 120, -120, 240, -240}, false);

} // namespace lantern::GameConstants
