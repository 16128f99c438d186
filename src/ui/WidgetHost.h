// Gives the widgets of the engine what they show: the game's pictures, texts and layouts.
#pragma once

namespace lantern {

// Once, after the tables are loaded.
void ConnectWidgets();

} // namespace lantern
