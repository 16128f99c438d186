#include "cloud/NameClaims.h"

#include "cloud/Collections.h"
#include "core/ConfusableSkeleton.h"
#include "features/guild/GuildInfo.h"
#include "player/PlayerFields.h"

#include <algorithm>
#include <array>
#include <utility>
#include <vector>

namespace lantern {

namespace {

// The fields with the confusable skeletons of the name as written and in lower case. Both are needed: "iris" and "lris"
// don't look alike, but "Iris" and "lris" do.
constexpr const char* Look = "Look";
constexpr const char* LowerLook = "LowerLook";

} // namespace

const NameRegister NickNames{Collections::NickName, "NickName"};
const NameRegister GuildNames{Collections::GuildName, "GuildNameLower"};

Document MakeClaim(const NameRegister& names, std::string_view name)
{
    const std::string lowerName = LowerName(name);
    Document claim{{"Name", name}, {Look, GetConfusableSkeleton(name)}, {LowerLook, GetConfusableSkeleton(lowerName)}};
    claim.Set(names.lowerName, lowerName);
    return claim;
}

Document MakeNickNameClaim(std::string_view userId, std::string_view name)
{
    Document claim = MakeClaim(NickNames, name);
    claim.Set(PlayerField::UserId, userId);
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

namespace {

std::string GetLowerName(const NameRegister& names, const Document& claim)
{
    return claim.Get<std::string>(names.lowerName, "");
}

// The name in its owner's spelling; empty without an owner.
std::string FindName(DocumentReader& documents, const NameRegister& names, const DocumentSnapshot& claim)
{
    const std::string lowerName = GetLowerName(names, claim.data);
    if (&names == &GuildNames) {
        for (const ServerType group : ServerGroups)
            for (const DocumentSnapshot& guild : documents.Query(
                     DocumentQuery(OfGroup(Collections::Guild, group), GetGuildDataPath(GuildField::LowerName))
                         .Equals(lowerName)))
                return guild.id;
        return {};
    }
    std::vector<DocumentReference> players;
    for (const ServerType server : EnumMembers<ServerType>()) {
        const std::string suffix = GetServerSuffix(server);
        players.push_back({OfServer(Collections::User, server), claim.id}); // bots have one claim for all servers
        if (!suffix.empty() && claim.id.ends_with(suffix))
            players.push_back({players.back().collection, claim.id.substr(0, claim.id.size() - suffix.size())});
    }
    for (const DocumentSnapshot& player : documents.GetAll(players, {PlayerField::Profile}))
        if (std::string name = GetNickName(player.data); LowerName(name) == lowerName)
            return name;
    return {};
}

} // namespace

MaintenanceSteps MigrateNameClaims(DocumentReader& documents)
{
    constexpr size_t BatchSize = 100;
    const DocumentReference notes{std::string(Collections::World), "Names"};
    const Document progress = documents.Get(notes).data; // the last migrated claim of each register
    if (progress.Has("Complete"))
        return {};
    for (const NameRegister* names : {&NickNames, &GuildNames}) {
        const std::string collection(names->collection);
        const std::vector<DocumentSnapshot> claims = documents.Query(
            DocumentQuery(collection).After(progress.Get<std::string>(collection, "")).Limit(BatchSize));
        if (claims.empty())
            continue;
        std::vector<std::pair<DocumentReference, std::string>> found; // with their names
        for (const DocumentSnapshot& claim : claims)
            if (!claim.data.Has(Look))
                if (std::string name = FindName(documents, *names, claim); !name.empty())
                    found.emplace_back(DocumentReference{collection, claim.id}, std::move(name));
        return {[=, last = claims.back().id](DocumentTransaction& documents) {
            for (const auto& [claim, name] : found) // unless it was given up or changed meanwhile
                if (GetLowerName(*names, documents.Get(claim).data) == LowerName(name))
                    documents.Merge(claim, MakeClaim(*names, name));
            documents.Merge(notes, {{collection, last}});
        }};
    }
    return {[notes](DocumentTransaction& documents) { documents.Merge(notes, {{"Complete", true}}); }};
}

} // namespace lantern
