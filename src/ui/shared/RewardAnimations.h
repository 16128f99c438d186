// What was won is seen on its way to the player, and what has grown is lit up.
//
//     FlyToCounter(GoodsType::GOLD, place, 10);  // ten coins burst from there and go to the lobby's counter
//     ShowGain(Find("TopInfo/Nickname"));        // it jumps in a flash of light
//     HopForAttention(Find("Common/StageAuto")); // it hops three times: look here
//     Pop(Find("Desc/Value"));                   // a number that has just grown
//     const ScopedChangePop pop(Find("Info"));   // the numbers there that change before the block ends
//     LightUpParty();                            // a flash of light on the whole party
#pragma once

#include "core/GoodsTypes.h"
#include "engine/scene/Geometry.h"
#include "engine/scene/WeakRef.h"

#include <string>
#include <vector>

namespace lantern {

class SceneObject;
class Text;

void FlyToCounter(GoodsType goods, Vec2 from, int count); // nothing for goods that have no counter
void HideFlyingGoods();                                   // something else is to be seen there
void ShowGain(SceneObject& thing);                        // not again while it is still lit
void HopForAttention(SceneObject& thing);
void Pop(SceneObject& thing, float scale = 1.3f);
void LightUpParty(); // once for all that grows without a pause

class ScopedChangePop
{
public:
    // Not on buttons, unless they are what has changed: prices stay calm.
    explicit ScopedChangePop(const SceneObject& part, bool bButtons = false) { Collect(part, bButtons); }
    ~ScopedChangePop();
    ScopedChangePop(const ScopedChangePop&) = delete;
    ScopedChangePop& operator=(const ScopedChangePop&) = delete;

private:
    struct ShownWords
    {
        WeakRef<Text> text;
        std::string words;
    };
    void Collect(const SceneObject& part, bool bButtons);

    std::vector<ShownWords> m_before;
};

} // namespace lantern
