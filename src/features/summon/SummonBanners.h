// Expiry of limited-time summon banners.
#pragma once

namespace lantern {

class PlayerData;

// Removes expired banners and the player's counters for them.
void RemoveExpiredBanners(PlayerData& player);

} // namespace lantern
