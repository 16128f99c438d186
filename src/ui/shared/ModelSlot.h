// Shows the model of a hero, monster or pet in a screen, with its feet at a place of the layout.
//
//     ShowModel(Find("TopInfo/Char/Char"), hero.GetModelName());
//     PlayOnce(figure, "Win"); // and stands there again
#pragma once

#include "engine/world/AnimatedModel.h"

#include <string_view>

namespace lantern {

// Replaces the previous model. An empty name leaves the place empty.
AnimatedModel& ShowModel(SceneObject& place, std::string_view model);

void PlayOnce(AnimatedModel& figure, std::string_view clip);

} // namespace lantern
