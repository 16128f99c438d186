// Access rules of guilds: who may change what.
#include "cloud/ChatRules.h"
#include "cloud/GuildFields.h"
#include "cloud/GuildWarMatchmaking.h"
#include "cloud/WorldClock.h"
#include "core/constants/Social.h"
#include "RulesFixture.h"

namespace lantern {
namespace {

constexpr auto NORMAL = GuildGrade::NORMAL;
constexpr auto MASTER = GuildGrade::MASTER;
constexpr auto JOINED = GuildJoinState::JOINED;
constexpr auto APPROVAL_WAITING = GuildJoinState::APPROVAL_WAITING;

// Ann is the master of the Owls.
class GuildRulesTest : public RulesTest
{
protected:
    GuildRulesTest() { ALLOWED(CreateGuild(ann, "Owls")); }

    static std::string Key(const Player& player) { return player.id + "_KOR1"; }
    static Document Entry(const Player& player, GuildJoinState state, GuildGrade grade = NORMAL)
    {
        return {{"AAUID", player.id},
                {"ServerType", ToInt(ServerType::KOR1)},
                {"ProfileID", 40001},
                {"NickName", player.name},
                {"Level", 5},
                {"AttendDate", 0},
                {"RefreshTime", GameUtil::GetServerTimeSeconds()},
                {"JoinState", ToInt(state)},
                {"MemberGradeType", ToInt(grade)}};
    }
    static Document InGuild(const std::string& name) { return {{"Guild", Document{{"GuildName", name}}}}; }

    std::string CreateGuild(const Player& player, const std::string& name, const Document& more = {})
    {
        return Write(player, [&](DocumentTransaction& documents) {
            documents.Merge({"7Guild", name},
                            {{"GuildData", Document{{"GuildName", name}, {"GuildNameLower", LowerName(name)}}},
                             {"GuildMember", Document{{Key(player), Entry(player, JOINED, MASTER)}}}});
            documents.Merge({"7Guild", name}, more);
            documents.Merge({"8GuildName", LowerName(name)}, MakeClaim(GuildNames, name));
            documents.Merge(GetUser(player), InGuild(name));
        });
    }
    std::string Join(const Player& player, const Document& entry, const Document& more = {})
    {
        return Write(player, [&](DocumentTransaction& documents) {
            const std::int64_t lastVisit = FindLastVisit(documents.Get(owls).data);
            documents.Merge(owls, {{"GuildMember", Document{{Key(player), Document{{"JoinedAfter", lastVisit}}}}}});
            documents.Merge(owls, {{"GuildMember", Document{{Key(player), entry}}}});
            documents.Merge(owls, more);
            documents.Merge(GetUser(player), InGuild("Owls"));
        });
    }
    std::string Join(const Player& player) { return Join(player, Entry(player, JOINED)); }
    std::string MergeMember(const Player& player, const Player& member, const Value& fields)
    {
        return Merge(player, owls, {{"GuildMember", Document{{Key(member), fields}}}});
    }
    std::string MergeData(const Player& player, const Document& fields)
    {
        return Merge(player, owls, {{"GuildData", fields}});
    }
    std::string Visit(const Player& player)
    {
        LetPass(std::chrono::seconds(1));
        return MergeMember(player, player, Document{{"RefreshTime", GameUtil::GetServerTimeSeconds()}});
    }
    std::string HandOver(const Player& player, const Player& master, const Player& heir)
    {
        return Merge(player, owls,
                     {{"GuildMember", Document{{Key(master), Document{{"MemberGradeType", ToInt(NORMAL)}}},
                                               {Key(heir), Document{{"MemberGradeType", ToInt(MASTER)}}}}}});
    }
    void ConfirmClock()
    {
        AsOperator([](DocumentTransaction& documents) { TrustClock(documents, Clock::Get().GetUtcNow()); });
    }
    // Adds another guild, with ratings of this week and last week.
    void AddGuild(const std::string& name, int rating)
    {
        AsOperator({"7Guild", name},
                   {{"GuildData", Document{{"GuildName", name}}},
                    {"GuildMember", Document{{Key(bob), Entry(bob, JOINED, MASTER)}, {Key(eve), Entry(eve, JOINED)}}},
                    {RatingKey(), Document{{"Rating", rating}}},
                    {RatingKey(1), Document{{"Rating", rating}}}});
    }
    Document BuildWar(const std::string& enemy)
    {
        const UtcTime now = Clock::Get().GetUtcNow();
        return BuildWarDay(Read(ann, {"7Guild", enemy}).value(), now);
    }
    std::string FightToday(const Player& player, const Document& war)
    {
        return Merge(player, owls, {{"GuildWar1", Document{{std::to_string(GameUtil::GetServerDateKey()), war}}}});
    }
    static std::string RatingKey(int weeksAgo = 0) { return GetRatingKey(GameUtil::GetWeekKey(weeksAgo)); }

