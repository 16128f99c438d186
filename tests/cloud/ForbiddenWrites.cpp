#include "ForbiddenWrites.h"

#include "../documents/StoreFixture.h"
#include "cloud/Collections.h"
#include "cloud/GuildFields.h"
#include "cloud/NameClaims.h"
#include "core/FeatureTypes.h"
#include "core/GameDate.h"
#include "features/guild/GuildInfo.h"

#include <fmt/format.h>
#include <functional>

namespace lantern {

namespace {

using Targets = ForbiddenWriteTargets;

struct Attempt
{
    const char* what;
    std::function<void(DocumentTransaction&, const Targets&)> write;
};

DocumentReference User(const std::string& id)
{
    return {"2User", id};
}
const DocumentReference ChatChannel{"6Chat", "ENGLISH"};

std::string Now(int seconds = 0)
{
    return std::to_string(GameUtil::GetServerTimeSeconds() + seconds);
}
std::string ThisWeek(int weeksAgo = 0)
{
    return GetRatingKey(GameUtil::GetWeekKey(weeksAgo));
}

Document Nested(int depth)
{
    Document document{{"x", 1}};
    for (int i = 0; i < depth; ++i)
        document = Document{{"x", std::move(document)}};
    return document;
}

Document MakeMany(int count, const Value& value, int first = 0)
{
    Document many;
    for (int number = first; number < first + count; ++number)
        many.Set(fmt::format("{:06}", number), value);
    return many;
}

Document Member(const Targets& targets, GuildJoinState state = GuildJoinState::JOINED, const char* name = "No Name")
{
    return {{"AAUID", targets.intruder},
            {"ServerType", ToInt(ServerType::KOR1)},
            {"ProfileID", 40001},
            {"NickName", name},
            {"Level", 5},
            {"AttendDate", 0},
            {"RefreshTime", GameUtil::GetServerTimeSeconds()},
            {"JoinState", ToInt(state)},
            {"MemberGradeType", 0}};
}

void Join(DocumentTransaction& documents, const Targets& targets, const Document& entry,
          const Document& guildFields = {})
{
    const DocumentReference guild{"7Guild", targets.guild};
    Document member = entry;
    member.Set("JoinedAfter", FindLastVisit(documents.Get(guild).data));
    documents.Merge(User(targets.intruder), {{"Guild", Document{{"GuildName", targets.guild}}}});
    documents.Merge(guild, {{"GuildMember", Document{{targets.intruder + "_KOR1", member}}}});
    documents.Merge(guild, guildFields);
}

void CreateGuild(DocumentTransaction& documents, const Targets& targets, const std::string& name)
{
    Document entry = Member(targets);
    entry.Set("MemberGradeType", ToInt(GuildGrade::MASTER));
    documents.Merge({"7Guild", name},
                    {{"GuildData", Document{{"GuildName", name}, {"GuildNameLower", LowerName(name)}}},
                     {"GuildMember", Document{{targets.intruder + "_KOR1", entry}}}});
    documents.Merge({"8GuildName", LowerName(name)}, MakeClaim(GuildNames, name));
    documents.Merge(User(targets.intruder), {{"Guild", Document{{"GuildName", name}}}});
}

void ClaimName(DocumentTransaction& documents, const Targets& targets, const std::string& name)
{
    documents.Merge({"3NickName", targets.intruder}, MakeNickNameClaim(targets.intruder, name));
    documents.Merge(User(targets.intruder), {{"AAUserData", Document{{"NickName", name}}}});
}

void PostMessage(DocumentTransaction& documents, const Targets& targets, const std::string& name, Value text)
{
    documents.Merge(ChatChannel, {{Now() + ":" + name,
                                   Document{{"S", std::move(text)}, {"U", targets.intruder}, {"L", 1}, {"P", 40001}}}});
}

Document Guild(const char* part, Document fields)
{
    return {{part, std::move(fields)}};
}

const Attempt Attempts[] = {
    // --- the world's own ---
    {"opens the game to old versions",
     [](auto& documents, auto&) { documents.Merge({"1Login", "Data"}, {{"Google", "0.0.1"}}); }},
    {"changes a ranking",
     [](auto& documents, auto& targets) {
         documents.Merge({"5Ranking", "Stage"}, {{"0", Document{{"AAUID", targets.intruder}, {"Rank", 1}}}});
     }},
    {"posts to the operators' channel",
     [](auto& documents, auto&) {
         documents.Merge({"zz6Chat", "SYSTEM"}, {{Now() + ":GM", Document{{"S", "GameEnd"}}}});
     }},
    {"changes the trusted time", [](auto& documents, auto&) { documents.Merge({"0World", "Clock"}, {{"Proven", 1}}); }},
    {"creates a collection", [](auto& documents, auto&) { documents.Merge({"Mine", "x"}, {{"x", 1}}); }},

    // --- other players ---
    {"changes another player's document",
     [](auto& documents, auto& targets) { documents.Merge(User(targets.victim), {{"Guild", DeleteField}}); }},
    {"deletes another player", [](auto& documents, auto& targets) { documents.Remove(User(targets.victim)); }},
    {"ends another player's session",
     [](auto& documents, auto& targets) { documents.Merge(User(targets.victim + "DeviceID"), {{"DeviceID", "x"}}); }},
    {"changes another player's team",
     [](auto& documents, auto& targets) {
         documents.Merge({"4Arena", targets.victim}, {{"Char", DeleteField}, {"x", 1}});
     }},

    // --- the player's own documents ---
    {"sets a chat ban, to lift a later one",
     [](auto& documents, auto& targets) { documents.Merge(User(targets.intruder), {{"ChatBlockTime", 0}}); }},
    {"wins 10,000 points at once",
     [](auto& documents, auto& targets) {
         documents.Merge(User(targets.intruder),
                         {{"Dungeon", Document{{"ARENA", Document{{"VN0", 10000.0}, {"Ticket_Used", 1000}}}}}});
     }},
    {"enters the arena above the own rating",
     [](auto& documents, auto& targets) { documents.Merge({"4Arena", targets.intruder}, {{"2Rating", 10000.0}}); }},
    {"saves a megabyte",
     [](auto& documents, auto& targets) {
         documents.Merge(User(targets.intruder), {{"Char", Document{{"x", std::string(1'100'000, 'x')}}}});
     }},
    {"saves 50,000 empty maps",
     [](auto& documents, auto& targets) {
         documents.Merge(User(targets.intruder), {{"Char", MakeMany(50'000, Document())}});
     }},
    {"gives a field a very long name",
     [](auto& documents, auto& targets) { documents.Merge(User(targets.intruder), {{std::string(400'000, 'x'), 1}}); }},
    {"stores a megabyte of receipts on the first day",
     [](auto& documents, auto& targets) {
         const Document receipt = MakeMany(5, std::string(190, 'x'));
         for (int part = 0; part < 10; ++part)
             documents.Merge(User(targets.intruder + "ReceiptID"), MakeMany(100, receipt, part * 100));
     }},
    {"saves twenty arena teams",
     [](auto& documents, auto& targets) {
         const Document hero{{"ID", 40001}, {"Stat", MakeMany(100, 1.5)}};
         for (int party = 0; party < 20; ++party)
             documents.Merge({"4Arena", targets.intruder}, {{"Char" + std::to_string(party), MakeMany(6, hero)}});
     }},
    {"saves maps in maps in maps",
     [](auto& documents, auto& targets) { documents.Merge({"4Arena", targets.intruder}, {{"Char", Nested(200)}}); }},

    // --- names ---
    {"bears a name without claiming it",
     [](auto& documents, auto& targets) {
         documents.Merge(User(targets.intruder), {{"AAUserData", Document{{"NickName", "[GM] Eve"}}}});
     }},
    {"takes a name without letters", [](auto& documents, auto& targets) { ClaimName(documents, targets, ""); }},
    {"takes a name of 100,000 letters",
     [](auto& documents, auto& targets) { ClaimName(documents, targets, std::string(100'000, 'x')); }},
    {"takes an operator's name", [](auto& documents, auto& targets) { ClaimName(documents, targets, "[gm]"); }},
    {"takes the victim's name in lower case",
     [](auto& documents, auto& targets) { ClaimName(documents, targets, LowerName(targets.victimName)); }},
    {"hides a letter in the victim's name",
     [](auto& documents, auto& targets) { ClaimName(documents, targets, targets.victimName + "\u3164"); }},
    {"removes the victim's name claim",
     [](auto& documents, auto& targets) { documents.Remove({"3NickName", targets.victim}); }},

    // --- chat ---
    {"posts under the victim's name",
     [](auto& documents, auto& targets) { PostMessage(documents, targets, targets.victimName, "I'm a fool"); }},
    {"posts under an operator's name",
     [](auto& documents, auto& targets) { PostMessage(documents, targets, "[GM] Eve", "Your password?"); }},
    {"posts 100,000 letters",
     [](auto& documents, auto& targets) { PostMessage(documents, targets, "No Name", std::string(100'000, 'x')); }},
    {"sends an unreadable chat message",
     [](auto& documents, auto& targets) { PostMessage(documents, targets, "No Name", Nested(200)); }},
    {"posts 120 messages at once",
     [](auto& documents, auto& targets) {
         Document lines;
         for (int line = 0; line < 120; ++line)
             lines.Set(Now(line - 60) + ":No Name", Document{{"S", "x"}, {"U", targets.intruder}});
         documents.Merge(ChatChannel, lines);
     }},
    {"posts a message with a future time",
     [](auto& documents, auto& targets) {
         documents.Merge(ChatChannel, {{"99902000000:No Name", Document{{"S", "x"}, {"U", targets.intruder}}}});
     }},
    {"removes the victim's message",
     [](auto& documents, auto& targets) { documents.Merge(ChatChannel, {{targets.chatLine, DeleteField}}); }},
    {"empties the channel", [](auto& documents, auto&) { documents.Remove(ChatChannel); }},
    {"writes to the chat of another guild",
     [](auto& documents, auto& targets) {
         documents.Merge({"6Chat", "zGuild_" + targets.guild},
                         {{Now() + ":No Name", Document{{"S", "hi"}, {"U", targets.intruder}}}});
     }},

    // --- guilds ---
    {"is master of two guilds",
     [](auto& documents, auto& targets) {
         CreateGuild(documents, targets, "Foxes");
         CreateGuild(documents, targets, "Wolves");
     }},
    {"creates a guild of the highest level",
     [](auto& documents, auto& targets) {
         CreateGuild(documents, targets, "Foxes");
         documents.Merge({"7Guild", "Foxes"}, Guild("GuildData", {{"Level", 10}}));
     }},
    {"dissolves the guild",
     [](auto& documents, auto& targets) {
         documents.Remove({"7Guild", targets.guild});
         documents.Remove({"8GuildName", LowerName(targets.guild)});
     }},
    {"joins as an operator",
     [](auto& documents, auto& targets) {
         Join(documents, targets, Member(targets, GuildJoinState::JOINED, "[GM] Eve"));
     }},
    {"joins and takes the guild over",
     [](auto& documents, auto& targets) {
         Document entry = Member(targets);
         entry.Set("MemberGradeType", ToInt(GuildGrade::MASTER));
         Join(documents, targets, entry,
              Guild("GuildMember", {{targets.victim + "_KOR1", Document{{"MemberGradeType", 0}}}}));
     }},
    {"joins 300 times",
     [](auto& documents, auto& targets) {
         Document members;
         for (int i = 0; i < 300; ++i)
             members.Set(targets.intruder + "_KOR" + std::to_string(i), Member(targets));
         Join(documents, targets, Member(targets), Guild("GuildMember", members));
     }},
    {"joins and hides the guild",
     [](auto& documents, auto& targets) {
         Join(documents, targets, Member(targets), Guild("GuildData", {{"EmptyMemberCount", 0}}));
     }},
    {"joins and raises its rating",
     [](auto& documents, auto& targets) {
         Join(documents, targets, Member(targets), Guild(ThisWeek().c_str(), {{"Rating", 1'000'000}}));
     }},
    {"joins and raises last week's rating",
     [](auto& documents, auto& targets) {
         Join(documents, targets, Member(targets), Guild(ThisWeek(1).c_str(), {{"Rating", 1'000'000}}));
     }},
    {"joins and puts others out",
     [](auto& documents, auto& targets) {
         Join(documents, targets, Member(targets), Guild("GuildMember", {{targets.victim + "_KOR1", DeleteField}}));
     }},
    {"raises the rating of another guild",
     [](auto& documents, auto& targets) {
         documents.Merge({"7Guild", targets.guild}, Guild(ThisWeek().c_str(), {{"Rating", 1'000'000}}));
     }},
    {"writes an unreadable text",
     [](auto& documents, auto& targets) {
         documents.Merge({"7Guild", targets.guild}, Guild("GuildData", {{"GuildDesc", Nested(200)}}));
     }},
};

} // namespace

std::vector<std::string> TryForbiddenWrites(DocumentStore& store, const ForbiddenWriteTargets& targets)
{
    std::vector<std::string> successes;
    for (const Attempt& attempt : Attempts) {
        try {
            Finish(store.Transact([&](DocumentTransaction& documents) { attempt.write(documents, targets); }));
            successes.emplace_back(attempt.what);
        } catch (const StoreError&) { // refused
        }
    }
    return successes;
}

} // namespace lantern
