// A party in its formation, as the screens show it: each hero on its own place.
#pragma once

#include "core/GameConstants.h"
#include "engine/scene/SceneObject.h"

#include <array>
#include <string>

namespace lantern {

class PartyFigures
{
public:
    // Below `place`, which stands in the middle of the formation and is as large as a unit of it.
    void Create(SceneObject& place);

    void Show(int slot, const std::string& model); // empty: nobody
    void SetCount(int members);                    // a few are drawn larger than many

private:
    std::array<SceneObject*, GameConstants::DeckSlotCount> m_places{};
};

} // namespace lantern
