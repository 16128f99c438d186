// Opens all screens of the game one after the other, with the current player.
#pragma once

#include <functional>
#include <set>

namespace lantern {

class SceneObject;

// Those that take arguments get large values. Closes each screen after `visit`.
void VisitEveryScreen(const std::function<void(const SceneObject&)>& visit);

// Taps the next tab that isn't in `opened` yet. False when there is none.
bool OpenNextTab(const SceneObject& screen, std::set<const SceneObject*>& opened);

} // namespace lantern
