// What a desktop shows of the game around its canvas: the icon, and the night on both sides of a wide window.
#pragma once

namespace lantern {

// Once, after the window has been opened and while textures are patient.
void SetUpWindow();

} // namespace lantern
