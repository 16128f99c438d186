// Constants of guide, events and shop.
#pragma once

namespace lantern::GameConstants {

inline constexpr int FirstGuideId = 81001;
inline constexpr int GuideEndId = 81082; // marks the end of the guide
inline constexpr int FirstGuideMissionId = 82001;
inline constexpr int GuideMissionCrystalReward = 3000;
inline constexpr int SevenDayCount = 7;
inline constexpr int SevenDayStartDeadline = 20301231; // last day to start
inline constexpr int PassTabCount = 10;
inline constexpr int AdBuffMaxLevel = 200;
inline constexpr int HotTimeCrystal = 5000; // paid with the hot-time product
inline constexpr int ProductIdMonthHotTime = 50401;
inline constexpr int ProductIdMonthCrystal = 50404;
inline constexpr int ProductIdMonthDungeon = 50405;

} // namespace lantern::GameConstants
