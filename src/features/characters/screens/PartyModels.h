// A party in its formation, as the screens show it: each hero on its own place.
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
    // Below `place`, which stands in the middle of the formation and is as large as a unit of it. Front figures get
    // taps first.
    void Create(SceneObject& place, const std::function<void(int slot)>& tapped = {});

    // An empty model leaves the place empty. `bFreeBehind`: the free place behind the hero can be tapped, too.
    void Show(int slot, const std::string& model, bool bFreeBehind = false);
    void SetCount(int members); // a few are drawn larger than many

private:
    std::array<SceneObject*, GameConstants::DeckSlotCount> m_places{};
};

} // namespace lantern
