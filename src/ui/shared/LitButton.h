// Highlights buttons, and shows whether they have something to do.
#pragma once

namespace lantern {

class SceneObject;

// Lit is the selected or the recommended one. Changes the sprite, such as big_unlit to big_lit, and the label's colour.
void SetLit(const SceneObject& button, bool bLit);

// For buttons such as "Claim all": a notification dot while there is something to do, else disabled.
void SetReady(SceneObject& button, bool bReady);

} // namespace lantern
