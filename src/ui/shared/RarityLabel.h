// How rare a hero or pet is: a mark, and beside it the word "Text" in the rarity's colour.
//
//     ShowRarity(Find("TopInfo/Rarity"), hero.GetRarity());
#pragma once

namespace lantern {

class SceneObject;

void ShowRarity(SceneObject& mark, int rarity);

} // namespace lantern
