// Buttons are paper lanterns: lit is the one to press, or the choice in use; unlit are the others.
#pragma once

namespace lantern {

class SceneObject;

// Changes its picture, big_unlit to big_lit and so on, and the colour of its label.
void SetLit(const SceneObject& button, bool bLit);

// For buttons that take, use or improve all there is: a dot while there is something, and grey when there is nothing.
void SetReady(SceneObject& button, bool bReady);

} // namespace lantern
