// Names that players and guilds have taken. Each name stands in a document of its own, its claim, together with its
// look: names that look alike count as one.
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

// "Name" as its owner writes it, and what it is compared by. Claims from older versions hold only the lower case.
Document MakeClaim(const NameRegister& names, std::string_view name);
Document MakeNickNameClaim(std::string_view userId, std::string_view name);

// Whether any claim but `own`, a document's id, stands against this name.
bool IsNameTaken(DocumentReader& documents, const NameRegister& names, std::string_view name,
                 std::string_view own = {});

// Migration of older worlds, a hundred names at a time: adds the fields by which names are compared today. Names that
// look alike keep their owners.
MaintenanceSteps MigrateNameClaims(DocumentReader& documents);

} // namespace lantern
