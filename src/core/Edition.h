// What an edition of the game may call its own: pages, addresses, services. They stand in the assets, in edition.json;
// whoever publishes the game fills them in.
#pragma once

#include <string>

namespace lantern::GameConstants {

// Empty where there is none.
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

void LoadEdition(); // into these

} // namespace lantern
