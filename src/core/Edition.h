// What an edition of the game may call its own: pages, addresses, services. They stand in the assets, in edition.json;
// whoever publishes the game fills them in.
#pragma once

namespace lantern {

void LoadEdition(); // into GameConstants

} // namespace lantern
