// Centres the icon and the text of a button, such as its price, side by side.
#pragma once

namespace lantern {

class SceneObject;

// Places the children "Icon" and "Text" of the button, after both have been set. A hidden icon takes no space.
void CentreIconLabel(const SceneObject& button);

} // namespace lantern
