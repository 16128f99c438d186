// The small motions and sounds that layouts give to screens and buttons: parts="OnPopupEnable".
#pragma once

namespace lantern {

void RegisterMotions(); // before the first layout is read

} // namespace lantern
