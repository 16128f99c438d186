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
    const auto complete = [&](const NameRegister& names, const std::string& id, const std::string& name) {
        const DocumentReference claim{std::string(names.collection), id};
        const Document claimed = documents.Get(claim).data;
        if (!claimed.Has(Look) && claimed.Get<std::string>(names.lowerName, "") == LowerName(name))
            work.push_back([claim, fields = MakeClaim(names, name)](DocumentTransaction& documents) {
                documents.Merge(claim, fields);
            });
    };
    for (const ServerType server : EnumMembers<ServerType>()) {
        const auto players = DocumentQuery(OfServer(Collections::User, server), "AAUserData.StageBest");
        for (const DocumentSnapshot& player : documents.Query(DocumentQuery(players).Select({"AAUserData"}))) {
            const std::string name = player.data.GetMap("AAUserData").Get<std::string>("NickName", "");
            complete(NickNames, player.id + GetServerSuffix(server), name);
            complete(NickNames, player.id, name); // the world's own people have one claim for all servers
        }
    }
    for (const ServerType group : ServerGroups) {
        const auto guilds = DocumentQuery(OfGroup(Collections::Guild, group), "GuildData.EmptyMemberCount");
        for (const DocumentSnapshot& guild : documents.Query(DocumentQuery(guilds).Select({"-"})))
            complete(GuildNames, LowerName(guild.id), guild.id);
    }
    work.push_back([notes](DocumentTransaction& documents) { documents.Merge(notes, {{"Complete", true}}); });
}

} // namespace lantern
