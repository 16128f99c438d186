// One of a pet's two stats, in a row of a screen. A pet that has only one leaves the second row out.
//
//     ShowPetStat(row, pet, 0);
#pragma once

#include <string_view>

namespace lantern {

class OwnedPet;
class SceneObject;

// Writes the stat's name into the row's text; its value is up to the screen.
void ShowPetStat(SceneObject& row, const OwnedPet& pet, int slot, std::string_view text = "Text");

} // namespace lantern
