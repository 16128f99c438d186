// Sets up the window: its icon, and the picture in the letterbox around the canvas.
#pragma once

namespace lantern {

// To be called once, after the window has been opened, and while textures load synchronously.
void SetUpWindow();

} // namespace lantern
