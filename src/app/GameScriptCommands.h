// The game's own commands and values for scripts: `open UIPopupPost`, `expect GOLD >= 100`.
#pragma once

namespace lantern {

void RegisterScriptCommands();

} // namespace lantern
