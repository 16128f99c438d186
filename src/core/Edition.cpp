/*
 * Copies the texts of a JSON asset into global strings, which keep their earlier values, empty at
 * the start, when the asset can't be read.
 */
#include "core/Edition.h"

#include "engine/device/Log.h"
#include "engine/device/Paths.h"

#include <nlohmann/json.hpp>
#include <utility>

namespace lantern {

void LoadEdition()
{
    using namespace GameConstants;
    // A missing file is read as "", which fails to parse just like broken JSON, so both end in the
    // same message.
    const auto edition =
        nlohmann::json::parse(ReadFile(Paths::Get().assets / "edition.json").value_or(""), nullptr, false);
    if (!edition.is_object())
        return LogProblem("edition.json can't be read: links, adverts and the time service are disabled.");
    // A name absent from the file sets its string to empty.
    for (const auto& [name, target] : {
             std::pair{"CommunityUrl", &CommunityUrl},
             std::pair{"CommunityChatUrl", &CommunityChatUrl},
             std::pair{"TermsUrl", &TermsUrl},
             std::pair{"StorePageUrl", &StorePageUrl},
             std::pair{"PlayServicesStoreUrl", &PlayServicesStoreUrl},
             std::pair{"SupportMail", &SupportMail},
             std::pair{"RewardedAdUnitId", &RewardedAdUnitId},
             std::pair{"TimeServiceUrl", &TimeServiceUrl},
         })
        *target = edition.value(name, "");
}

} // namespace lantern
