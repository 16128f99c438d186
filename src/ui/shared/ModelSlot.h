// Shows the animated model of a hero, monster or pet in a screen. Its feet stand at the position of a layout's object.
//
//     ShowModel(Find("TopInfo/Char/Char"), hero.GetModelName());
//     PlayOnce(model, "Win"); // then it idles again
#pragma once

#include "engine/scene3d/AnimatedModel.h"

#include <string_view>

namespace lantern {

// Replaces the previous model. An empty name removes it.
AnimatedModel& ShowModel(SceneObject& slot, std::string_view name);

void PlayOnce(AnimatedModel& model, std::string_view clip);

} // namespace lantern
