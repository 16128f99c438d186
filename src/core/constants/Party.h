// Parties, decks, and where their fighters stand.
#pragma once

#include "engine/scene/Geometry.h"

#include <array>
#include <cstddef>

namespace lantern::GameConstants {

inline constexpr int TopRarity = 4;      // from here on: potential, weapons, ifrit, fame
inline constexpr int TeamUnitCount = 16; // fighters that a party can have
inline constexpr int CharDeckCount = 10; // decks of the lobby
inline constexpr int DeckSlotCount = 25; // places of a formation
inline constexpr int DeckMemberLimit = 10;
inline constexpr int ArenaDeckCount = 3;
inline constexpr std::array StartCharacterIds = {40001, 40002, 40003, 40004, 40005};
// Best stages that open the sixth to the sixteenth place of the party.
inline constexpr std::array SlotUnlockStages = {100, 300, 500, 1000, 10000, 20000, 30000, 40000, 50000, 60000, 70000};

// Five by five places: one x for each row, and the other coordinate within it.
constexpr std::array<Vec3, DeckSlotCount> MakeFormation(std::array<float, 5> rows, std::array<float, 5> places,
                                                        bool onGround)
{
    std::array<Vec3, DeckSlotCount> positions;
    for (std::size_t slot = 0; slot < positions.size(); ++slot) {
        const float place = places[slot % 5];
        positions[slot] = onGround ? Vec3{rows[slot / 5], 0, place} : Vec3{rows[slot / 5], place, 0};
    }
    return positions;
}
// In battle, and on a deck's screen those of the models and of the markers below them.
inline constexpr auto FormationPositions = MakeFormation({3, 1.5f, 0, -1.5f, -3}, {0, 1.5f, -1.5f, 3, -3}, true);
inline constexpr auto DeckViewPositions =
    MakeFormation({3.4f, 1.7f, 0, -1.7f, -3.4f}, {0.15f, 1.3f, -1.1f, 2.5f, -2.3f}, false);
inline constexpr auto DeckSlotUIPositions = MakeFormation({340, 170, 0, -170, -340}, {0, 120, -120, 240, -240}, false);

} // namespace lantern::GameConstants
