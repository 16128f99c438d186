// Opens the screens of the game one after the other, as the player of the moment sees them.
#pragma once

#include <functional>
#include <set>

namespace lantern {

class SceneObject;

// Those that need something to show get as much of it as there may be. What is open when the function returns is
// closed.
void VisitEveryScreen(const std::function<void(const SceneObject&)>& visit);

// Taps the next tab that isn't in `opened` yet. False when there is none.
bool OpenNextTab(const SceneObject& screen, std::set<const SceneObject*>& opened);

} // namespace lantern
