// A price on a button: a picture and words of any length, side by side in its middle.
#pragma once

namespace lantern {

class SceneObject;

// Places the children "Icon" and "Text" of the button, after both have been set. Without an icon the words stand alone.
void CentreIconLabel(const SceneObject& button);

} // namespace lantern
