// What scripts may ask and do beside what a player can: `expect GOLD >= 100`, `open UIPopupPost`.
#pragma once

namespace lantern {

void RegisterScriptCommands();

} // namespace lantern
