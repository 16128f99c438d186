// Guild operations: loading, creating, joining, leaving, managing members. A guild is one document that all its members
// write. Each change checks the document in its transaction, since the guild may have been dissolved, or the player may
// have lost the rank.
//
// The player's own guild is in Player().GuildWar(). All operations update it there, so that screens only have to
// redraw.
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

    // Loads the player's guild and its war. False when the player isn't a member, or not yet.
    Task<bool> LoadAsync();
    // The same when the player opens the guild's screen. Also saves the time of the visit, which other members see, and
    // replaces a master who has been absent for a week.
    Task<bool> VisitAsync();

    // False when the name is taken; a message says so.
    Task<bool> CreateAsync(int markIndex, std::string name, std::string desc, GuildJoinType joinType);

    enum class JoinResult
    {
        Joined,
        Waiting, // for the master's approval
        Full,
        Gone
    };
    Task<JoinResult> JoinAsync(std::string name);
    // Leaves the guild, or cancels the request to join; a master dissolves the guild. Here and below, false means that
    // nothing was done, because the guild has changed since the player saw it.
    Task<bool> QuitAsync();

    // --- for masters ---

    Task<bool> SaveDataAsync(GuildInfo changed); // its description, mark and join type; then updates the records
    Task<bool> AcceptAsync(std::string memberKey);
    Task<bool> RemoveMemberAsync(std::string memberKey); // a member, or a request
    Task<bool> DelegateAsync(std::string memberKey);

    // Saves the player's own entry with the rating and experience earned for the guild, and the attacked opponent in
    // the war.
    Task<> SaveMemberAsync(const GuildWarMember* target = nullptr, bool bBlock = true);
    // The same after a match. Retries until it succeeds, so that a won attack always counts.
    Task<> SaveMatchAsync(std::optional<GuildWarMember> target);

    // --- other guilds ---

    Task<std::optional<GuildInfo>> ReadAsync(std::string name); // none: there is no such guild
    Task<std::vector<GuildInfo>> LoadJoinListAsync(); // with free slots; first the one that the player applied to
    // None when no guild has this name. The player's own guild is left out.
    Task<std::optional<std::vector<GuildInfo>>> SearchByNameAsync(std::string name);
    Task<> LoadRankingAsync(GuildRankingType week);

    // --- for the guild war ---

    DocumentReference GetDocument(std::string name) const;
    // Merges the fields that `change` returns for the current document into the player's guild; an empty document
    // changes nothing.
    using WarChange = std::function<Document(DocumentReader& documents, const Document& now)>;
    Task<bool> ChangeWarAsync(WarChange change);

private:
    Document BuildOwnEntry(GuildMember& member) const;
    // Fills the records from the guild's document. False when the player isn't a member.
    bool UpdateRecords(const std::optional<Document>& guild);
    using Change = std::function<bool(DocumentTransaction&, const DocumentReference& guild, const Document& now)>;
    // Returns the changed document, for UpdateRecords: another read could fail although the change is saved. None when
    // `change` or the access rules refused it; then `rollBack` has restored the records.
    Task<std::optional<Document>> ChangeAsync(
        NetworkOpKind kind, std::string name, Change change, std::function<void()> rollBack = [] {},
        bool bBlock = true);
    // Writes only if `isStillValid` returns true for the current document.
    using Check = std::function<bool(const Document& now)>;
    Task<bool> WriteAsMasterAsync(NetworkOpKind kind, Document fields, Check isStillValid);
    Task<> ReplaceAbsentMasterAsync();
    void SetMembership(std::string name, GuildJoinState state);
    std::vector<GuildInfo> ReadGuilds(const std::vector<DocumentSnapshot>& documents) const;

    CloudStoreService& m_cloud;
};

// Part of a larger transaction: removes a player from the guild, or the whole guild when that player is its master.
void LeaveGuild(DocumentTransaction& documents, const DocumentReference& guild, const std::string& memberKey);

} // namespace lantern
