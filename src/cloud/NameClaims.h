// Unique names of players and guilds. Each name in use has a document, its claim, which also stores the name's skeleton
// (see ConfusableSkeleton.h): names that look alike count as the same.
#pragma once

#include "engine/documents/WorldDefinition.h"

#include <string>
#include <string_view>

namespace lantern {

struct NameRegister
{
    std::string_view collection;
    std::string_view lowerName; // the field that holds the name in lower case
};
extern const NameRegister NickNames;
extern const NameRegister GuildNames;

// "Name" as its owner writes it, and the forms by which it is compared. Claims from older versions have only the lower
// case.
Document MakeClaim(const NameRegister& names, std::string_view name);
Document MakeNickNameClaim(std::string_view userId, std::string_view name);

// Whether a claim other than `own` (a document's id) has the same name or one that looks alike.
bool IsNameTaken(DocumentReader& documents, const NameRegister& names, std::string_view name,
                 std::string_view own = {});

// Migration of older worlds, a hundred names at a time: adds the fields by which names are compared today. Names that
// look alike keep their owners.
MaintenanceSteps MigrateNameClaims(DocumentReader& documents);

} // namespace lantern
