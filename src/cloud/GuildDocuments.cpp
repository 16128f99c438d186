#include "cloud/GuildDocuments.h"

#include "cloud/ChatRules.h"
#include "cloud/CloudStoreService.h"
#include "cloud/Collections.h"
#include "cloud/GuildFields.h"
#include "cloud/GuildWarDocuments.h"
#include "cloud/NameClaims.h"
#include "core/constants/Social.h"
#include "core/GameDate.h"
#include "core/GameNumber.h"
#include "core/LogUtil.h"
#include "core/TextId.h"
#include "features/guild/GuildMembership.h"
#include "features/guild/GuildWarService.h"
#include "player/PlayerProfile.h"
#include "player/shared/DocumentFields.h"
#include "tables/GameText.h"

#include <algorithm>

namespace lantern {

namespace {

constexpr std::size_t JoinListLimit = 15;

Document BuildMasterSuccession(const std::string& master, const std::string& successor)
{
    return {{master, Document{{GuildField::Grade, ToInt(GuildGrade::NORMAL)}}},
            {successor, Document{{GuildField::Grade, ToInt(GuildGrade::MASTER)}}}};
}

bool HasFreePlace(const Document& document)
{
    GuildInfo guild;
    guild.Load(document);
    return guild.CanBeJoined();
}

// Level and rating of the guild. Computed from the current document, since other members change them, too.
Document BuildTotals(const Document& document, std::int64_t earnedExp)
{
    GuildInfo guild;
    guild.Load(document);
    Document data{{GuildField::LastVisit, GameUtil::GetServerTimeSeconds()}};
    if (earnedExp > 0) {
        guild.AddExp(earnedExp);
        data.Set(GuildField::Level, guild.GetLevel()).Set(GuildField::Exp, guild.GetExp());
    }
    const int week = GameUtil::GetWeekKey(0);
    return {{GuildField::Data, std::move(data)},
            {GetRatingKey(week), Document{{GuildField::Rating, SumGuildRating(document, week)}}}};
}

} // namespace

DocumentReference GuildDocuments::GetDocument(std::string name) const
{
    return {OfGroup(Collections::Guild, m_cloud.GetServer()), std::move(name)};
}

// --- the player's guild ---

Task<bool> GuildDocuments::LoadAsync()
{
    const std::string name = m_cloud.Player().Guild().GetGuildName();
    std::optional<Document> guild;
    if (!name.empty())
        guild = co_await m_cloud.GetDocumentAsync(NetworkOpKind::GetGuildShapshot, GetDocument(name));
    if (name != m_cloud.Player().Guild().GetGuildName()) // the player has joined or left meanwhile
        co_return co_await LoadAsync();
    co_return UpdateRecords(guild);
}

bool GuildDocuments::UpdateRecords(const std::optional<Document>& document)
{
    PlayerData& player = m_cloud.Player();
    const std::string name = player.Guild().GetGuildName();
    GuildInfo guild;
    if (document)
        guild.Load(*document);
    ReadGuildWar(document.value_or(Document()), player.GuildWar().GetOpponent());
    // Keeps the experience that the player has earned for the guild and that isn't saved yet.
    GuildInfo& before = player.GuildWar().GetGuild();
    const std::int64_t unsavedExp = before.GetGuildName() == guild.GetGuildName() ? before.TakeUnsavedExp() : 0;
    player.GuildWar().SetGuild(std::move(guild));
    if (unsavedExp > 0)
        player.GuildWar().AddRating(unsavedExp);

    if (const GuildMember* member = player.GuildWar().GetMyGuildMember()) {
        if (member->GetJoinState() != player.Guild().GetJoinState())
            SetMembership(name, member->GetJoinState());
        return member->IsJoined();
    }
    if (!name.empty()) { // the guild has gone, or has removed the player
        if (player.Guild().IsInGuild()) {
            player.Guild().SetQuitDate(GameUtil::GetServerDateKey());
            m_cloud.Host().ShowPopupOK(GameUtil::Format(GetText(TextId::RemovedFromGuild), name));
        }
        SetMembership("", GuildJoinState::NOT_JOIN);
        m_cloud.SaveInBackground();
    }
    return false;
}

Task<bool> GuildDocuments::VisitAsync()
{
    const bool bMember = co_await LoadAsync();
    if (!bMember)
        co_return false;
    co_await ReplaceAbsentMasterAsync();
    co_await SaveMemberAsync();
    m_cloud.Player().GuildWar().GetGuild().SortMembersByWeeklyRating();
    co_return true;
}

Task<> GuildDocuments::ReplaceAbsentMasterAsync()
{
    const GuildMember* member = m_cloud.Player().GuildWar().GetMyGuildMember();
    if (!member || member->GetMemberGradeType() == GuildGrade::MASTER)
        co_return;
    const auto replace = [](DocumentTransaction& documents, const DocumentReference& guild, const Document& now) {
        const UtcTime time = Clock::Get().GetUtcNow() - std::chrono::minutes(1); // the world's clock may be behind
        const auto succession = FindMasterSuccession(documents, now, time);
        if (succession)
            documents.Merge(guild,
                            {{GuildField::Members, BuildMasterSuccession(succession->master, succession->successor)}});
        return succession.has_value();
    };
    const auto guild =
        co_await ChangeAsync(NetworkOpKind::SetGuildMemberApproval, m_cloud.Player().Guild().GetGuildName(), replace);
    if (guild)
        UpdateRecords(guild);
}

// Called whenever the player joins or leaves a guild. Switches the guild chat.
void GuildDocuments::SetMembership(std::string name, GuildJoinState state)
{
    m_cloud.Player().Guild().SetGuildName(std::move(name));
    m_cloud.Player().Guild().SetJoinState(state);
    m_cloud.Player().GuildWar().Ranking().Clear(); // has the rank of the previous guild
    m_cloud.Chat().Subscribe(ChatChannelType::GUILD);
}

// Changes the guild and the player's own document in one transaction.
Task<std::optional<Document>> GuildDocuments::ChangeAsync(NetworkOpKind kind, std::string name, Change change,
                                                          std::function<void()> rollBack, bool bBlock)
{
    const auto result = std::make_shared<Document>(); // outlives a cancelled task
    const auto write = [result, guild = GetDocument(std::move(name)),
                        change = std::move(change)](DocumentTransaction& documents) {
        const DocumentSnapshot now = documents.Get(guild);
        if (!now.exists || !change(documents, guild, now.data))
            return false;
        DocumentSnapshot after = documents.Get(guild);
        if (after.exists)
            documents.Merge(guild, {{GuildField::Data, Document{{GuildField::FreeSlots, CountFreeSlots(after.data)}}}});
        *result = std::move(after.data);
        return true;
    };
    const bool bWritten =
        co_await m_cloud.WriteUserAsync({.kind = kind, .writeOthers = write, .rollBack = std::move(rollBack)}, bBlock);
    if (!bWritten)
        co_return std::nullopt;
    co_return std::move(*result);
}

Task<bool> GuildDocuments::ChangeWarAsync(WarChange change)
{
    const auto merge = [change = std::move(change)](DocumentTransaction& documents, const DocumentReference& guild,
                                                    const Document& now) {
        documents.Merge(guild, change(documents, now));
        return true;
    };
    const auto guild =
        co_await ChangeAsync(NetworkOpKind::SetGuildWarInfo, m_cloud.Player().Guild().GetGuildName(), merge);
    co_return guild.has_value();
}

// --- the player's own entry ---

// The player's entry as the other members see it.
Document GuildDocuments::BuildOwnEntry(GuildMember& member) const
{
    const PlayerData& player = m_cloud.Player();
    const PlayerProfile& profile = player.Profile();
    member.SetAAUID(profile.GetUserId());
    member.SetServerType(player.GetServerType());
    member.SetProfileID(profile.GetProfileId());
    member.SetCostumeID(profile.GetCostumeId());
    member.SetNickName(profile.GetNickName());
    member.SetLevel(profile.GetLevel());
    member.SetStageBest(profile.GetStageBest());
    member.SetAttendDate(player.Guild().GetAttendDate());
    member.SetRefreshTime(GameUtil::GetServerTimeSeconds());
    Document entry;
    DocumentFields fields = DocumentFields::Writer(entry);
    member.VisitFields(fields);
    return entry;
}

Task<> GuildDocuments::SaveMemberAsync(const GuildWarMember* target, bool bBlock)
{
    co_await m_cloud.Saves().AwaitReversibleWriteAsync();
    PlayerData& player = m_cloud.Player();
    GuildMember* member = player.GuildWar().GetMyGuildMember();
    if (!member)
        co_return;
    const std::string key = member->GetMemberKey();
    std::optional<GuildWarAttack> attack;
    if (target)
        attack = MakeAttack(player, *target);
    Document fields;
    Document& entry = fields.Map(GuildField::Members).Map(key) = BuildOwnEntry(*member);
    // Only a master writes these, and may have changed them meanwhile.
    entry.Erase(GuildField::Grade);
    entry.Erase(GuildField::JoinState);
    const std::int64_t exp = player.GuildWar().GetGuild().TakeUnsavedExp();
    const auto write = [key, exp, attack = std::move(attack), fields = std::move(fields)](
                           DocumentTransaction& documents, const DocumentReference& guild, const Document& now) {
        if (!GetMembers(now).Has(key))
            return false;
        documents.Merge(guild, fields);
        if (attack)
            documents.Merge(guild, BuildAttackChange(*attack, now));
        documents.Merge(guild, BuildTotals(documents.Get(guild).data, exp));
        return true;
    };
    const auto rollBack = [&player, exp] { player.GuildWar().GetGuild().RestoreUnsavedExp(exp); };
    const auto guild =
        co_await ChangeAsync(NetworkOpKind::SetGuildMemberInfo, player.Guild().GetGuildName(), write, rollBack, bBlock);
    if (!guild)
        co_await LoadAsync();
}

Task<> GuildDocuments::SaveMatchAsync(std::optional<GuildWarMember> target)
{
    co_await m_cloud.Requests().RetryUntilDone(
        [&](bool bBlock) { return SaveMemberAsync(target ? &*target : nullptr, bBlock); });
}

// --- creating, joining, leaving ---

Task<bool> GuildDocuments::CreateAsync(int markIndex, std::string name, std::string desc, GuildJoinType joinType)
{
    const std::string lowerName = LowerName(name);
    const bool bTaken = co_await m_cloud.Requests().Run(
        NetworkOpKind::SetGuildCreate, m_cloud.Store().Transact([name](DocumentTransaction& documents) {
            return IsNameTaken(documents, GuildNames, name);
        }));
    if (bTaken) {
        m_cloud.Host().ShowPopupOK(GetText(TextId::GuildNameTaken));
        co_return false;
    }

    co_await m_cloud.Saves().AwaitReversibleWriteAsync();
    PlayerData& player = m_cloud.Player();
    player.Profile().AddGoods(GoodsType::CRYSTAL, -GameConstants::GuildCreateCost);
    player.Guild().SetGuildName(name);
    player.Guild().SetJoinState(GuildJoinState::JOINED);
    player.GuildWar().SetGuild({});
    Document data = DescribeNewGuild(name, desc, markIndex, joinType);
    data.Set(GuildField::FreeSlots, GuildInfo().GetMaxMembers());
    data.Set(GuildField::LastVisit, GameUtil::GetServerTimeSeconds());
    GuildMember founder;
    founder.SetMemberGradeType(GuildGrade::MASTER);
    founder.SetJoinState(GuildJoinState::JOINED);
    const Document entry = BuildOwnEntry(founder);
    const Document guild{{GuildField::Data, std::move(data)},
                         {GuildField::Members, Document{{founder.GetMemberKey(), entry}}}};

    // When the name has been taken meanwhile, the access rules refuse the whole transaction.
    WriteBatch batch;
    batch.Merge(GetDocument(name), guild);
    batch.Merge({std::string(Collections::GuildName), lowerName}, MakeClaim(GuildNames, name));
    batch.Remove({std::string(Collections::Chat), GetGuildChannel(name)}); // of an earlier guild with this name
    const auto create = [batch = std::move(batch)](DocumentTransaction& documents) {
        batch.Apply(documents);
        return true;
    };
    const auto rollBack = [&player] {
        player.Profile().UndoSpending(GoodsType::CRYSTAL, GameConstants::GuildCreateCost);
        player.Guild().SetGuildName("");
        player.Guild().SetJoinState(GuildJoinState::NOT_JOIN);
    };
    const bool bCreated = co_await m_cloud.WriteUserAsync(
        {.kind = NetworkOpKind::SetGuildCreate, .writeOthers = create, .rollBack = rollBack});
    if (!bCreated) {
        co_await m_cloud.ConfirmNameTakenAsync(NetworkOpKind::SetGuildCreate, GuildNames, name);
        m_cloud.Host().ShowPopupOK(GetText(TextId::GuildNameTaken));
        co_return false;
    }
    SetMembership(std::move(name), GuildJoinState::JOINED);
    co_return UpdateRecords(guild);
}

Task<GuildDocuments::JoinResult> GuildDocuments::JoinAsync(std::string name)
{
    std::optional<GuildInfo> guild = co_await ReadAsync(name);
    if (!guild)
        co_return JoinResult::Gone;
    if (!guild->CanBeJoined())
        co_return JoinResult::Full;

    co_await m_cloud.Saves().AwaitReversibleWriteAsync();
    PlayerData& player = m_cloud.Player();
    const GuildJoinType joinType = guild->GetJoinType();
    const bool bFree = joinType == GuildJoinType::FREE;
    const GuildJoinState state = bFree ? GuildJoinState::JOINED : GuildJoinState::APPROVAL_WAITING;
    player.GuildWar().SetGuild(std::move(*guild));
    player.Guild().SetGuildName(name);
    player.Guild().SetJoinState(state);
    GuildMember member;
    member.SetJoinState(state);
    Document fields{{GuildField::Data, Document{{GuildField::LastVisit, GameUtil::GetServerTimeSeconds()}}}};
    fields.Map(GuildField::Members).Set(player.GetUserServerKey(), BuildOwnEntry(member));
    const auto join = [joinType, key = player.GetUserServerKey(), fields = std::move(fields)](
                          DocumentTransaction& documents, const DocumentReference& guild, const Document& now) {
        if (!HasFreePlace(now) || GetJoinType(now) != joinType)
            return false;
        documents.Merge(guild, fields);
        documents.Merge(
            guild, {{GuildField::Members, Document{{key, Document{{GuildField::JoinedAfter, FindLastVisit(now)}}}}}});
        return true;
    };
    const auto joined = co_await ChangeAsync(NetworkOpKind::SetGuildMemberInfo, name, join,
                                             [this] { SetMembership("", GuildJoinState::NOT_JOIN); });
    if (joined)
        SetMembership(name, state); // only now, since the world refuses the guild's chat to others
    UpdateRecords(joined);
    if (joined)
        co_return bFree ? JoinResult::Joined : JoinResult::Waiting;
    guild = co_await ReadAsync(std::move(name)); // the last place may have been taken meanwhile
    co_return guild && !guild->CanBeJoined() ? JoinResult::Full : JoinResult::Gone;
}

void LeaveGuild(DocumentTransaction& documents, const DocumentReference& guild, const std::string& memberKey)
{
    if (!IsMaster(GetMember(documents.Get(guild, {GuildField::Members}).data, memberKey))) {
        documents.Merge(guild, {{GuildField::Members, Document{{memberKey, DeleteField}}}});
        return;
    }
    documents.Remove(guild);
    documents.Remove({std::string(Collections::GuildName), LowerName(guild.id)});
    documents.Remove({std::string(Collections::Chat), GetGuildChannel(guild.id)});
}

Task<bool> GuildDocuments::QuitAsync()
{
    co_await m_cloud.Saves().AwaitReversibleWriteAsync();
    PlayerData& player = m_cloud.Player();
    const std::string key = player.GetUserServerKey();
    const std::string name = player.Guild().GetGuildName();
    const GuildJoinState state = player.Guild().GetJoinState();
    const int quitDate = player.Guild().GetQuitDate();
    const bool bMaster = player.GuildWar().IsMaster();

    if (state == GuildJoinState::JOINED)
        player.Guild().SetQuitDate(GameUtil::GetServerDateKey());
    SetMembership("", GuildJoinState::NOT_JOIN);
    // Does nothing when the player has become master meanwhile, and would dissolve the guild by leaving, or when the
    // request to take back was accepted meanwhile.
    const auto leave = [=](DocumentTransaction& documents, const DocumentReference& guild, const Document& now) {
        if (IsMaster(GetMember(now, key)) != bMaster ||
            IsJoined(GetMember(now, key)) != (state == GuildJoinState::JOINED))
            return false;
        LeaveGuild(documents, guild, key);
        return true;
    };
    const auto left = co_await ChangeAsync(NetworkOpKind::SetGuildMemberQuit, name, leave, [=, this, &player] {
        player.Guild().SetQuitDate(quitDate);
        SetMembership(name, state);
    });
    co_await LoadAsync();
    co_return left.has_value();
}

// --- for masters ---

Task<bool> GuildDocuments::WriteAsMasterAsync(NetworkOpKind kind, Document fields, Check isStillValid)
{
    const GuildMember* member = m_cloud.Player().GuildWar().GetMyGuildMember();
    if (!member || member->GetMemberGradeType() != GuildGrade::MASTER) {
        LogUtil::Log("길드장이 아닌데 접근함");
        co_return false;
    }
    // Counts as a visit, so that a member who is accepted now can succeed the master: see FindMasterSuccession.
    fields.Map(GuildField::Members)
        .Map(member->GetMemberKey())
        .Set(GuildField::LastVisit, GameUtil::GetServerTimeSeconds());
    const auto write = [key = member->GetMemberKey(), fields = std::move(fields),
                        isStillValid = std::move(isStillValid)](DocumentTransaction& documents,
                                                                const DocumentReference& guild, const Document& now) {
        if (!IsMaster(GetMember(now, key)) || !isStillValid(now))
            return false;
        documents.Merge(guild, fields);
        return true;
    };
    const auto guild = co_await ChangeAsync(kind, m_cloud.Player().Guild().GetGuildName(), write);
    if (guild)
        UpdateRecords(guild);
    else
        co_await LoadAsync();
    co_return guild.has_value();
}

// Writes only what differs from the records: these still lack an earlier change that isn't saved yet.
Task<bool> GuildDocuments::SaveDataAsync(GuildInfo changed)
{
    const GuildInfo& now = m_cloud.Player().GuildWar().GetGuild();
    Document data{{GuildField::LastVisit, GameUtil::GetServerTimeSeconds()}};
    if (changed.GetGuildDesc() != now.GetGuildDesc())
        data.Set(GuildField::Desc, changed.GetGuildDesc());
    if (changed.GetMarkIndex() != now.GetMarkIndex())
        data.Set(GuildField::MarkIndex, changed.GetMarkIndex());
    if (changed.GetJoinType() != now.GetJoinType())
        data.Set(GuildField::JoinType, ToInt(changed.GetJoinType()));
    co_return co_await WriteAsMasterAsync(NetworkOpKind::SetGuildData, {{GuildField::Data, std::move(data)}},
                                          [](const Document&) { return true; });
}

Task<bool> GuildDocuments::AcceptAsync(std::string memberKey)
{
    Document members{{memberKey, Document{{GuildField::JoinState, ToInt(GuildJoinState::JOINED)}}}};
    co_return co_await WriteAsMasterAsync(
        NetworkOpKind::SetGuildMemberApproval, {{GuildField::Members, std::move(members)}},
        [memberKey](const Document& now) { return GetMembers(now).Has(memberKey) && CountFreeSlots(now) > 0; });
}

Task<bool> GuildDocuments::RemoveMemberAsync(std::string memberKey)
{
    Document members{{memberKey, DeleteField}};
    co_return co_await WriteAsMasterAsync(NetworkOpKind::SetGuildMemberQuit,
                                          {{GuildField::Members, std::move(members)}},
                                          [memberKey](const Document& now) { return GetMembers(now).Has(memberKey); });
}

Task<bool> GuildDocuments::DelegateAsync(std::string memberKey)
{
    Document grades = BuildMasterSuccession(m_cloud.Player().GetUserServerKey(), memberKey);
    co_return co_await WriteAsMasterAsync(
        NetworkOpKind::SetGuildMemberApproval, {{GuildField::Members, std::move(grades)}},
        [memberKey](const Document& now) { return IsJoined(GetMember(now, memberKey)); });
}

// --- other guilds ---

std::vector<GuildInfo> GuildDocuments::ReadGuilds(const std::vector<DocumentSnapshot>& documents) const
{
    std::vector<GuildInfo> guilds;
    for (const DocumentSnapshot& document : documents) {
        GuildInfo guild;
        guild.Load(document.data);
        if (!guild.GetGuildName().empty() && guild.GetGuildName() != m_cloud.Player().Guild().GetGuildName())
            guilds.push_back(std::move(guild));
    }
    return guilds;
}

Task<std::optional<GuildInfo>> GuildDocuments::ReadAsync(std::string name)
{
    const DocumentReference document = GetDocument(std::move(name));
    const auto fields = co_await m_cloud.GetDocumentAsync(NetworkOpKind::GetGuildShapshot, document);
    GuildInfo guild;
    if (fields)
        guild.Load(*fields);
    if (guild.GetGuildName().empty()) // gone, or half written
        co_return std::nullopt;
    co_return guild;
}

Task<std::vector<GuildInfo>> GuildDocuments::LoadJoinListAsync()
{
    std::optional<Document> own;
    if (const std::string& name = m_cloud.Player().Guild().GetGuildName(); !name.empty())
        own = co_await m_cloud.GetDocumentAsync(NetworkOpKind::GetGuildShapshot, GetDocument(name));
    const auto query = DocumentQuery(GetDocument("").collection, GetGuildDataPath(GuildField::FreeSlots))
                           .AtLeast(1)
                           .HighestBy(GetGuildDataPath(GuildField::LastVisit))
                           .Limit(JoinListLimit);
    std::vector<GuildInfo> guilds =
        ReadGuilds(co_await m_cloud.Requests().Run(NetworkOpKind::GetGuildJoinList, m_cloud.Store().Query(query)));
    if (own)
        guilds.emplace(guilds.begin())->Load(*own);
    co_return guilds;
}

Task<std::optional<std::vector<GuildInfo>>> GuildDocuments::SearchByNameAsync(std::string name)
{
    const auto query =
        DocumentQuery(GetDocument("").collection, GetGuildDataPath(GuildField::LowerName)).Equals(LowerName(name));
    const auto found = co_await m_cloud.Requests().Run(NetworkOpKind::GetGuildSearch, m_cloud.Store().Query(query));
    if (found.empty())
        co_return std::nullopt;
    co_return ReadGuilds(found);
}

Task<> GuildDocuments::LoadRankingAsync(GuildRankingType week)
{
    const std::string name = "Ranking_" + std::to_string(GameUtil::GetWeekKey(ToInt(week)));
    const DocumentReference document{OfGroup(Collections::GuildRanking, m_cloud.GetServer()), name};
    const auto ranking = co_await m_cloud.GetDocumentAsync(NetworkOpKind::GetRanking, document);
    GuildWarService& war = m_cloud.Player().GuildWar();
    war.Ranking().GetList(week).clear();
    if (!ranking)
        co_return;
    const GuildInfo& guild = war.GetGuild();
    war.Ranking().Load(week, *ranking,
                       {.markIndex = guild.GetMarkIndex(),
                        .level = guild.GetLevel(),
                        .guildName = guild.GetGuildName(),
                        .rating = war.CalcThisWeekRating()});
}

} // namespace lantern
