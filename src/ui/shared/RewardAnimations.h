// Animations for received rewards and for increased values.
//
//     FlyToCounter(GoodsType::GOLD, position, 10); // ten coins burst from there and fly to the lobby's counter
//     ShowGain(Find("TopInfo/Nickname"));          // rays of light behind it
//     HopForAttention(Find("Common/StageAuto"));   // it hops three times
//     Pop(Find("Desc/Value"));                     // it grows for a moment
//     const ScopedChangePop pop(Find("Info"));     // pops all texts there that change before the block ends
//     LightUpParty();                              // a flash of light on the whole party
#pragma once

#include "engine/scene/Geometry.h"
#include "engine/scene/WeakRef.h"

#include <string>
#include <vector>

namespace lantern {

enum class GoodsType : int; // see core/GoodsTypes.h

class SceneObject;
class Text;

void FlyToCounter(GoodsType goods, Vec2 from, int count); // nothing for goods without a counter
void HideFlyingGoods();                                   // for what opens in front of them
void ShowGain(SceneObject& object);                       // once at a time
void HopForAttention(SceneObject& object);
void Pop(SceneObject& object, float scale = 1.3f);
void LightUpParty(); // once for upgrades in quick succession

class ScopedChangePop
{
public:
    // Texts on buttons are left out by default, since prices change with every upgrade.
    explicit ScopedChangePop(const SceneObject& object, bool bButtons = false) { Collect(object, bButtons); }
    ~ScopedChangePop();
    ScopedChangePop(const ScopedChangePop&) = delete;
    ScopedChangePop& operator=(const ScopedChangePop&) = delete;

private:
    struct OldText
    {
        WeakRef<Text> text;
        std::string content;
    };
    void Collect(const SceneObject& object, bool bButtons);

    std::vector<OldText> m_before;
};

} // namespace lantern
