// Finds the texts on a screen that players can't read completely.
#pragma once

#include <set>
#include <string>

namespace lantern {

class SceneObject;

// A sentence for each text that one sees below the object and that leaves its box, the window of its list or the paper
// on which it stands, or that something lies over.
std::set<std::string> FindMisplacedTexts(const SceneObject& screen);

} // namespace lantern
