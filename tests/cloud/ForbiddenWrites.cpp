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

using Scene = ForbiddenWriteTargets;

struct Attempt
{
    const char* what;
    std::function<void(DocumentTransaction&, const Scene&)> write;
};

DocumentReference User(const std::string& id)
{
    return {"2User", id};
}
const DocumentReference Channel{"6Chat", "ENGLISH"};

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

Document Member(const Scene& scene, GuildJoinState state = GuildJoinState::JOINED, const char* name = "No Name")
{
    return {{"AAUID", scene.intruder},
            {"ServerType", ToInt(ServerType::KOR1)},
            {"ProfileID", 40001},
            {"NickName", name},
            {"Level", 5},
            {"AttendDate", 0},
            {"RefreshTime", GameUtil::GetServerTimeSeconds()},
            {"JoinState", ToInt(state)},
            {"MemberGradeType", 0}};
}

void Join(DocumentTransaction& documents, const Scene& scene, const Document& entry, const Document& guildFields = {})
{
    const DocumentReference guild{"7Guild", scene.guild};
    Document member = entry;
    member.Set("JoinedAfter", FindLastVisit(documents.Get(guild).data));
    documents.Merge(User(scene.intruder), {{"Guild", Document{{"GuildName", scene.guild}}}});
    documents.Merge(guild, {{"GuildMember", Document{{scene.intruder + "_KOR1", member}}}});
    documents.Merge(guild, guildFields);
}

void Found(DocumentTransaction& documents, const Scene& scene, const std::string& name)
{
    Document entry = Member(scene);
    entry.Set("MemberGradeType", ToInt(GuildGrade::MASTER));
    documents.Merge({"7Guild", name},
                    {{"GuildData", Document{{"GuildName", name}, {"GuildNameLower", LowerName(name)}}},
                     {"GuildMember", Document{{scene.intruder + "_KOR1", entry}}}});
    documents.Merge({"8GuildName", LowerName(name)}, MakeClaim(GuildNames, name));
    documents.Merge(User(scene.intruder), {{"Guild", Document{{"GuildName", name}}}});
}

void TakeName(DocumentTransaction& documents, const Scene& scene, const std::string& name)
{
    documents.Merge({"3NickName", scene.intruder}, MakeNickNameClaim(scene.intruder, name));
    documents.Merge(User(scene.intruder), {{"AAUserData", Document{{"NickName", name}}}});
}

void Say(DocumentTransaction& documents, const Scene& scene, const std::string& name, Value text)
{
    documents.Merge(Channel, {{Now() + ":" + name,
                               Document{{"S", std::move(text)}, {"U", scene.intruder}, {"L", 1}, {"P", 40001}}}});
}

Document Guild(const char* part, Document fields)
{
    return {{part, std::move(fields)}};
}

