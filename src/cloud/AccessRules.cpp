#include "cloud/AccessRules.h"

#include "cloud/ChatRules.h"
#include "cloud/Collections.h"
#include "cloud/DocumentSchema.h"
#include "cloud/GuildRules.h"
#include "cloud/PlayerRules.h"
#include "core/constants/Party.h"
#include "engine/documents/DocumentJson.h"
#include "features/arena/ArenaUserEntry.h"
#include "features/guild/GuildInfo.h"
#include "player/PlayerFields.h"

#include <algorithm>
#include <fmt/format.h>
#include <limits>

namespace lantern {

namespace {

using Changes = std::span<const DocumentChange>;

Refusal AllowAll(const AccessContext&, const DocumentReference&, Document&)
{
    return {};
}

Refusal AllowSignedIn(const AccessContext& context, const DocumentReference&, Document&)
{
    if (context.user.empty())
        return "only signed-in players can read this";
    return {};
}

constexpr const char* WorldOnlyMessage = "only operators and the world's maintenance can write this";

Refusal RefuseWrite(const AccessContext&, const DocumentChange&, Changes)
{
    return WorldOnlyMessage;
}

// --- schemas ---

constexpr FieldSchema AnyFields[] = {{"*"}};

constexpr std::size_t NameBytes = 36;
constexpr std::size_t UserIdBytes = 24;
constexpr std::size_t MaxId = std::numeric_limits<int>::max();

// The fields of a player's document that others see.
constexpr FieldSchema UserData[] = {{PlayerField::NickName, FieldKind::Text, NameBytes},
                                    {PlayerField::Level, FieldKind::Integer},
                                    {PlayerField::StageBest, FieldKind::Integer},
                                    {PlayerField::ProfileId, FieldKind::Integer, MaxId},
                                    {PlayerField::CostumeId, FieldKind::Integer, MaxId},
                                    {PlayerField::DeckIndex, FieldKind::Integer, MaxId},
                                    {"*"}};
constexpr FieldSchema Membership[] = {{PlayerField::GuildName, FieldKind::Text, NameBytes}, {"*"}};
constexpr FieldSchema AnyMaps[] = {{"*", FieldKind::Map, 1000}};
constexpr FieldSchema UserSchema[] = {{PlayerField::Profile, FieldKind::Map, 1000, UserData},
                                      {PlayerField::Guild, FieldKind::Map, 100, Membership},
                                      {PlayerField::Decks, FieldKind::Map, 100, AnyMaps},
                                      {PlayerField::Heroes, FieldKind::Map, 1000, AnyMaps},
                                      {"*"}};
constexpr FieldSchema Receipt[] = {{"*", FieldKind::Text, 200}};
constexpr FieldSchema Receipts[] = {{"AA*", FieldKind::Text, 200}, {"*", FieldKind::Map, 10, Receipt}};
constexpr FieldSchema NickNameSchema[] = {{PlayerField::UserId, FieldKind::Text, UserIdBytes},
                                          {"Name", FieldKind::Text, NameBytes},
                                          {"NickName", FieldKind::Text, 2 * NameBytes}, // small letters may be longer
                                          {"Look", FieldKind::Text, 10 * NameBytes},
                                          {"LowerLook", FieldKind::Text, 10 * NameBytes}};

constexpr FieldSchema HeroStats[] = {{"*", FieldKind::Number}};
constexpr FieldSchema Hero[] = {{"Stat", FieldKind::Map, 100, HeroStats}, {"*", FieldKind::Integer, MaxId}};
constexpr FieldSchema Team[] = {{"*", FieldKind::Map, 10, Hero}};
constexpr FieldSchema ArenaSchema[] = {{ArenaField::NickName, FieldKind::Text, NameBytes},
                                       {ArenaField::Rating, FieldKind::Number},
                                       {ArenaField::PetId, FieldKind::Integer},
                                       {ArenaField::Level, FieldKind::Integer},
                                       {ArenaField::Server, FieldKind::Integer},
                                       {PlayerField::UserId, FieldKind::Text, UserIdBytes},
                                       {"Char*", FieldKind::Map, GameConstants::DeckSlotCount, Team}};

constexpr FieldSchema ChatMessage[] = {{"S", FieldKind::Text, 300},       {"U", FieldKind::Text, UserIdBytes},
                                       {"G", FieldKind::Text, NameBytes}, {"P", FieldKind::Integer, MaxId},
                                       {"C", FieldKind::Integer, MaxId},  {"L", FieldKind::Integer, MaxId},
                                       {"A", FieldKind::Integer, MaxId},  {"T", FieldKind::Integer, MaxId},
                                       {"R", FieldKind::Integer, MaxId},  {"RA", FieldKind::Integer, MaxId}};
constexpr FieldSchema ChatSchema[] = {{"*", FieldKind::Map, std::size(ChatMessage), ChatMessage}};

// --- the table ---

enum class Split
{
    None,
    ByServer,
    ByGroup
};

struct SizeLimits // bytes
{
    std::size_t document = 0;
    std::size_t write = document; // less where many players write
};

struct Rule
{
    std::string_view collection;
    Split split;
    Refusal (*read)(const AccessContext&, const DocumentReference&, Document& content);
    Refusal (*write)(const AccessContext&, const DocumentChange&, Changes);
    SizeLimits limits;
    std::span<const FieldSchema> schema = AnyFields;
    std::size_t maxResults = 0;     // of one query; 0: players can't query the collection
    std::string_view idSuffix = {}; // the rule applies to ids that end with it
};

constexpr std::size_t MaxChanges = 10;           // documents in one transaction
constexpr std::size_t MaxFields = 100;           // top-level fields in one write
constexpr std::size_t MaxQueryBytes = 8'000'000; // clients accept twice as much

constexpr Rule Rules[] = {
    {Collections::World, Split::None, AllowSignedIn, RefuseWrite},
    {Collections::Login, Split::None, AllowAll, RefuseWrite},
    // Clients subscribe to the first, so services keep it in memory. The second grows with every purchase.
    {Collections::User, Split::ByServer, CheckUserRead, CheckUserWrite, {1'000}, AnyFields, 0, "DeviceID"},
    {Collections::User, Split::ByServer, CheckUserRead, CheckUserWrite, {2'000'000, 150'000}, Receipts, 0, "ReceiptID"},
    // A player who has everything takes 65,000 bytes.
    {Collections::User, Split::ByServer, CheckUserRead, CheckUserWrite, {300'000}, UserSchema},
    {Collections::NickName, Split::None, AllowSignedIn, CheckNickNameChange, {2'000}, NickNameSchema, 100},
    {Collections::Arena, Split::ByServer, AllowSignedIn, CheckArenaTeamChange, {100'000}, ArenaSchema, 20},
    {Collections::ArenaGlobal, Split::ByGroup, AllowSignedIn, CheckArenaTeamChange, {100'000}, ArenaSchema, 20},
    {Collections::Ranking, Split::ByServer, AllowSignedIn, RefuseWrite},
    {Collections::RankingArenaGlobal, Split::ByGroup, AllowSignedIn, RefuseWrite},
    // Messages are small and only the last 200 are kept, so that no player can fill a channel and block it.
    {Collections::Chat, Split::None, CheckChatRead, CheckChatWrite, {2'000'000, 1'000}, ChatSchema},
    {Collections::SystemChat, Split::None, AllowSignedIn, RefuseWrite},
    {Collections::Guild, Split::ByGroup, AllowSignedIn, CheckGuildChange, {300'000}, AnyFields, 20}, // see GuildRules
    {Collections::GuildRanking, Split::ByGroup, AllowSignedIn, RefuseWrite},
    {Collections::GuildName, Split::None, AllowSignedIn, CheckGuildNameChange, {2'000}, AnyFields, 100},
};
static_assert(std::ranges::all_of(Rules,
                                  [](const Rule& rule) {
                                      return rule.limits.document * rule.maxResults <= MaxQueryBytes;
                                  }),
              "the largest result of a query must fit into an answer");

bool MatchesSplit(Split split, std::string_view suffix)
{
    return suffix.empty() || (split == Split::ByServer && suffix != "_KOR1" && FindServer(suffix)) ||
           (split == Split::ByGroup && suffix == "2");
}

const Rule* FindRule(std::string_view collection, std::string_view id = {})
{
    const auto rule = std::ranges::find_if(Rules, [=](const Rule& rule) {
        return collection.starts_with(rule.collection) &&
               MatchesSplit(rule.split, collection.substr(rule.collection.size())) && id.ends_with(rule.idSuffix);
    });
    return rule != std::end(Rules) ? &*rule : nullptr;
}

Refusal CheckChange(const AccessContext& context, const DocumentChange& change, Changes changes)
{
    const Rule* rule = FindRule(change.document.collection, change.document.id);
    if (!rule)
        return "unknown collection";
    // Documents that were larger under older limits stay writable as long as they don't grow.
    if (change.bytes > rule->limits.document && change.bytes > change.bytesBefore)
        return fmt::format("the document can have {} bytes at most, not {}", rule->limits.document, change.bytes);
    const Refusal refusal = CheckSchema(change.after, rule->schema);
    return refusal ? refusal : rule->write(context, change, changes);
}

// The list of guilds to join. Most guilds match, so the database finds enough of them soon.
bool IsGuildList(const DocumentQuery& query)
{
    return query.path == GetGuildDataPath(GuildField::FreeSlots) &&
           query.highestBy == GetGuildDataPath(GuildField::LastVisit) && query.atLeast &&
           query.atLeast->AsNumber() == 1 && !query.above && !query.below;
}

// The player of a blocked account may still sign in, and the game then says that it is blocked.
bool IsSignIn(const AccessContext& context, Changes changes)
{
    return changes.size() == 1 && changes.front().document.id == context.user + "DeviceID";
}

} // namespace

Refusal AccessRules::CheckRead(const AccessContext& context, const DocumentReference& document, Document& content) const
{
    const Rule* rule = FindRule(document.collection);
    return rule ? rule->read(context, document, content) : "unknown collection " + ShortenName(document.collection);
}

Refusal AccessRules::CheckQuery(const AccessContext& context, DocumentQuery& query) const
{
    const Rule* rule = FindRule(query.collection);
    if (context.user.empty() || !rule || rule->maxResults == 0)
        return "players can't query " + ShortenName(query.collection);
    if (!query.highestBy.empty() && !IsGuildList(query))
        return "players can sort only guilds that accept members, by their last visit";
    query.Limit(std::min(query.limit.value_or(rule->maxResults), rule->maxResults)).UpTo(rule->limits.document);
    return {};
}

Refusal AccessRules::CheckSize(const DocumentReference& document, size_t bytes) const
{
    const Rule* rule = FindRule(document.collection, document.id);
    if (!rule)
        return "unknown collection " + ShortenName(document.collection);
    if (rule->limits.write == 0)
        return document.collection + ": " + WorldOnlyMessage;
    if (bytes > rule->limits.write)
        return fmt::format("{}: one write can have {} bytes at most, not {}", document.collection, rule->limits.write,
                           bytes);
    return {};
}

Refusal AccessRules::CheckFields(const DocumentReference& document, const Document& fields) const
{
    if (fields.Size() > MaxFields)
        return fmt::format("{}: one write can have {} fields at most, not {}", ShortenName(document.collection),
                           MaxFields, fields.Size());
    return CheckSize(document, CountBytes(fields));
}

Refusal AccessRules::CheckWrite(const AccessContext& context, Changes changes) const
{
    if (changes.size() > MaxChanges)
        return fmt::format("one transaction can change {} documents at most, not {}", MaxChanges, changes.size());
    if (!changes.empty() && !IsSignIn(context, changes) && context.isBlocked())
        return "this account is blocked";
    for (const DocumentChange& change : changes)
        if (const Refusal refusal = CheckChange(context, change, changes))
            return fmt::format("{}/{}: {}", ShortenName(change.document.collection), ShortenName(change.document.id),
                               *refusal);
    return CheckAccountSize(context, changes);
}

} // namespace lantern
