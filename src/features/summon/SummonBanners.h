// Banners that last for some days.
#pragma once

namespace lantern {

class PlayerData;

// Removes the banners whose last day is over, with the player's counters for them.
void RemoveExpiredBanners(PlayerData& player);

} // namespace lantern