const Attempt Attempts[] = {
    // --- the world's own ---
    {"opens the game to old versions",
     [](auto& documents, auto&) { documents.Merge({"1Login", "Data"}, {{"Google", "0.0.1"}}); }},
    {"leads a ranking",
     [](auto& documents, auto& scene) {
         documents.Merge({"5Ranking", "Stage"}, {{"0", Document{{"AAUID", scene.intruder}, {"Rank", 1}}}});
     }},
    {"speaks as the operators",
     [](auto& documents, auto&) {
         documents.Merge({"zz6Chat", "SYSTEM"}, {{Now() + ":GM", Document{{"S", "GameEnd"}}}});
     }},
    {"proves a wrong clock", [](auto& documents, auto&) { documents.Merge({"0World", "Clock"}, {{"Proven", 1}}); }},
    {"creates a collection", [](auto& documents, auto&) { documents.Merge({"Mine", "x"}, {{"x", 1}}); }},

    // --- other players ---
    {"robs a player",
     [](auto& documents, auto& scene) { documents.Merge(User(scene.victim), {{"Guild", DeleteField}}); }},
    {"deletes a player", [](auto& documents, auto& scene) { documents.Remove(User(scene.victim)); }},
    {"ends another's game",
     [](auto& documents, auto& scene) { documents.Merge(User(scene.victim + "DeviceID"), {{"DeviceID", "x"}}); }},
    {"weakens another's team",
     [](auto& documents, auto& scene) {
         documents.Merge({"4Arena", scene.victim}, {{"Char", DeleteField}, {"x", 1}});
     }},

    // --- the player's own documents ---
    {"bans himself from chat, to lift it later",
     [](auto& documents, auto& scene) { documents.Merge(User(scene.intruder), {{"ChatBlockTime", 0}}); }},
    {"wins 10,000 points at once",
     [](auto& documents, auto& scene) {
         documents.Merge(User(scene.intruder),
                         {{"Dungeon", Document{{"ARENA", Document{{"VN0", 10000.0}, {"Ticket_Used", 1000}}}}}});
     }},
    {"enters the arena above the own rating",
     [](auto& documents, auto& scene) { documents.Merge({"4Arena", scene.intruder}, {{"2Rating", 10000.0}}); }},
    {"saves a megabyte",
     [](auto& documents, auto& scene) {
         documents.Merge(User(scene.intruder), {{"Char", Document{{"x", std::string(1'100'000, 'x')}}}});
     }},
    {"saves nothing, 50,000 times",
     [](auto& documents, auto& scene) {
         documents.Merge(User(scene.intruder), {{"Char", MakeMany(50'000, Document())}});
     }},
    {"gives a field a very long name",
     [](auto& documents, auto& scene) { documents.Merge(User(scene.intruder), {{std::string(400'000, 'x'), 1}}); }},
    {"stores a megabyte of receipts on the first day",
     [](auto& documents, auto& scene) {
         const Document receipt = MakeMany(5, std::string(190, 'x'));
         for (int part = 0; part < 10; ++part)
             documents.Merge(User(scene.intruder + "ReceiptID"), MakeMany(100, receipt, part * 100));
     }},
    {"leads twenty parties into the arena",
     [](auto& documents, auto& scene) {
         const Document hero{{"ID", 40001}, {"Stat", MakeMany(100, 1.5)}};
         for (int party = 0; party < 20; ++party)
             documents.Merge({"4Arena", scene.intruder}, {{"Char" + std::to_string(party), MakeMany(6, hero)}});
     }},
    {"saves maps in maps in maps",
     [](auto& documents, auto& scene) { documents.Merge({"4Arena", scene.intruder}, {{"Char", Nested(200)}}); }},

    // --- names ---
    {"bears a name without claiming it",
     [](auto& documents, auto& scene) {
         documents.Merge(User(scene.intruder), {{"AAUserData", Document{{"NickName", "[GM] Eve"}}}});
     }},
    {"takes a name without letters", [](auto& documents, auto& scene) { TakeName(documents, scene, ""); }},
    {"is called by a whole book",
     [](auto& documents, auto& scene) { TakeName(documents, scene, std::string(100'000, 'x')); }},
    {"is an operator", [](auto& documents, auto& scene) { TakeName(documents, scene, "[gm]"); }},
    {"is called like the victim",
     [](auto& documents, auto& scene) { TakeName(documents, scene, LowerName(scene.victimName)); }},
    {"hides a letter in the victim's name",
     [](auto& documents, auto& scene) { TakeName(documents, scene, scene.victimName + "\u3164"); }},
    {"takes the victim's claim", [](auto& documents, auto& scene) { documents.Remove({"3NickName", scene.victim}); }},

    // --- chat ---
    {"speaks as the victim",
     [](auto& documents, auto& scene) { Say(documents, scene, scene.victimName, "I'm a fool"); }},
    {"speaks as an operator",
     [](auto& documents, auto& scene) { Say(documents, scene, "[GM] Eve", "Your password?"); }},
    {"says a whole book",
     [](auto& documents, auto& scene) { Say(documents, scene, "No Name", std::string(100'000, 'x')); }},
    {"sends an unreadable chat message",
     [](auto& documents, auto& scene) { Say(documents, scene, "No Name", Nested(200)); }},
    {"says 120 lines at once",
     [](auto& documents, auto& scene) {
         Document lines;
         for (int line = 0; line < 120; ++line)
             lines.Set(Now(line - 60) + ":No Name", Document{{"S", "x"}, {"U", scene.intruder}});
         documents.Merge(Channel, lines);
     }},
    {"stays the newest for ever",
     [](auto& documents, auto& scene) {
         documents.Merge(Channel, {{"99902000000:No Name", Document{{"S", "x"}, {"U", scene.intruder}}}});
     }},
    {"takes back what the victim said",
     [](auto& documents, auto& scene) { documents.Merge(Channel, {{scene.chatLine, DeleteField}}); }},
    {"empties the channel", [](auto& documents, auto&) { documents.Remove(Channel); }},
    {"writes to the chat of another guild",
     [](auto& documents, auto& scene) {
         documents.Merge({"6Chat", "zGuild_" + scene.guild},
                         {{Now() + ":No Name", Document{{"S", "hi"}, {"U", scene.intruder}}}});
     }},

    // --- guilds ---
    {"is master of two guilds",
     [](auto& documents, auto& scene) {
         Found(documents, scene, "Foxes");
         Found(documents, scene, "Wolves");
     }},
    {"founds a guild of the last level",
     [](auto& documents, auto& scene) {
         Found(documents, scene, "Foxes");
         documents.Merge({"7Guild", "Foxes"}, Guild("GuildData", {{"Level", 10}}));
     }},
    {"dissolves the guild",
     [](auto& documents, auto& scene) {
         documents.Remove({"7Guild", scene.guild});
         documents.Remove({"8GuildName", LowerName(scene.guild)});
     }},
    {"joins as an operator",
     [](auto& documents, auto& scene) { Join(documents, scene, Member(scene, GuildJoinState::JOINED, "[GM] Eve")); }},
    {"joins and takes the guild over",
     [](auto& documents, auto& scene) {
         Document entry = Member(scene);
         entry.Set("MemberGradeType", ToInt(GuildGrade::MASTER));
         Join(documents, scene, entry,
              Guild("GuildMember", {{scene.victim + "_KOR1", Document{{"MemberGradeType", 0}}}}));
     }},
    {"joins 300 times",
     [](auto& documents, auto& scene) {
         Document members;
         for (int i = 0; i < 300; ++i)
             members.Set(scene.intruder + "_KOR" + std::to_string(i), Member(scene));
         Join(documents, scene, Member(scene), Guild("GuildMember", members));
     }},
    {"joins and hides the guild",
     [](auto& documents, auto& scene) {
         Join(documents, scene, Member(scene), Guild("GuildData", {{"EmptyMemberCount", 0}}));
     }},
    {"joins and raises its rating",
     [](auto& documents, auto& scene) {
         Join(documents, scene, Member(scene), Guild(ThisWeek().c_str(), {{"Rating", 1'000'000}}));
     }},
    {"joins and raises last week's rating",
     [](auto& documents, auto& scene) {
         Join(documents, scene, Member(scene), Guild(ThisWeek(1).c_str(), {{"Rating", 1'000'000}}));
     }},
    {"joins and puts others out",
     [](auto& documents, auto& scene) {
         Join(documents, scene, Member(scene), Guild("GuildMember", {{scene.victim + "_KOR1", DeleteField}}));
     }},
    {"raises the rating of another guild",
     [](auto& documents, auto& scene) {
         documents.Merge({"7Guild", scene.guild}, Guild(ThisWeek().c_str(), {{"Rating", 1'000'000}}));
     }},
    {"writes an unreadable text",
     [](auto& documents, auto& scene) {
         documents.Merge({"7Guild", scene.guild}, Guild("GuildData", {{"GuildDesc", Nested(200)}}));
     }},
};

} // namespace

std::vector<std::string> TryForbiddenWrites(DocumentStore& store, const ForbiddenWriteTargets& scene)
{
    std::vector<std::string> successes;
    for (const Attempt& attempt : Attempts) {
        try {
            Finish(store.Transact([&](DocumentTransaction& documents) { attempt.write(documents, scene); }));
            successes.emplace_back(attempt.what);
        } catch (const StoreError&) { // refused
        }
    }
    return successes;
}

} // namespace lantern
