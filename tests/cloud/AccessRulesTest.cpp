#include "cloud/AccessRules.h"

#include "../documents/StoreFixture.h"
#include "cloud/Collections.h"
#include "cloud/GameWorld.h"
#include "core/FeatureTypes.h"
#include "core/GameDate.h"
#include "engine/device/Clock.h"
#include "engine/documents/WorldFile.h"

namespace lantern {
namespace {

// A world with three players, Ann, Bob and Eve, and what they try to do.
class AccessRulesTest : public testing::Test
{
protected:
    struct Player
    {
        std::string id;
        std::string session;
    };

    AccessRulesTest()
    {
        for (Player* player : {&ann, &bob, &eve})
            world.UseAccounts([&](AccountRegister& accounts) {
                const auto session = accounts.SignIn({CredentialKind::Guest, MakeUserId()});
                *player = {session->userId, session->token};
            });
    }

    // Why it was refused; an empty text when it was not.
    std::string Write(const Player& player, const std::function<void(DocumentTransaction&)>& work)
    {
        try {
            world.Write(player.session, work, Durability::ProcessEnd);
            return "";
        } catch (const AccessDenied& refusal) {
            return refusal.what();
        }
    }
    std::string Merge(const Player& player, const DocumentReference& document, const Document& fields)
    {
        return Write(player, [&](DocumentTransaction& documents) { documents.Merge(document, fields); });
    }
    std::string Remove(const Player& player, const DocumentReference& document)
    {
        return Write(player, [&](DocumentTransaction& documents) { documents.Remove(document); });
    }
    // What a player sees; none when he may not look.
    std::optional<Document> Read(const Player& player, const DocumentReference& document)
    {
        std::optional<Document> seen;
        try {
            world.Read(player.session, [&](DocumentReader& documents) { seen = documents.Get(document).data; });
        } catch (const AccessDenied&) {
        }
        return seen;
    }
    void AsOperator(const DocumentReference& document, const Document& fields)
    {
        DocumentDatabase(file, MakeEmptyWorld()).Write([&](DocumentTransaction& documents) {
            documents.Merge(document, fields);
        });
    }

