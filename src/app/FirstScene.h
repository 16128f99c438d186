// What is seen until the title screen stands: its picture, moving, and the name of the game.
#pragma once

namespace lantern {

void OpenFirstScene();

} // namespace lantern