    const DocumentReference owls{"7Guild", "Owls"};
};

TEST_F(GuildRulesTest, InvalidGuildCreationIsRefused)
{
    REFUSED(CreateGuild(bob, "OWLS")) << "the name is taken, whatever its capitals";
    REFUSED(CreateGuild(bob, "Оwls")) << "or its letters: a Cyrillic O";
    REFUSED(CreateGuild(bob, "[GM]"));
    REFUSED(CreateGuild(ann, "Foxes")) << "the player is already in a guild";
    REFUSED(CreateGuild(bob, "Foxes", {{"GuildData", Document{{"Level", 9}}}}));
    REFUSED(CreateGuild(bob, "Foxes", {{"GuildData", Document{{"RefreshTime", 99'902'000'000}}}}))
        << "RefreshTime in the future";
    REFUSED(CreateGuild(bob, "Foxes", {{RatingKey(), Document{{"Rating", 9000}}}}));
    REFUSED(CreateGuild(bob, "Foxes", {{"GuildMember", Document{{Key(eve), Entry(eve, JOINED)}}}}));
    REFUSED(CreateGuild(bob, "Foxes", {{"GuildMember", Document{{Key(bob), Document{{"NickName", "[GM] Bob"}}}}}}));
    REFUSED(Merge(bob, {"8GuildName", "foxes"}, MakeClaim(GuildNames, "Foxes"))) << "a name without a guild";
    REFUSED(Merge(bob, {"7Guild2", "Foxes"}, {{"GuildData", Document{{"GuildName", "Foxes"}}}}));
    REFUSED(Merge(bob, {"7Guild", "Gone"}, {{"GuildMember", Document{{Key(bob), Document{{"RefreshTime", 1}}}}}}))
        << "a late write must not bring back a guild";
    ALLOWED(CreateGuild(bob, "Foxes"));
}

TEST_F(GuildRulesTest, PlayerCantBeInTwoGuilds)
{
    ALLOWED(Join(eve));
    REFUSED(Merge(eve, GetUser(eve), InGuild(""))) << "still a member of the guild";
    REFUSED(Remove(eve, GetUser(eve)));
    REFUSED(CreateGuild(eve, "Foxes"));
    ALLOWED(Write(eve, [&](DocumentTransaction& documents) {
        documents.Merge(owls, {{"GuildMember", Document{{Key(eve), DeleteField}}}});
        documents.Merge(GetUser(eve), InGuild(""));
    }));
    ALLOWED(CreateGuild(eve, "Foxes"));
    REFUSED(MergeMember(eve, eve, Entry(eve, JOINED)));
}

TEST_F(GuildRulesTest, JoiningFollowsJoinType)
{
    // What a client writes when joining: the free places, from before or after, and the unchanged rating.
    const Document visit{
        {"GuildData", Document{{"EmptyMemberCount", 4}, {"RefreshTime", GameUtil::GetServerTimeSeconds()}}},
        {RatingKey(), Document{{"Rating", 0}}}};
    struct Case
    {
        const char* what;
        Document entry;
        Document more;
        bool bAllowed;
    };
    const auto with = [&](const char* field, const Value& value) {
        Document entry = Entry(bob, JOINED);
        entry.Set(field, value);
        return entry;
    };
    const Case cases[] = {
        {"as master", Entry(bob, JOINED, MASTER), {}, false},
        {"as another player", with("AAUID", eve.id), {}, false},
        {"as an operator", with("NickName", "[GM] Bob"), {}, false},
        {"from another server", with("ServerType", ToInt(ServerType::EUR1)), {}, false},
        {"with a rating", with(RatingKey().c_str(), 5000), {}, false},
        {"with half an entry", {{"JoinState", ToInt(JOINED)}, {"AAUID", bob.id}}, {}, false},
        {"for himself and a friend",
         Entry(bob, JOINED),
         {{"GuildMember", Document{{Key(eve), Entry(eve, JOINED)}}}},
         false},
        {"on a server that there isn't",
         Entry(bob, JOINED),
         {{"GuildMember", Document{{bob.id + "_KOR9", Entry(bob, JOINED)}}}},
         false},
        {"on a server of the other group",
         Entry(bob, JOINED),
         {{"GuildMember", Document{{bob.id + "_KOR2", with("ServerType", ToInt(ServerType::KOR2))}}}},
         false},
        {"on a server without that player",
         Entry(bob, JOINED),
         {{"GuildMember", Document{{bob.id + "_EUR1", with("ServerType", ToInt(ServerType::EUR1))}}}},
         false},
        {"as one does", Entry(bob, JOINED), visit, true},
    };
    ALLOWED(Merge(bob, {"2User_KOR2", bob.id}, InGuild("Owls"))); // doesn't make the player a member
    REFUSED(MergeMember(eve, bob, Entry(bob, JOINED))) << "for another";
    for (const Case& test : cases)
        EXPECT_EQ(Join(bob, test.entry, test.more) == "", test.bAllowed) << test.what;

    ALLOWED(MergeData(ann, {{"JoinType", ToInt(GuildJoinType::APPROVAL)}}));
    const Document accepted{{"JoinState", ToInt(JOINED)}};
    REFUSED(Join(eve));
    ALLOWED(Join(eve, Entry(eve, APPROVAL_WAITING)));
    REFUSED(MergeMember(eve, eve, accepted));
    REFUSED(MergeMember(bob, eve, accepted)) << "a mere member";
    ALLOWED(MergeMember(ann, eve, accepted));
    ALLOWED(MergeMember(eve, eve, DeleteField));
    REFUSED(MergeMember(ann, eve, accepted)) << "the entry was removed meanwhile";
    REFUSED(MergeMember(eve, eve, Document{{"RefreshTime", 7}})) << "the entry was removed meanwhile";
}

TEST_F(GuildRulesTest, FullGuildAcceptsNoMembers)
{
    Document others;
    for (int i = 0; i < 4; ++i)
        others.Set("somebody" + std::to_string(i) + "_KOR1", Entry({"somebody" + std::to_string(i), "", "X"}, JOINED));
    AsOperator(owls, {{"GuildMember", others}});
    REFUSED(Join(bob));
    AsOperator(owls, {{"GuildMember", Document{{Key(eve), Entry(eve, APPROVAL_WAITING)}}}});
    REFUSED(MergeMember(ann, eve, Document{{"JoinState", ToInt(JOINED)}}));
    ALLOWED(Merge(ann, owls, {{"GuildMember", Document{{"somebody0_KOR1", DeleteField}}}}));
    ALLOWED(Join(bob));
}

TEST_F(GuildRulesTest, ApplicantsPerGuildAreLimited)
{
    Document crowd;
    for (int i = 0; i < GuildInfo::MaxApplicants - 1; ++i)
        crowd.Set("somebody" + std::to_string(i) + "_KOR1",
                  Entry({"somebody" + std::to_string(i), "", "X"}, APPROVAL_WAITING));
    AsOperator(owls, {{"GuildMember", crowd}, {"GuildData", Document{{"JoinType", ToInt(GuildJoinType::APPROVAL)}}}});
    ALLOWED(Join(bob, Entry(bob, APPROVAL_WAITING)));
    REFUSED(Join(eve, Entry(eve, APPROVAL_WAITING)));
    ALLOWED(MergeMember(ann, bob, DeleteField));
    ALLOWED(Join(eve, Entry(eve, APPROVAL_WAITING)));
}

TEST_F(GuildRulesTest, RoleDecidesWhichFieldsMayChange)
{
    ALLOWED(Join(bob));
    ALLOWED(MergeData(ann, {{"JoinType", ToInt(GuildJoinType::APPROVAL)}}));
    ALLOWED(Join(eve, Entry(eve, APPROVAL_WAITING)));
    AddGuild("Foxes", 0);
    const std::string today = std::to_string(GameUtil::GetServerDateKey());
    const std::int64_t now = GameUtil::GetServerTimeSeconds();
    struct Case
    {
        const char* what;
        Document fields;
        bool bApplicant, bMember, bMaster;
    };
    const auto member = [&](const Player& player, const Value& entry) {
        return Document{{"GuildMember", Document{{Key(player), entry}}}};
    };
    const auto data = [](const char* field, const Value& value) {
        return Document{{"GuildData", Document{{field, value}}}};
    };
    const Case cases[] = {
        {"visit", data("RefreshTime", now + 1), true, true, true},
        {"visit tomorrow", data("RefreshTime", now + 86400), false, false, false},
        {"hide from the newest", data("RefreshTime", 5), false, false, false},
        {"hide as full", data("EmptyMemberCount", 0), false, false, false},
        {"rating of the week", {{RatingKey(), Document{{"Rating", 0}}}}, true, true, true},
        {"made-up rating", {{RatingKey(), Document{{"Rating", 99'999}}}}, false, false, false},
        {"rating of last week", {{RatingKey(1), Document{{"Rating", 99'999}}}}, false, false, false},
        {"any level", data("Level", 9), false, false, false},
        {"any experience", data("EXP", 5000), false, false, false},
        {"description", data("GuildDesc", "hoo"), false, false, true},
        {"endless description", data("GuildDesc", std::string(1000, 'x')), false, false, false},
        {"name", data("GuildName", "Eagles"), false, false, false},
        {"today's war", {{"GuildWar1", Document{{today, BuildWar("Foxes")}}}}, false, true, true},
        {"an unreadable war",
         {{"GuildWar1", Document{{today, Document{{"EnemyGuildName", std::string(10'000, 'x')}}}}}},
         false,
         false,
         false},
        {"today's war under another name",
         {{"GuildWar1", Document{{"0" + today, Document{{"MarkIndex", 1}}}}}},
         false,
         false,
         false},
        {"a war in a place that there isn't",
         {{"GuildWar1", Document{{today, Document{{"GuildWarBattleLog",
                                                   Document{{"x", Document{{"NodeIndex", 2'147'483'647}}}}}}}}}},
         false,
         false,
         false},
        {"the war of another day", {{"GuildWar1", Document{{"20200101", Document{}}}}}, false, false, false},
        {"old war day", {{"GuildWar1", Document{{"20191227", DeleteField}}}}, false, false, true},
        {"old rating", {{"Rating_20191227", DeleteField}}, false, false, true},
        {"something else", {{"Treasure", 1}}, false, false, false},
        {"the master's name", member(ann, Document{{"NickName", "x"}}), false, false, false},
        {"an applicant's name", member(eve, Document{{"NickName", "x"}}), false, false, false},
        {"puts out a member", member(bob, DeleteField), false, true, true},
        {"puts out an applicant", member(eve, DeleteField), true, false, true},
        {"puts out an applicant, and counts the places",
         {{"GuildMember", Document{{Key(eve), DeleteField}}}, {"GuildData", Document{{"EmptyMemberCount", 3}}}},
         true,
         false,
         true},
        {"puts out the master", member(ann, DeleteField), false, false, false},
        {"becomes master", member(bob, Document{{"MemberGradeType", ToInt(MASTER)}}), false, false, false},
        {"a grade that no game can read", member(bob, Document{{"MemberGradeType", "x"}}), false, false, false},
        {"a bonus for days that there aren't",
         {{"GuildWar1", Document{{std::to_string(GameUtil::GetWeekKey(0)) + "_Bouns", Document{{"Someday", 4000}}}}}},
         false,
         false,
         false},
        {"ratings of weeks that there aren't", member(bob, Document{{"Rating_" + std::string(10'000, 'x'), 0}}), false,
         false, false},
    };
    const Player stranger = [&] {
        Player player;
        world.UseAccounts([&](AccountRegister& accounts) {
            const auto session = accounts.SignIn({CredentialKind::Guest, MakeUserId()});
            player = {session->userId, session->token, "No Name"};
        });
        return player;
    }();
    const Document before = Read(ann, owls).value();
    for (const Case& test : cases) {
        SCOPED_TRACE(test.what);
        const std::pair<const Player&, bool> tries[] = {
            {stranger, false}, {eve, test.bApplicant}, {bob, test.bMember}, {ann, test.bMaster}};
        for (const auto& [player, bAllowed] : tries) {
            AsOperator([&](DocumentTransaction& documents) {
                documents.Remove(owls);
                documents.Merge(owls, before);
                documents.Merge(owls, {{"GuildWar1", Document{{"20191227", Document{{"MarkIndex", 1}}}}},
                                       {"Rating_20191227", Document{{"Rating", 1}}}});
            });
            EXPECT_EQ(Merge(player, owls, test.fields) == "", bAllowed) << (&player == &ann   ? "master"
                                                                            : &player == &bob ? "member"
                                                                            : &player == &eve ? "applicant"
                                                                                              : "stranger");
        }
    }
}

TEST_F(GuildRulesTest, GuildLevelFollowsMemberRatings)
{
    ALLOWED(Join(bob));
    const auto doFor = [&](int rating, int level, int exp) {
        return Merge(bob, owls,
                     {{"GuildMember", Document{{Key(bob), Document{{RatingKey(), rating}}}}},
                      {"GuildData", Document{{"Level", level}, {"EXP", exp}}},
                      {RatingKey(), Document{{"Rating", rating}}}});
    };
    ALLOWED(doFor(500, 1, 500));
    REFUSED(doFor(1000, 2, 0));
    ALLOWED(doFor(12'000, 2, 2000));
    REFUSED(doFor(100'000'000, 9, 0)) << "more than a player can reach in a week";
    REFUSED(doFor(12'000, 1, 0)) << "the level can't fall";
    REFUSED(doFor(12'000, 4, -48'000)) << "experience can't be negative";
    REFUSED(doFor(0, 2, 2000)) << "resetting the rating would count it twice";

    REFUSED(doFor(150'000, 5, 50'000)) << "above the maximum that counts for the ranking";
    ALLOWED(Merge(bob, owls,
                  {{"GuildMember", Document{{Key(bob), Document{{RatingKey(), 150'000}}}}},
                   {RatingKey(), Document{{"Rating", 75'000}}}}))
        << "the player's own rating may be higher";
}

TEST_F(GuildRulesTest, AbsentMasterIsReplacedByBestMember)
{
    ALLOWED(Join(bob));
    ALLOWED(Join(eve));
    ALLOWED(Visit(ann));
    REFUSED(HandOver(bob, ann, bob)) << "the master was here today";
    LetPass(std::chrono::days(8));
    const Player& first = bob.id < eve.id ? bob : eve;
    const Player& second = bob.id < eve.id ? eve : bob;
    REFUSED(HandOver(first, ann, first)) << "the clock has jumped";
    ConfirmClock();
    REFUSED(HandOver(first, ann, second)) << "of equal ones, the first by key";
    ALLOWED(MergeMember(second, second, Document{{RatingKey(), 500}}));
    REFUSED(HandOver(first, ann, first)) << "another member has a higher rating";
    ALLOWED(HandOver(first, ann, second));
    REFUSED(HandOver(ann, second, first)) << "no longer the master";
    ALLOWED(HandOver(second, second, first));
}

TEST_F(GuildRulesTest, MembersActiveLastWeekSucceedFirst)
{
    const auto reachNextWeek = [&] {
        for (const std::string week = RatingKey(); RatingKey() == week;)
            LetPass(std::chrono::minutes(10));
        LetPass(std::chrono::minutes(2)); // clocks differ a little
        ConfirmClock();
    };
    ALLOWED(Join(bob));
    ALLOWED(Join(eve));
    ALLOWED(Visit(ann));
    reachNextWeek();
    ALLOWED(MergeMember(bob, bob, Document{{RatingKey(), 100}}));
    reachNextWeek();
    ALLOWED(MergeMember(bob, bob, Document{{RatingKey(1), 200}})) << "sent shortly before the week ended";
    for (const int points : {0, 500})
        REFUSED(MergeMember(eve, eve, Document{{RatingKey(1), points}})) << "that week is over";
    ALLOWED(MergeMember(eve, eve, Document{{RatingKey(), 500}}));
    REFUSED(HandOver(eve, ann, eve)) << "last week's rating counts first";
    ALLOWED(HandOver(eve, ann, bob));
}

// Otherwise a new member could take over the guild and dissolve it the next day.
TEST_F(GuildRulesTest, MembersWhoJoinedDuringAbsenceCannotSucceed)
{
    ALLOWED(MergeData(ann, {{"JoinType", ToInt(GuildJoinType::APPROVAL)}}));
    ALLOWED(Join(bob, Entry(bob, APPROVAL_WAITING)));
    ALLOWED(Visit(ann));
    ALLOWED(MergeData(ann, {{"JoinType", ToInt(GuildJoinType::FREE)}}));

    const std::int64_t lastVisit = FindLastVisit(Read(ann, owls).value());
    const auto cameAfter = [](const Value& time) { return Document{{"JoinedAfter", time}}; };
    Document joined = cameAfter(lastVisit);
    joined.Set("JoinState", ToInt(JOINED));
    REFUSED(MergeMember(bob, bob, Document{{"JoinState", ToInt(JOINED)}}))
        << "the player was only an applicant at the master's last visit";
    ALLOWED(MergeMember(bob, bob, joined));
    for (const Value& time : {Value(DeleteField), Value(0), Value(lastVisit - 1), Value(lastVisit + 1)}) {
        Document entry = Entry(eve, JOINED);
        entry.Set("JoinedAfter", time);
        REFUSED(Join(eve, entry));
    }
    ALLOWED(Join(eve));
    for (const Value& time : {Value(DeleteField), Value(0), Value(lastVisit + 1)})
        REFUSED(MergeMember(eve, eve, cameAfter(time)));
    ALLOWED(MergeMember(eve, eve, Document{{RatingKey(), 75'000}}));

    LetPass(std::chrono::days(8));
    ConfirmClock();
    REFUSED(HandOver(eve, ann, eve));
    REFUSED(HandOver(eve, ann, bob));
    AsOperator(owls, {{"GuildMember", Document{{Key(bob), cameAfter(DeleteField)}}}});
    ALLOWED(HandOver(eve, ann, bob)) << "an old entry without \"JoinedAfter\"";
}

TEST_F(GuildRulesTest, WarOpponentMustHaveSimilarRating)
{
    ALLOWED(Join(bob));
    AsOperator(owls, {{RatingKey(), Document{{"Rating", 0}}}, {RatingKey(1), Document{{"Rating", 0}}}});
    AddGuild("Foxes", 9000);
    AddGuild("Bears", 25'000);
    AddGuild("Whales", 400'000);
    Document weak = BuildWar("Foxes");
    weak.Map("GuildWarMember").Map("0").Set("Level", 1);
    Document nowhere = BuildWar("Foxes");
    nowhere.Set("EnemyGuildName", "Nowhere");
    REFUSED(FightToday(bob, nowhere));
    REFUSED(FightToday(bob, weak)) << "the opponents differ from the guild's members";
    REFUSED(FightToday(bob, BuildWar("Owls"))) << "the player's own guild";
    REFUSED(FightToday(bob, BuildWar("Whales"))) << "outside the range of ratings";
    for (int i = 0; i < 4; ++i)
        AddGuild("Wolves" + std::to_string(i), i);
    REFUSED(FightToday(bob, BuildWar("Bears"))) << "other guilds have a closer rating";
    ALLOWED(FightToday(bob, BuildWar("Foxes")));

    // Once the war has begun, only its battles may change it.
    REFUSED(FightToday(bob, BuildWar("Wolves1")));
    REFUSED(FightToday(ann, {{"MarkIndex", 3}}));
    REFUSED(FightToday(bob, {{"GuildWarMember", Document{{"0", Document{{"NickName", "x"}}}}}}));
    ALLOWED(FightToday(bob, {{"GuildWarMember", Document{{"0", Document{{"Hp", 0}}}}}}));
}

TEST_F(GuildRulesTest, MembersLogOnlyTheirOwnAttacks)
{
    ALLOWED(Join(bob));
    AddGuild("Foxes", 0);
    ALLOWED(FightToday(bob, BuildWar("Foxes")));
    const auto log = [&](const std::string& key, const Value& entry) {
        return FightToday(bob, {{"GuildWarBattleLog", Document{{key, entry}}}});
    };
    ALLOWED(log(Key(bob), Document{{"NodeIndex", 1}}));
    REFUSED(log(Key(ann), Document{{"NodeIndex", 1}}));
    REFUSED(log(bob.id + "_KOR9", Document{{"NodeIndex", 1}})) << "there is no such member";
    REFUSED(log(Key(bob), Document{{std::string(2'000, 'x'), 1}})) << "would fill the guild's document";
}

TEST_F(GuildRulesTest, DissolvingGuildRemovesItsChat)
{
    ALLOWED(Join(bob));
    const DocumentReference chat{"6Chat", GetGuildChannel("Owls")};
    const auto say = [&](const Player& player) {
        return Merge(player, chat,
                     {{std::to_string(GameUtil::GetServerTimeSeconds()) + ":" + player.name,
                       Document{{"S", "hoo"}, {"U", player.id}}}});
    };
    ALLOWED(say(ann));
    ALLOWED(say(bob));
    REFUSED(say(eve));
    EXPECT_FALSE(Read(eve, chat));
    REFUSED(Remove(ann, chat)) << "while the guild exists";

    const auto dissolve = [&](bool bWithChat) {
        return [=, this](DocumentTransaction& documents) {
            documents.Remove(owls);
            documents.Remove({"8GuildName", "owls"});
            documents.Merge(GetUser(ann), InGuild(""));
            if (bWithChat)
                documents.Remove(chat);
        };
    };
    REFUSED(Write(bob, dissolve(true)));
    REFUSED(Remove(ann, {"8GuildName", "owls"}));
    REFUSED(Write(ann, dissolve(false)));
    REFUSED(Write(ann, [&](DocumentTransaction& documents) {
        documents.Remove(owls);
        documents.Remove(chat);
    })) << "without giving back its name";
    ALLOWED(Write(ann, dissolve(true)));

    // An earlier version left this chat behind when it dissolved the guild. The next founder deletes it unread.
    AsOperator(chat, {{"63902000000:Old", Document{{"S", "a secret"}}}});
    REFUSED(CreateGuild(eve, "Owls"));
    ALLOWED(Write(eve, [&](DocumentTransaction& documents) {
        documents.Remove(chat);
        documents.Merge(owls, {{"GuildData", Document{{"GuildName", "Owls"}, {"GuildNameLower", "owls"}}},
                               {"GuildMember", Document{{Key(eve), Entry(eve, JOINED, MASTER)}}}});
        documents.Merge({"8GuildName", "owls"}, MakeClaim(GuildNames, "Owls"));
        documents.Merge(GetUser(eve), InGuild("Owls"));
    }));
}

} // namespace
} // namespace lantern