    const TestFolder folder;
    const std::filesystem::path file = folder.path / "world.db";
    WorldFile world{file, MakeEmptyWorld()};
    const Player nobody;
    Player ann, bob, eve;
};

#define ALLOWED(...) EXPECT_EQ(__VA_ARGS__, "")
#define REFUSED(...) EXPECT_NE(__VA_ARGS__, "")

TEST_F(AccessRulesTest, WhatOnlyTheWorldWrites)
{
    EXPECT_TRUE(Read(nobody, {"1Login", "Data"})->Has("Google")) << "a fresh world can be entered";
    const DocumentReference documents[] = {{"1Login", "Data"},         {"5Ranking", "Stage"},
                                           {"5Ranking_EUR1", "Arena"}, {"5Ranking_ArenaGlobal2", "ArenaGlobal"},
                                           {"zz6Chat", "SYSTEM"},      {"7Guild_Ranking", "Ranking_20261227"},
                                           {"5Ranking_XYZ", "Stage"},  {"Other", "x"}};
    for (const DocumentReference& document : documents) {
        REFUSED(Merge(ann, document, {{"x", 1}})) << document.collection;
        REFUSED(Merge(nobody, document, {{"x", 1}})) << document.collection;
        EXPECT_EQ(Read(nobody, document).has_value(), document.collection == "1Login") << document.collection;
    }
}

TEST_F(AccessRulesTest, PlayersWriteTheirOwnDocuments)
{
    const DocumentReference own{"2User_KOR2", ann.id};
    ALLOWED(Merge(ann, own, {{"AAUserData", Document{{"Level", 5}}}}));
    REFUSED(Merge(eve, own, {{"AAUserData", Document{{"Level", 1}}}}));
    REFUSED(Merge(nobody, own, {{"AAUserData", Document{{"Level", 1}}}}));
    REFUSED(Remove(eve, own));
    REFUSED(Merge(ann, {"2User", ann.id + "x"}, {{"Level", 5}}));
    for (const char* collection : {"4Arena_JAP1", "4Arena"}) {
        ALLOWED(Merge(ann, {collection, ann.id}, {{"2Rating", 10.0}}));
        REFUSED(Merge(eve, {collection, ann.id}, {{"2Rating", 0.0}}));
    }
    ALLOWED(Merge(ann, {"4ArenaGlobal2", ann.id + "_KOR2"}, {{"2Rating", 10.0}}));
    ALLOWED(Merge(ann, {"4ArenaGlobal", ann.id + "_KOR1"}, {{"2Rating", 10.0}}));
    ALLOWED(Remove(ann, {"4Arena", ann.id}));
    ALLOWED(Remove(ann, own));
}

TEST_F(AccessRulesTest, OthersSeeOfAPlayerWhatHisPageShows)
{
    const DocumentReference user{"2User", ann.id};
    const Document shown{{"AAUserData", Document{{"NickName", "Ann"}, {"Level", 5}}}, {"Guild", Document{}}};
    ALLOWED(Merge(ann, user, shown));
    ALLOWED(
        Merge(ann, user, {{"AAUserData", Document{{"UseCash", 100}}}, {"ChatBlock1", "x:y"}, {"Shop", Document{}}}));
    EXPECT_EQ(Read(bob, user), shown);
    EXPECT_EQ(Read(ann, user)->Size(), 4u);
    EXPECT_FALSE(Read(nobody, user));
    for (const char* part : {"ReceiptID", "DeviceID"}) {
        ALLOWED(Merge(ann, {"2User", ann.id + part}, {{"x", 1}}));
        EXPECT_FALSE(Read(bob, {"2User", ann.id + part})) << part;
        REFUSED(Merge(bob, {"2User", ann.id + part}, {{"y", 1}})) << part;
    }
}

TEST_F(AccessRulesTest, MarksOfOperatorsStay)
{
    const DocumentReference user{"2User", eve.id};
    REFUSED(Merge(eve, user, {{"ChatBlockTime", 0}}));
    ALLOWED(Merge(eve, user, {{"AAUID", eve.id}}));
    AsOperator(user, {{"Block", true}, {"ChatBlockTime", 20990101}});
    REFUSED(Merge(eve, user, {{"Block", false}}));
    REFUSED(Merge(eve, user, {{"Block", DeleteField}}));
    REFUSED(Merge(eve, user, {{"ChatBlockTime", DeleteField}}));
    REFUSED(Remove(eve, user)) << "deleting the document would lift the block";
    ALLOWED(Merge(eve, user, {{"AAUserData", Document{{"Level", 2}}}}));
}

TEST_F(AccessRulesTest, ReceiptsNeverChange)
{
    const DocumentReference receipts{"2User", ann.id + "ReceiptID"};
    ALLOWED(Merge(ann, receipts, {{"1234", Document{{"ProductID", "a"}}}, {"AANickName", "Ann"}}));
    ALLOWED(Merge(ann, receipts, {{"5678", Document{{"ProductID", "b"}}}, {"AANickName", "Anna"}}));
    REFUSED(Merge(ann, receipts, {{"1234", Document{{"ProductID", "c"}}}}));
    REFUSED(Merge(ann, receipts, {{"1234", DeleteField}}));
    REFUSED(Remove(ann, receipts));
}

TEST_F(AccessRulesTest, NickNamesBelongToOne)
{
    ALLOWED(Merge(ann, {"3NickName", ann.id}, {{"NickName", "größe"}}));
    REFUSED(Merge(bob, {"3NickName", bob.id}, {{"NickName", "größe"}}));
    REFUSED(Merge(bob, {"3NickName", bob.id}, {{"NickName", "GRÖSSE"}}));
    REFUSED(Merge(bob, {"3NickName", bob.id}, {{"NickName", "GRößE"}}));
    REFUSED(Merge(bob, {"3NickName", ann.id}, {{"NickName", "bob"}}));
    ALLOWED(Merge(ann, {"3NickName", ann.id}, {{"NickName", "ann"}}));
    ALLOWED(Merge(bob, {"3NickName", bob.id + "_EUR1"}, {{"NickName", "größe"}}));
}

// --- chat ---

class ChatRulesTest : public AccessRulesTest
{
protected:
    ChatRulesTest()
    {
        ALLOWED(Merge(ann, {"3NickName", ann.id + "_KOR2"}, {{"NickName", "ann"}}));
        ALLOWED(Merge(bob, {"3NickName", bob.id}, {{"NickName", "bob"}}));
    }
    static Document Message(const std::string& name, const Player& sender, int secondsAgo = 0, const char* text = "hi")
    {
        return {{std::to_string(GameUtil::GetServerTimeSeconds() - secondsAgo) + ":" + name,
                 Document{{"S", text}, {"U", sender.id}}}};
    }
    const DocumentReference channel{"6Chat", "KOREAN"};
};

TEST_F(ChatRulesTest, MessagesBearTheirSender)
{
    ALLOWED(Merge(ann, channel, Message("Ann", ann)));
    ALLOWED(Merge(eve, channel, Message("No Name", eve)));
    REFUSED(Merge(eve, channel, Message("Ann", eve)));
    REFUSED(Merge(eve, channel, Message("Eve", eve))) << "a name that nobody has claimed";
    REFUSED(Merge(bob, channel, Message("Bob", ann)));
    REFUSED(Merge(nobody, channel, Message("No Name", nobody)));
    REFUSED(Merge(bob, {"6Chat", "KLINGON"}, Message("Bob", bob)));
    REFUSED(Merge(bob, channel, Message("Bob", bob, 100)));
    REFUSED(Merge(bob, channel, Message("Bob", bob, -100)));
    REFUSED(Merge(bob, channel, {{"hello", Document{{"U", bob.id}}}}));
    EXPECT_EQ(Read(bob, channel)->Size(), 2u);
}

TEST_F(ChatRulesTest, NobodyTouchesWhatOthersSaid)
{
    const Document message = Message("Ann", ann);
    ALLOWED(Merge(ann, channel, message));
    REFUSED(Merge(bob, channel, {{message.begin()->name, DeleteField}}));
    REFUSED(Merge(bob, channel, {{message.begin()->name, Document{{"S", "bye"}}}}));
    REFUSED(Merge(ann, channel, {{message.begin()->name, DeleteField}}));
    REFUSED(Remove(bob, channel));
    ALLOWED(Merge(ann, channel, {{message.begin()->name, Document{{"S", "twice in a second"}}}}));
}

TEST_F(ChatRulesTest, BannedPlayersAreSilent)
{
    ALLOWED(Merge(bob, {"2User_KOR2", bob.id}, {{"AAUID", bob.id}}));
    AsOperator({"2User_KOR2", bob.id}, {{"ChatBlockTime", GameUtil::GetServerDateKey()}});
    REFUSED(Merge(bob, channel, Message("Bob", bob)));
    AsOperator({"2User_KOR2", bob.id}, {{"ChatBlockTime", GameUtil::GetServerDateKey() - 1}});
    ALLOWED(Merge(bob, channel, Message("Bob", bob)));
}

// --- guilds ---

class GuildRulesTest : public ChatRulesTest
{
protected:
    GuildRulesTest() { ALLOWED(Found(ann, "Owls")); }

