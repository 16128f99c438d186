#include "cloud/BotActivity.h"

#include "cloud/Collections.h"
#include "cloud/GuildFields.h"
#include "cloud/NameClaims.h"
#include "cloud/WorldBots.h"
#include "core/constants/Growth.h"
#include "core/constants/Party.h"
#include "core/constants/Social.h"
#include "core/constants/Time.h"
#include "core/GameDate.h"
#include "features/arena/ArenaUserEntry.h"
#include "features/guild/GuildInfo.h"
#include "features/social/ChatData.h"
#include "player/PlayerFields.h"
#include "player/shared/DocumentFields.h"

#include <algorithm>
#include <cmath>

namespace lantern {

namespace {

Document Write(auto record)
{
    Document map;
    DocumentFields fields = DocumentFields::Writer(map);
    record.VisitFields(fields);
    return map;
}

// --- players ---

// A bot plays on every server; for a group of them it is listed under one.
ServerType GetHomeServer(const Bot& bot, ServerType group)
{
    std::vector<ServerType> servers;
    for (const ServerType server : EnumMembers<ServerType>())
        if (IsSecondServer(server) == IsSecondServer(group))
            servers.push_back(server);
    return servers[bot.number % servers.size()];
}

std::string GetKey(const Bot& bot, ServerType group)
{
    return bot.id + "_" + std::string(EnumName(GetHomeServer(bot, group)));
}

Document BuildTeam(const Bot& bot)
{
    // The stats of a hero besides attack, defense and HP: for a bot that is new to the arena, and for one whose attack
    // has reached LateAttack.
    struct StatRange
    {
        StatType stat;
        double early;
        double late;
    };
    constexpr StatRange StatRanges[] = {{StatType::CRI_RATE, 10, 40},      {StatType::CRI_DMG, 50, 190},
                                        {StatType::HIT, 100, 1450},        {StatType::DODGE, 50, 700},
                                        {StatType::DAMAGE_UP, 0, 450},     {StatType::DAMAGE_REDUCTION, 0, 56},
                                        {StatType::CRI_RATE_DOWN, 0, 24},  {StatType::CRI_DMG_DOWN, 0, 61},
                                        {StatType::REDUCTION_RATE, 0, 35}, {StatType::DAMAGE_MITIGATION, 0, 240}};
    constexpr double EarlyAttack = 1.8e4;
    constexpr double LateAttack = 1.2e9;
    const double progress = std::log(bot.attack / EarlyAttack) / std::log(LateAttack / EarlyAttack);

    Document team;
    for (const auto& [slot, charId] : bot.party) {
        ArenaUserCharEntry hero;
        hero.SetCharId(charId);
        hero.SetLevel(20 + static_cast<std::int64_t>(50 * progress));
        hero.SetTranscend(std::min(GameConstants::CharTranscendMax, static_cast<int>(8 * progress)));
        hero.SetStat(StatType::ATTACK, bot.attack);
        hero.SetStat(StatType::DEFENSE, bot.attack / 2);
        hero.SetStat(StatType::HP, bot.hp);
        hero.SetStat(StatType::HP_RECOVER, bot.hp / 11);
        for (const StatRange& range : StatRanges)
            hero.SetStat(range.stat, range.early + (range.late - range.early) * progress);
        team.Set(std::to_string(slot), Write(hero));
    }
    return team;
}

// The part of a player's document that others see, and what the rankings count.
Document BuildUser(const Bot& bot, std::string_view guild, const Document& team)
{
    Document user{{PlayerField::UserId, bot.id}};
    user.Set(PlayerField::Profile, Document{{PlayerField::NickName, bot.name},
                                            {PlayerField::Level, bot.level},
                                            {PlayerField::StageBest, bot.stage},
                                            {PlayerField::ProfileId, bot.party.back().charId},
                                            {PlayerField::CostumeId, 0},
                                            {PlayerField::DeckIndex, 0}});
    if (!guild.empty())
        user.Set(PlayerField::Guild,
                 Document{{PlayerField::GuildName, guild}, {PlayerField::JoinState, ToInt(GuildJoinState::JOINED)}});
    for (const auto& [slot, hero] : team) {
        const Document& entry = *hero.As<Document>();
        user.Map(PlayerField::Decks).Map("0").Map(slot).Set("ID", *entry.Find("ID"));
        Document& owned = user.Map(PlayerField::Heroes).Map(std::to_string(entry.Get<std::int64_t>("ID", 0)));
        owned.Set("Level", *entry.Find("Level")).Set("Transcend", *entry.Find("Transcend"));
        owned.Set("Quantity", 1).Set("Lock", false);
    }
    user.Map(PlayerField::Dungeons).Set("ARENA", Document{{PlayerField::FirstValue, bot.rating}});
    user.Map(PlayerField::Dungeons).Set("WORLDBOSS", Document{{PlayerField::FirstValue, bot.attack * 1e3}});
    return user;
}

// The fields that the entries of both arenas share.
Document BuildEntry(const Bot& bot)
{
    return {{ArenaField::NickName, bot.name},
            {ArenaField::Rating, bot.rating},
            {ArenaField::PetId, 0},
            {PlayerField::UserId, bot.id}};
}

// --- guilds ---

// The members, the master first, and then those who ask to join. No bot is in two guilds of a group.
std::vector<const Bot*> FindMembers(const BotGuild& guild)
{
    const std::vector<Bot>& bots = GetBots();
    std::size_t next = 0;
    for (const BotGuild& other : GetBotGuilds()) {
        if (other.name == guild.name)
            break;
        if (other.group == guild.group)
            next += other.members + other.requests;
    }
    std::vector<const Bot*> members;
    for (int i = 0; i < guild.members + guild.requests; ++i)
        members.push_back(&bots[(next + i) * 37 % bots.size()]); // weak and strong ones together
    return members;
}

std::string_view FindGuild(const Bot& bot, ServerType group)
{
    for (const BotGuild& guild : GetBotGuilds()) {
        const auto members = FindMembers(guild);
        if (guild.group == group &&
            std::find(members.begin(), members.begin() + guild.members, &bot) != members.begin() + guild.members)
            return guild.name;
    }
    return {};
}

// What a bot has earned for the guild this week, which grows by the day.
std::int64_t GetWeeklyRating(const Bot& bot, int days)
{
    return std::int64_t(GameConstants::GuildAttendReward + bot.number * 13 % 900) * days;
}

GuildMember MakeMember(const Bot& bot, const BotGuild& guild, int index)
{
    GuildMember member;
    member.SetAAUID(bot.id);
    member.SetServerType(GetHomeServer(bot, guild.group));
    member.SetProfileID(bot.party.back().charId);
    member.SetNickName(std::string(bot.name));
    member.SetLevel(bot.level);
    member.SetStageBest(bot.stage);
    member.SetMemberGradeType(index == 0 ? GuildGrade::MASTER : GuildGrade::NORMAL);
    member.SetJoinState(index < guild.members ? GuildJoinState::JOINED : GuildJoinState::APPROVAL_WAITING);
    return member;
}

void CreateBotGuild(DocumentTransaction& documents, const BotGuild& guild)
{
    Document members;
    for (int index = 0; const Bot* bot : FindMembers(guild))
        members.Set(GetKey(*bot, guild.group), Write(MakeMember(*bot, guild, index++)));
    const auto markIndex = (&guild - GetBotGuilds().data()) % GameConstants::GuildMarkCount;
    Document data = DescribeNewGuild(guild.name, guild.desc, markIndex, guild.joinType);
    data.Set(GuildField::Level, guild.level);
    documents.Merge({OfGroup(Collections::Guild, guild.group), std::string(guild.name)},
                    {{GuildField::Data, std::move(data)}, {GuildField::Members, std::move(members)}});
    documents.Merge({std::string(Collections::GuildName), LowerName(guild.name)}, MakeClaim(GuildNames, guild.name));
}

// Migration: in older worlds, bot guilds had a higher level and more places than players' guilds can have. Lowers the
// level, and removes so many bots that as many places are open as before.
void LowerGuildLevel(DocumentTransaction& documents, const DocumentReference& reference, const BotGuild& guild)
{
    const Document before = documents.Get(reference, {GuildField::Data, GuildField::Members}).data;
    const std::int64_t level = GetLevel(before);
    if (level <= GameConstants::GuildLevelLimit)
        return;
    int leaving = GuildInfo::GetMaxMembers(level) - GuildInfo::GetMaxMembers(guild.level);
    Document members;
    for (const Bot& bot : GetBots()) {
        const std::string key = GetKey(bot, guild.group);
        const Document& member = GetMember(before, key);
        if (leaving == 0 || !IsJoined(member) || IsMaster(member))
            continue;
        --leaving;
        members.Set(key, DeleteField);
        documents.Merge({OfServer(Collections::User, GetHomeServer(bot, guild.group)), bot.id},
                        {{PlayerField::Guild, DeleteField}});
    }
    documents.Merge(reference, {{GuildField::Data, Document{{GuildField::Level, guild.level}}},
                                {GuildField::Members, std::move(members)}});
}

void UpdateBotGuild(DocumentTransaction& documents, const BotGuild& guild, UtcTime visitTime)
{
    const DocumentReference reference{OfGroup(Collections::Guild, guild.group), std::string(guild.name)};
    LowerGuildLevel(documents, reference, guild);
    const DocumentSnapshot snapshot = documents.Get(reference);
    if (!snapshot.exists)
        return;
    GuildInfo now;
    now.Load(snapshot.data);
    const std::int64_t time = GameUtil::GetServerTimeSeconds(visitTime);
    const int days = (GameUtil::GetServerDayOfWeek(visitTime) + 6) % 7 + 1; // Monday is the first

    for (const Bot& bot : GetBots())
        if (GuildMember* member = now.FindMember(GetKey(bot, guild.group)); member && member->IsJoined()) {
            member->SetRefreshTime(time - bot.number * 97 % (2 * GameConstants::SecondsPerHour));
            member->SetAttendDate(GameUtil::GetServerDateKey(visitTime));
            member->SetRatingThisWeek(GetWeeklyRating(bot, days));
        }
    // Accepts players who ask to join. Requests of bots stay, so that a master finds some on the list.
    for (GuildMember& member : now.GetMembers())
        if (member.GetJoinState() == GuildJoinState::APPROVAL_WAITING &&
            now.CountJoinedMembers() < now.GetMaxMembers() &&
            std::ranges::find(GetBots(), member.GetAAUID(), &Bot::id) == GetBots().end())
            member.SetJoinState(GuildJoinState::JOINED);

    Document members;
    for (const GuildMember& member : now.GetMembers())
        members.Set(member.GetMemberKey(), Write(member));
    std::vector<int> ratedWeeks{GameUtil::GetWeekKey(0, visitTime)};
    // A new world, or one that wasn't used last week. Guild wars are matched by last week's ratings until Wednesday.
    if (const int lastWeek = GameUtil::GetWeekKey(1, visitTime); !snapshot.data.Has(GetRatingKey(lastWeek))) {
        ratedWeeks.push_back(lastWeek);
        for (const Bot& bot : GetBots())
            if (const GuildMember* member = now.FindMember(GetKey(bot, guild.group)); member && member->IsJoined())
                members.Map(member->GetMemberKey()).Set(GetRatingKey(lastWeek), GetWeeklyRating(bot, 7));
    }
    documents.Merge(
        reference, {{GuildField::Data, Document{{GuildField::FreeSlots, now.GetMaxMembers() - now.CountJoinedMembers()},
                                                {GuildField::LastVisit, time}}},
                    {GuildField::Members, std::move(members)}});
    const Document rated = documents.Get(reference).data;
    for (const int week : ratedWeeks)
        documents.Merge(reference, {{GetRatingKey(week), Document{{GuildField::Rating, SumGuildRating(rated, week)}}}});
}

// --- chat ---

constexpr int QuietSeconds = 45 * 60; // seconds without other messages

void PostBotMessage(DocumentTransaction& documents, ChatCountry country, std::int64_t time, ServerType group)
{
    std::vector<const Bot*> senders;
    for (const Bot& bot : GetBots())
        if (bot.country == country)
            senders.push_back(&bot);
    const std::int64_t turn = time / QuietSeconds;
    const Bot& bot = *senders[turn * 7 % senders.size()];
    const auto lines = GetBotChatLines(country);
    ChatEntry entry;
    entry.profileId = bot.party.back().charId;
    entry.level = static_cast<int>(bot.level);
    entry.server = GetHomeServer(bot, group); // where players can look up the bot
    entry.text =
        lines[(turn + time / GameConstants::SecondsPerDay) % lines.size()]; // another one at this hour tomorrow
    entry.userId = bot.id;
    documents.Merge({std::string(Collections::Chat), std::string(EnumName(country))},
                    {{std::to_string(time) + ":" + std::string(bot.name), Write(entry)}});
}

// Posts a line when a channel has been quiet for long. An empty channel gets some earlier lines, too.
void PostInQuietChannel(DocumentReader& documents, MaintenanceSteps& steps, ChatCountry country, ServerType group,
                        UtcTime time)
{
    const Document messages = documents.Get({std::string(Collections::Chat), std::string(EnumName(country))}).data;
    const std::int64_t now = GameUtil::GetServerTimeSeconds(time);
    const std::string silence = std::to_string(now - QuietSeconds);
    const std::string ahead = std::to_string(now + QuietSeconds); // from a clock that was wrong
    const bool bQuiet = std::ranges::none_of(messages, [&](const Document::Field& message) {
        return message.name > silence && message.name < ahead; // they begin with their time
    });
    if (!bQuiet)
        return;
    const int turns = messages.IsEmpty() ? 11 : 1;
    steps.push_back([=](DocumentTransaction& documents) {
        for (int turn = turns - 1; turn >= 0; --turn)
            PostBotMessage(documents, country, now - turn * QuietSeconds, group);
    });
}

// --- coming to a server ---

bool HasBots(DocumentReader& documents, ServerType group)
{
    const Bot& bot = GetBots().front();
    return documents.Get({OfGroup(Collections::ArenaGlobal, group), GetKey(bot, group)}, {PlayerField::UserId}).exists;
}

void AddServerBots(DocumentTransaction& documents, ServerType server)
{
    for (const Bot& bot : GetBots()) {
        const Document team = BuildTeam(bot);
        documents.Merge({OfServer(Collections::User, server), bot.id}, BuildUser(bot, FindGuild(bot, server), team));
        Document entry = BuildEntry(bot);
        entry.Set(ArenaField::Team, team);
        documents.Merge({OfServer(Collections::Arena, server), bot.id}, entry);
    }
}

void AddGroupBots(DocumentTransaction& documents, ServerType group)
{
    for (const Bot& bot : GetBots()) {
        const ServerType home = GetHomeServer(bot, group);
        const Document team = BuildTeam(bot);
        Document entry = BuildEntry(bot);
        entry.Set(ArenaField::Level, bot.level).Set(ArenaField::Server, ToInt(home));
        for (int deck = 0; deck < GameConstants::ArenaDeckCount; ++deck)
            entry.Set(ArenaField::Team + std::to_string(deck), team);
        documents.Merge({OfServer(Collections::User, home), bot.id}, BuildUser(bot, FindGuild(bot, group), team));
        documents.Merge({OfGroup(Collections::ArenaGlobal, group), GetKey(bot, group)}, entry);
        documents.Merge({std::string(Collections::NickName), bot.id}, MakeNickNameClaim(bot.id, bot.name));
    }
    for (const BotGuild& guild : GetBotGuilds())
        if (guild.group == group)
            CreateBotGuild(documents, guild);
}

} // namespace

bool EnsureServerBots(DocumentTransaction& documents, const DocumentReference& newcomer)
{
    const Bot& bot = GetBots().front();
    for (const ServerType server : EnumMembers<ServerType>()) {
        if (newcomer.collection != OfServer(Collections::User, server) ||
            documents.Get({OfServer(Collections::Arena, server), bot.id}, {PlayerField::UserId}).exists)
            continue;
        AddServerBots(documents, server);
        const ServerType group = ServerGroups[IsSecondServer(server)];
        if (!HasBots(documents, group))
            AddGroupBots(documents, group);
        for (const auto& step : SimulateBots(documents, Clock::Get().GetUtcNow()))
            step(documents);
        return true;
    }
    return false;
}

MaintenanceSteps SimulateBots(DocumentReader& documents, UtcTime now)
{
    MaintenanceSteps steps;
    for (const BotGuild& guild : GetBotGuilds())
        if (HasBots(documents, guild.group))
            steps.push_back([&guild, now](DocumentTransaction& documents) { UpdateBotGuild(documents, guild, now); });
    // All servers share the chat's channels.
    const auto group = std::ranges::find_if(ServerGroups, [&](ServerType one) { return HasBots(documents, one); });
    if (group != std::end(ServerGroups)) // the world has players
        for (const ChatCountry country : EnumMembers<ChatCountry>())
            PostInQuietChannel(documents, steps, country, *group, now);
    return steps;
}

} // namespace lantern
