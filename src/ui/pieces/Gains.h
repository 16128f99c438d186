// What was won is seen on its way to the player, and what has grown is lit up.
//
//     FlyToCounter(GoodsType::GOLD, place, 10); // ten coins burst from there and go to the lobby's counter
//     ShowGain(Find("TopInfo/Nickname"));       // it jumps in a flash of light
//     Beckon(Find("Common/StageAuto"));         // it hops three times: look here
//     Pop(Find("Desc/Value"));                  // a number that has just grown
//     LightUpParty();                           // everybody on the road feels it
#pragma once

#include "core/GoodsTypes.h"
#include "engine/scene/Geometry.h"

namespace lantern {

class SceneObject;

void FlyToCounter(GoodsType goods, Vec2 from, int count); // nothing for goods that have no counter
void EndFlights();                                        // something else is to be seen there
void ShowGain(SceneObject& thing);                        // not again while it is still lit
void Beckon(SceneObject& thing);
void Pop(SceneObject& thing);
void LightUpParty(); // once for all that grows without a pause

} // namespace lantern
