#include "cloud/NameClaims.h"

#include "cloud/Collections.h"
#include "core/NameLook.h"

#include <algorithm>

namespace lantern {

namespace {

// A name is seen as it is written, and in lower case where capitals make another picture: "iris" and "lris" aren't
// alike, but "Iris" and "lris" are.
constexpr const char* Look = "Look";
constexpr const char* LowerLook = "LowerLook";

} // namespace

const NameRegister NickNames{Collections::NickName, "NickName"};
const NameRegister GuildNames{Collections::GuildName, "GuildNameLower"};

Document MakeClaim(const NameRegister& names, std::string_view name)
{
    const std::string lowerName = LowerName(name);
    Document claim{{"Name", name}, {Look, GetNameLook(name)}, {LowerLook, GetNameLook(lowerName)}};
    claim.Set(names.lowerName, lowerName);
    return claim;
}

Document MakeNickNameClaim(std::string_view userId, std::string_view name)
{
    Document claim = MakeClaim(NickNames, name);
    claim.Set("AAUID", userId);
    return claim;
}

bool IsNameTaken(DocumentReader& documents, const NameRegister& names, std::string_view name, std::string_view own)
{
    const Document claim = MakeClaim(names, name);
    return std::ranges::any_of(
        std::array{names.lowerName, std::string_view(Look), std::string_view(LowerLook)}, [&](std::string_view field) {
            const auto query = DocumentQuery(std::string(names.collection), std::string(field))
                                   .Equals(claim.Get<std::string>(field, ""));
            return std::ranges::any_of(documents.Query(query),
                                       [own](const DocumentSnapshot& other) { return other.id != own; });
        });
}

void CompleteClaims(DocumentReader& documents, WorldWork& work)
{
    const DocumentReference notes{std::string(Collections::World), "Names"};
    if (documents.Get(notes).exists)
        return;
    for (const NameRegister& names : {NickNames, GuildNames}) {
        const std::string collection(names.collection);
        const auto everyText = DocumentQuery(collection, std::string(names.lowerName)).AtLeast("").Below("\xF4\x90");
        for (const DocumentSnapshot& claim : documents.Query(everyText)) {
            Document looks = MakeClaim(names, claim.data.Get<std::string>(names.lowerName, ""));
            looks.Erase("Name"); // its capitals aren't known
            if (!claim.data.Has(Look))
                work.push_back([document = DocumentReference{collection, claim.id},
                                looks](DocumentTransaction& documents) { documents.Merge(document, looks); });
        }
    }
    work.push_back([notes](DocumentTransaction& documents) { documents.Merge(notes, {{"Complete", true}}); });
}

} // namespace lantern