    static std::string Key(const Player& player) { return player.id + "_KOR1"; }
    static Document Member(const Player& player, GuildJoinState state, GuildGrade grade = GuildGrade::NORMAL)
    {
        return {{"AAUID", player.id},
                {"JoinState", ToInt(state)},
                {"MemberGradeType", ToInt(grade)},
                {"RefreshTime", GameUtil::GetServerTimeSeconds()}};
    }
    std::string Found(const Player& player, const std::string& name, GuildJoinType joinType = GuildJoinType::FREE)
    {
        return Write(player, [&](DocumentTransaction& documents) {
            documents.Merge(
                {"7Guild", name},
                {{"GuildData",
                  Document{{"GuildName", name}, {"GuildNameLower", LowerName(name)}, {"JoinType", ToInt(joinType)}}},
                 {"GuildMember", Document{{Key(player), Member(player, GuildJoinState::JOINED, GuildGrade::MASTER)}}}});
            documents.Merge({"8GuildName", LowerName(name)}, {{"GuildNameLower", LowerName(name)}});
            documents.Merge({"2User", player.id}, {{"Guild", Document{{"GuildName", name}}}});
        });
    }
    std::string MergeMember(const Player& player, const Player& member, const Value& fields)
    {
        return Merge(player, owls, {{"GuildMember", Document{{Key(member), fields}}}});
    }
    std::string MergeData(const Player& player, const Document& fields)
    {
        return Merge(player, owls, {{"GuildData", fields}});
    }

