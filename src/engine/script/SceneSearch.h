// Finds things on the screen as a player would point at them, and tells why one can't be tapped.
#pragma once

#include "engine/scene/SceneObject.h"
#include "engine/script/ScriptArguments.h"

#include <string>
#include <string_view>

namespace lantern {

// The end of a path is enough: "UIPopupPost/btnAll" or just "btnAll". Of several things that are shown it is the one in
// front. Throws ScriptError when there is none, or none that is shown.
SceneObject& FindShown(std::string_view path);
bool IsShown(std::string_view path);

// Where a finger reaches the thing. Throws ScriptError when something covers it, or when it doesn't react to touches.
Vec2 FindTouchPlace(SceneObject& object);

// As a player reads it: without tags. Empty when the object has no text.
std::string ReadText(const SceneObject& object);
bool IsTextShown(std::string_view words);

// What is shown below an object, a line each: names, texts, and what can be tapped.
std::string DescribeTree(const SceneObject& object);

} // namespace lantern
