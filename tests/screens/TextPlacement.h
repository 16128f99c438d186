// Looks at the texts of a screen as a player does, and tells which ones he can't read as a whole.
#pragma once

#include <set>
#include <string>

namespace lantern {

class SceneObject;

// A sentence for each text that one sees below the object and that leaves its box, the window of its list or the paper
// on which it stands, or that something lies over.
std::set<std::string> FindMisplacedTexts(const SceneObject& screen);

} // namespace lantern
