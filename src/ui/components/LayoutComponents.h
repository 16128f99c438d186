// The components that layouts add by name: parts="OnPopupEnable Costly".
#pragma once

namespace lantern {

void RegisterLayoutComponents(); // before the first layout is read

} // namespace lantern
