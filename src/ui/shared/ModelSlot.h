// A hero, monster or pet that stands in a screen, where the layout has a place for its feet.
//
//     ShowModel(Find("TopInfo/Char/Char"), hero.GetModelName());
//     PlayOnce(figure, "Win"); // and stands there again
#pragma once

#include "engine/world/AnimatedModel.h"

#include <string_view>

namespace lantern {

// In the place of who stood there before. An empty name leaves it empty.
AnimatedModel& ShowModel(SceneObject& place, std::string_view model);

void PlayOnce(AnimatedModel& figure, std::string_view clip);

} // namespace lantern
