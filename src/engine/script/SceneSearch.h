// Finds scene objects by path for scripts, and the positions where taps hit them.
#pragma once

#include "engine/scene/SceneObject.h"
#include "engine/script/ScriptArguments.h"

#include <string>
#include <string_view>

namespace lantern {

// The end of a path is enough: "UIPopupPost/btnAll" or just "btnAll". Of several visible objects, the one in front.
// Throws ScriptError if none exists, or none is visible.
SceneObject& FindShown(std::string_view path);
bool IsShown(std::string_view path);

// A position where a tap hits the object. Throws ScriptError if it is covered, or doesn't react to taps.
Vec2 FindTapPosition(SceneObject& object);

// Without tags. Empty if the object has no text.
std::string ReadText(const SceneObject& object);
bool IsTextShown(std::string_view words);

// The visible objects below this one, a line each, with their texts.
std::string DescribeTree(const SceneObject& object);

} // namespace lantern
