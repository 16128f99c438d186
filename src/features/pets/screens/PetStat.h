// Shows one of a pet's two stats in a row of a screen. The second row is hidden for pets with a single stat.
//
//     ShowPetStat(row, pet, 0);
#pragma once

#include <string_view>

namespace lantern {

class OwnedPet;
class SceneObject;

// Only sets the stat's name; the screen sets the value.
void ShowPetStat(SceneObject& row, const OwnedPet& pet, int slot, std::string_view text = "Text");

} // namespace lantern
