// Shows a text of any length in a scroll view, whose only content is its child "Text".
//
//     ShowLongText(Find("Info/Skill/Scroll View"), GetText(storyId));
#pragma once

#include <string>

namespace lantern {

class SceneObject;

void ShowLongText(SceneObject& scrollView, std::string text);

} // namespace lantern
