// Words in a list that scrolls as far as they go: its only child "Text".
//
//     ShowLongText(Find("Info/Skill/Scroll View"), GetText(storyId));
#pragma once

#include <string>

namespace lantern {

class SceneObject;

void ShowLongText(SceneObject& list, std::string text);

} // namespace lantern
