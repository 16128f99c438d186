// Settings of the publisher: URLs, support mail and service ids, from edition.json in the assets.
#pragma once

#include <string>

namespace lantern::GameConstants {

// Empty when not set.
inline std::string CommunityUrl;     // for Korean players
inline std::string CommunityChatUrl; // for all others
inline std::string TermsUrl;
inline std::string StorePageUrl;
inline std::string PlayServicesStoreUrl;
inline std::string SupportMail;
inline std::string RewardedAdUnitId;
inline std::string TimeServiceUrl;

} // namespace lantern::GameConstants

namespace lantern {

void LoadEdition();

} // namespace lantern
