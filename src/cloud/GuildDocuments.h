// What players do in guilds. A guild is one document that all its members write. Each change checks it again in its
// transaction, since the guild may have gone, or the player may have lost the rank.
//
// The player's own guild stands in Player().GuildWar(). Operations leave it there as it is afterwards, so a screen has
// only to redraw itself.
#pragma once

#include "core/FeatureTypes.h"
#include "engine/async/Task.h"
#include "engine/documents/DocumentTransaction.h"
#include "features/guild/GuildInfo.h"

#include <functional>
#include <optional>
#include <string>
#include <vector>

namespace lantern {

class CloudStoreService;
class GuildWarMember;

class GuildDocuments
{
public:
    explicit GuildDocuments(CloudStoreService& cloud) : m_cloud(cloud) {}

    // Reads the player's guild and its war. False when the player isn't a member, or not yet.
    Task<bool> LoadAsync();
    // The same when the player enters the guild's screen. Saves the visit, which other members see, and replaces a
    // master who has been absent for a week.
    Task<bool> VisitAsync();

    // False when the name is taken; a box says so.
    Task<bool> CreateAsync(int markIndex, std::string name, std::string desc, GuildJoinType joinType);

    enum class JoinResult
    {
        Joined,
        Waiting, // for the master's approval
        Full,
        Gone
    };
    Task<JoinResult> JoinAsync(std::string name);
    // Leaves the guild, or takes back the request to join; a master dissolves the guild. Here and below, false means
    // that nothing was done, because the guild is no longer as the player saw it.
    Task<bool> QuitAsync();

    // --- for masters ---

    Task<bool> SaveDataAsync(); // description, mark and way to join, as they stand in GuildWar().GetGuild()
    Task<bool> AcceptAsync(std::string memberKey);
    Task<bool> RemoveMemberAsync(std::string memberKey); // a member, or a request
    Task<bool> DelegateAsync(std::string memberKey);

    // Saves the player's own entry, with what the player has earned for the guild, and in the war the place that was
    // attacked.
    Task<> SaveMemberAsync(const GuildWarMember* target = nullptr, bool bBlock = true);
    // The same after a match, until it works: a place that was beaten must not stay standing.
    Task<> SaveMatchAsync(std::optional<GuildWarMember> target);

    // --- other guilds ---

    Task<std::optional<GuildInfo>> ReadAsync(std::string name); // nothing when there is none of this name
    Task<std::vector<GuildInfo>> LoadJoinListAsync(); // those with a place left; before them the one that was asked
    // Nothing when no guild has this name. The player's own guild is left out.
    Task<std::optional<std::vector<GuildInfo>>> SearchByNameAsync(std::string name);
    Task<> LoadRankingAsync(GuildRankingType week);

    // --- for the guild war ---

    DocumentReference GetDocument(std::string name) const;
    // Changes the player's guild as `change` says of the war as it stands in that moment; an empty document leaves it
    // alone.
    using WarChange = std::function<Document(DocumentReader& documents, const Document& now)>;
    Task<bool> ChangeWarAsync(WarChange change);

private:
    Document BuildOwnEntry(GuildMember& member) const;
    // Fills the records from the guild's document. False when the player isn't a member.
    bool UpdateRecords(const std::optional<Document>& guild);
    using Change = std::function<bool(DocumentTransaction&, const DocumentReference& guild, const Document& now)>;
    // The guild as it is afterwards, for UpdateRecords: another read could fail although the change is saved. Nothing
    // when `change` or the access rules refused; then `rollBack` has restored the records.
    Task<std::optional<Document>> ChangeAsync(
        NetworkOpKind kind, std::string name, Change change, std::function<void()> rollBack = [] {},
        bool bBlock = true);
    // If `isStillRight` says so of the guild as it stands in that moment.
    using Check = std::function<bool(const Document& now)>;
    Task<bool> WriteAsMasterAsync(NetworkOpKind kind, Document fields, Check isStillRight);
    Task<> ReplaceAbsentMasterAsync();
    void SetMembership(std::string name, GuildJoinState state);
    std::vector<GuildInfo> ReadGuilds(const std::vector<DocumentSnapshot>& documents) const;

    CloudStoreService& m_cloud;
};

// Part of a larger transaction: removes a player from the guild, or the whole guild when that player is its master.
void LeaveGuild(DocumentTransaction& documents, const DocumentReference& guild, const std::string& memberKey);

} // namespace lantern
