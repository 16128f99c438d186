// The models of a party in their formation, for screens that show a deck.
#pragma once

#include "core/constants/Party.h"
#include "engine/scene/SceneObject.h"

#include <array>
#include <functional>
#include <string>

namespace lantern {

class PartyModels
{
public:
    // `parent` is the centre of the formation. Its scale is the number of pixels per unit.
    void Create(SceneObject& parent, const std::function<void(int slot)>& onTap = {});

    // An empty model name empties the slot. `bFreeBehind`: leaves room to tap the free slot behind the hero.
    void Show(int slot, const std::string& modelName, bool bFreeBehind = false);
    void SetCount(int members); // small parties are drawn larger

private:
    std::array<SceneObject*, GameConstants::DeckSlotCount> m_slots{};
};

} // namespace lantern
