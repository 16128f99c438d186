// The window's icon, and what fills the space around the canvas.
#pragma once

namespace lantern {

// Once, after the window has been opened. Textures have to load synchronously.
void SetUpWindow();

} // namespace lantern