    const DocumentReference owls{"7Guild", "Owls"};
};

TEST_F(GuildRulesTest, Foundation)
{
    REFUSED(Found(bob, "OWLS")) << "the name is taken, whatever its capitals";
    REFUSED(Found(ann, "Foxes")) << "already in a guild";
    REFUSED(Merge(bob, {"8GuildName", "foxes"}, {{"GuildNameLower", "foxes"}})) << "a name without a guild";
    REFUSED(Merge(bob, {"7Guild2", "Foxes"}, {{"GuildData", Document{{"GuildName", "Foxes"}}}}));
    REFUSED(Merge(bob, {"7Guild", "Gone"}, {{"GuildMember", Document{{Key(bob), Document{{"RefreshTime", 1}}}}}}))
        << "a late write must not bring back a guild";
    ALLOWED(Found(bob, "Foxes"));
}

TEST_F(GuildRulesTest, JoiningFollowsTheGuildsWay)
{
    const Document free{{"EmptyMemberCount", 3}, {"RefreshTime", 5}};
    REFUSED(MergeData(bob, free)) << "a stranger";
    REFUSED(MergeMember(eve, bob, Member(bob, GuildJoinState::JOINED)));
    REFUSED(MergeMember(bob, bob, Member(bob, GuildJoinState::JOINED, GuildGrade::MASTER)));
    ALLOWED(Merge(bob, owls,
                  {{"GuildData", free},
                   {"GuildMember", Document{{Key(bob), Member(bob, GuildJoinState::JOINED)}}},
                   {"Rating_20261227", Document{{"Rating", 5}}}}));

    ALLOWED(MergeData(ann, {{"JoinType", ToInt(GuildJoinType::APPROVAL)}}));
    REFUSED(MergeMember(eve, eve, Member(eve, GuildJoinState::JOINED)));
    ALLOWED(MergeMember(eve, eve, Member(eve, GuildJoinState::APPROVAL_WAITING)));
    REFUSED(MergeMember(eve, eve, Document{{"JoinState", ToInt(GuildJoinState::JOINED)}}));
    REFUSED(MergeMember(bob, eve, Document{{"JoinState", ToInt(GuildJoinState::JOINED)}})) << "a mere member";
    ALLOWED(MergeMember(ann, eve, Document{{"JoinState", ToInt(GuildJoinState::JOINED)}}));

    ALLOWED(MergeMember(eve, eve, DeleteField));
    REFUSED(MergeMember(ann, eve, Document{{"JoinState", ToInt(GuildJoinState::JOINED)}})) << "gone meanwhile";
    REFUSED(MergeMember(eve, eve, Document{{"RefreshTime", 7}})) << "gone meanwhile";
}

TEST_F(GuildRulesTest, WhoChangesWhat)
{
    ALLOWED(MergeMember(bob, bob, Member(bob, GuildJoinState::JOINED)));
    const Document day{{"20261227", Document{{"EnemyGuildName", "Foxes"}}}};
    struct Case
    {
        const char* what;
        Document fields;
        bool member, master;
    };
    const Case cases[] = {
        {"level", {{"GuildData", Document{{"Level", 2}, {"EXP", 3}}}}, true, true},
        {"description", {{"GuildData", Document{{"GuildDesc", "hoo"}}}}, false, true},
        {"name", {{"GuildData", Document{{"GuildName", "Eagles"}}}}, false, false},
        {"war day", {{"GuildWar1", Document{{"20261226", Document{}}}}}, true, true},
        {"old war day", {{"GuildWar1", Document{{"20261227", DeleteField}}}}, false, true},
        {"old rating", {{"Rating_20261220", DeleteField}}, false, true},
        {"something else", {{"Treasure", 1}}, false, false},
        {"another's name", {{"GuildMember", Document{{Key(ann), Document{{"NickName", "x"}}}}}}, false, true},
        {"another's grade", {{"GuildMember", Document{{Key(bob), Document{{"MemberGradeType", 2}}}}}}, false, true},
    };
    for (const Case& test : cases) {
        AsOperator(owls, {{"GuildWar1", day}, {"Rating_20261220", Document{{"Rating", 1}}}});
        REFUSED(Merge(eve, owls, test.fields)) << test.what;
        EXPECT_EQ(Merge(bob, owls, test.fields) == "", test.member) << test.what;
        EXPECT_EQ(Merge(ann, owls, test.fields) == "", test.master) << test.what;
    }
}

TEST_F(GuildRulesTest, HandOver)
{
    ALLOWED(MergeMember(bob, bob, Member(bob, GuildJoinState::JOINED)));
    ALLOWED(MergeMember(eve, eve, Member(eve, GuildJoinState::JOINED)));
    const Player& heir = bob.id < eve.id ? bob : eve;
    const Player& other = bob.id < eve.id ? eve : bob;
    const auto handTo = [&](const Player& master) {
        return Document{
            {"GuildMember", Document{{Key(ann), Document{{"MemberGradeType", ToInt(GuildGrade::NORMAL)}}},
                                     {Key(master), Document{{"MemberGradeType", ToInt(GuildGrade::MASTER)}}}}}};
    };
    REFUSED(Merge(heir, owls, handTo(heir))) << "the master was here today";
    const UtcTime now = Clock::Get().GetUtcNow();
    Clock::Get().SetUtcNow(now + std::chrono::days(7));
    REFUSED(Merge(other, owls, handTo(other))) << "not the first";
    ALLOWED(Merge(other, owls, handTo(heir)));
    Clock::Get().SetUtcNow(now);
    REFUSED(Merge(ann, owls, handTo(other))) << "no longer the master";
    ALLOWED(Merge(heir, owls,
                  {{"GuildMember", Document{{Key(heir), Document{{"MemberGradeType", 0}}},
                                            {Key(other), Document{{"MemberGradeType", 1}}}}}}));
}

TEST_F(GuildRulesTest, OnlyTheMasterDissolves)
{
    ALLOWED(MergeMember(bob, bob, Member(bob, GuildJoinState::JOINED)));
    const auto dissolve = [&](DocumentTransaction& documents) {
        documents.Remove(owls);
        documents.Remove({"8GuildName", "owls"});
    };
    REFUSED(Write(bob, dissolve));
    REFUSED(Remove(ann, {"8GuildName", "owls"}));
    ALLOWED(Write(ann, dissolve));
    ALLOWED(Found(bob, "owls"));
}

TEST_F(GuildRulesTest, GuildChatIsForItsMembers)
{
    const DocumentReference chat{"6Chat", "zGuild_Owls"};
    ALLOWED(Merge(ann, chat, Message("Ann", ann)));
    REFUSED(Merge(bob, chat, Message("Bob", bob)));
    EXPECT_FALSE(Read(bob, chat));
    ALLOWED(MergeMember(bob, bob, Member(bob, GuildJoinState::JOINED)));
    ALLOWED(Merge(bob, chat, Message("Bob", bob)));
    EXPECT_EQ(Read(bob, chat)->Size(), 2u);
}

} // namespace
} // namespace lantern
