// Shows the rarity of a hero or pet: an icon, and its name in the rarity's colour in the child "Text".
//
//     ShowRarity(Find("TopInfo/Rarity"), hero.GetRarity());
#pragma once

namespace lantern {

class SceneObject;

void ShowRarity(SceneObject& icon, int rarity);

} // namespace lantern
