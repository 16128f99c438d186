// Banners that last for some days.
#pragma once

namespace lantern {

class PlayerData;

// Those whose last day is over leave the table, and the player's counters for them go too.
void RemoveExpiredBanners(PlayerData& player);

} // namespace lantern
