// Finds the texts on a screen that players can't read completely.
#pragma once

#include <set>
#include <string>

namespace lantern {

class SceneObject;

// Describes each visible text below the object that exceeds its box, its list's window or the panel behind it, or that
// is covered by something.
std::set<std::string> FindMisplacedTexts(const SceneObject& screen);

} // namespace lantern
