// Labels a row of a screen with the name of a pet's stat, or hides it if the pet has none in that slot.
//
//     ShowPetStatName(row, pet, 0);
#pragma once

#include <string_view>

namespace lantern {

class OwnedPet;
class SceneObject;

void ShowPetStatName(SceneObject& row, const OwnedPet& pet, int slot, std::string_view text = "Text");

} // namespace lantern
