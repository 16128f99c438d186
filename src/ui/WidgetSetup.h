// Gives the engine's widgets access to the game's sprites, texts and layouts.
#pragma once

namespace lantern {

// Once, after the tables are loaded.
void SetUpWidgets();

} // namespace lantern
