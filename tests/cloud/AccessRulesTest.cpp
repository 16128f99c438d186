// What players may read and write, and what only the world may.
#include "cloud/AccessRules.h"

#include "RulesFixture.h"

namespace lantern {
namespace {

class AccessRulesTest : public RulesTest
{
};

TEST_F(AccessRulesTest, ClientsCannotWriteWorldDocuments)
{
    EXPECT_TRUE(Read(nobody, {"1Login", "Data"})->Has("Google")) << "a fresh world can be entered";
    const DocumentReference documents[] = {{"0World", "Clock"},
                                           {"1Login", "Data"},
                                           {"5Ranking", "Stage"},
                                           {"5Ranking_EUR1", "Arena"},
                                           {"5Ranking_ArenaGlobal2", "ArenaGlobal"},
                                           {"zz6Chat", "SYSTEM"},
                                           {"7Guild_Ranking", "Ranking_20261227"},
                                           {"5Ranking_XYZ", "Stage"},
                                           {"Other", "x"}};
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
    ALLOWED(Remove(ann, own));
}

TEST_F(AccessRulesTest, OtherPlayersReadOnlyPublicFields)
{
    const DocumentReference user{"2User_EUR1", ann.id};
    const Document shown{{"AAUserData", Document{{"NickName", "No Name"}, {"Level", 5}}}, {"Guild", Document{}}};
    ALLOWED(Merge(ann, user, shown));
    ALLOWED(
        Merge(ann, user, {{"AAUserData", Document{{"UseCash", 100}}}, {"ChatBlock1", "x:y"}, {"Shop", Document{}}}));
    EXPECT_EQ(Read(bob, user), shown);
    EXPECT_EQ(Read(ann, user)->Size(), 4u);
    EXPECT_FALSE(Read(nobody, user));
    for (const char* part : {"ReceiptID", "DeviceID"}) {
        ALLOWED(Merge(ann, {"2User", ann.id + part}, {{"x", Document{{"x", "y"}}}}));
        EXPECT_FALSE(Read(bob, {"2User", ann.id + part})) << part;
        REFUSED(Merge(bob, {"2User", ann.id + part}, {{"y", 1}})) << part;
    }
}

TEST_F(AccessRulesTest, MalformedPublicFieldsAreRefused)
{
    const Document unreadable[] = {{{"AAUserData", "x"}},
                                   {{"AAUserData", Document{{"NickName", 5}}}},
                                   {{"AAUserData", Document{{"Level", Document{}}}}},
                                   {{"AAUserData", Document{{"StageBest", std::numeric_limits<std::int64_t>::max()}}}},
                                   {{"Guild", Document{{"GuildName", 5}}}},
                                   {{"Char", Document{{"40001", 5}}}}};
    for (const Document& fields : unreadable)
        REFUSED(Merge(ann, GetUser(ann), fields));
}

// Rankings look through all documents of the players' collection.
TEST_F(AccessRulesTest, RankingFieldsAreRefusedInSideDocuments)
{
    const Document madeUp{{"AAUserData", Document{{"NickName", "[GM] Ann"}, {"StageBest", 9000}}}};
    for (const char* part : {"DeviceID", "ReceiptID", "Log"})
        REFUSED(Merge(ann, {"2User", ann.id + part}, madeUp)) << part;
}

TEST_F(AccessRulesTest, PlayersCannotChangeOperatorFields)
{
    const DocumentReference user = GetUser(eve);
    REFUSED(Merge(eve, user, {{"ChatBlockTime", 0}}));
    AsOperator(user, {{"ChatBlockTime", 20990101}});
    REFUSED(Merge(eve, user, {{"ChatBlockTime", DeleteField}}));
    REFUSED(Remove(eve, user)) << "written anew, the document would lack the ban";
    ALLOWED(Merge(eve, user, {{"AAUserData", Document{{"Level", 2}}}}));
    AsOperator(user, {{"ChatBlockTime", 20200101}});
    ALLOWED(Remove(eve, user)) << "the ban is over";
}

TEST_F(AccessRulesTest, BlockedAccountsCanOnlySignIn)
{
    AsOperator({"2User_KOR2", eve.id}, {{"Block", true}});
    REFUSED(Merge(eve, {"2User_KOR2", eve.id}, {{"Block", DeleteField}}));
    REFUSED(Merge(eve, GetUser(eve), {{"AAUserData", Document{{"Level", 2}}}})) << "on no server";
    REFUSED(Merge(eve, {"2User_EUR1", eve.id}, {{"AAUserData", Document{{"Level", 2}}}})) << "nor as a new player";
    REFUSED(Merge(eve, {"4Arena", eve.id}, {{"3EquipPetID", 0}}));
    ALLOWED(Merge(eve, {"2User", eve.id + "DeviceID"}, {{"DeviceID", "x"}}))
        << "a blocked player can sign in, and is told";
    ALLOWED(Merge(bob, GetUser(bob), {{"AAUserData", Document{{"Level", 2}}}}));
}

TEST_F(AccessRulesTest, ReceiptsCanOnlyBeAdded)
{
    const DocumentReference receipts{"2User", ann.id + "ReceiptID"};
    ALLOWED(Merge(ann, receipts, {{"1234", Document{{"ProductID", "a"}}}, {"AANickName", "Ann"}}));
    ALLOWED(Merge(ann, receipts, {{"5678", Document{{"ProductID", "b"}}}, {"AANickName", "Anna"}}));
    REFUSED(Merge(ann, receipts, {{"1234", Document{{"ProductID", "c"}}}}));
    REFUSED(Merge(ann, receipts, {{"1234", DeleteField}}));
    REFUSED(Remove(ann, receipts));
    AsOperator(receipts, {{"old", Document{{"ProductID", std::string(2'000'000, 'x')}}}});
    REFUSED(Merge(ann, receipts, {{"new", Document{{"ProductID", "a"}}}})) << "would fill the disk";
}

TEST_F(AccessRulesTest, OversizedWritesAreRefused)
{
    const DocumentReference device{"2User", ann.id + "DeviceID"};
    ALLOWED(Merge(ann, GetUser(ann), {{"Shop", Document{{"x", std::string(200'000, 'x')}}}}));
    REFUSED(Merge(ann, GetUser(ann), {{"Shop", Document{{"x", std::string(3'000'000, 'x')}}}}));
    REFUSED(Merge(ann, GetUser(ann), {{"Quest", Document{{"x", std::string(200'000, 'x')}}}}))
        << "also in several steps";
    REFUSED(Merge(ann, GetUser(ann), {{"Shop", Document{{std::string(40'000, '\1'), 1}}}}))
        << "each is stored as six bytes";
    REFUSED(Merge(ann, device, {{"DeviceID", std::string(10'000, 'x')}}));
    Document hollow;
    for (int i = 0; i < 300; ++i)
        hollow.Set(std::to_string(i), Document());
    REFUSED(Merge(ann, device, {{"DeviceID", hollow}})) << "empty fields take space, too";
    Document manyFields;
    for (int i = 0; i < 200; ++i)
        manyFields.Set("F" + std::to_string(i), i);
    REFUSED(Merge(ann, GetUser(ann), manyFields));
    REFUSED(Write(ann, [&](DocumentTransaction& documents) {
        for (const ServerType server : EnumMembers<ServerType>())
            documents.Merge({OfServer(Collections::User, server), ann.id}, {{"x", 1}});
    }));
    // A query returns 20 documents at most.
    AsOperator([](DocumentTransaction& documents) {
        for (int i = 0; i < 50; ++i)
            documents.Merge({"4Arena", "somebody" + std::to_string(i)}, {{"2Rating", 5.0}});
    });
    world.Read(ann.session, [](DocumentReader& documents) {
        EXPECT_EQ(documents.Query(DocumentQuery("4Arena", "2Rating").Above(0)).size(), 20u);
        EXPECT_EQ(documents.Query(DocumentQuery("4Arena", "2Rating").Above(0).Limit(5)).size(), 5u);
        EXPECT_THROW(documents.Query(DocumentQuery("2User", "AAUserData.StageBest")), AccessDenied);
        const auto guilds = DocumentQuery("7Guild", "GuildData.EmptyMemberCount").HighestBy("GuildData.RefreshTime");
        EXPECT_NO_THROW(documents.Query(DocumentQuery(guilds).AtLeast(1)));
        EXPECT_THROW(documents.Query(DocumentQuery(guilds).AtLeast(1e15)), AccessDenied) << "no guild ends the search";
    });
}

// Players whose data from earlier versions is too large can still play, and reduce it.
TEST_F(AccessRulesTest, OversizedDocumentsCanOnlyShrink)
{
    Document heroes;
    for (int hero = 0; hero < 900; ++hero)
        heroes.Set(std::to_string(hero), Document{{std::string(1000, 'x'), 1}});
    AsOperator(GetUser(ann), {{"Char", heroes}, {"Shop", Document{{"x", 10}}}});
    ALLOWED(Merge(ann, GetUser(ann), {{"Shop", Document{{"x", 11}}}}));
    REFUSED(Merge(ann, GetUser(ann), {{"Shop", Document{{"x", 100}}}}));
    ALLOWED(Merge(ann, GetUser(ann), {{"Char", Document{{"0", DeleteField}}}}));
    REFUSED(Merge(ann, GetUser(ann), {{"Char", Document{{"0", heroes.GetMap("0")}}}}));
}

// Refusals are messages for developers.
TEST_F(AccessRulesTest, RefusalsNameFieldAndLimit)
{
    const std::string longName = "a\nb" + std::string(50'000, 'x');
    struct Case
    {
        DocumentReference document;
        Document fields;
        const char* field;
        const char* limit;
    };
    const Case cases[] = {
        {GetUser(ann), {{"AAUserData", Document{{"NickName", std::string(50, 'x')}}}}, "\"AAUserData.NickName\"", "36"},
        {GetUser(ann), {{"Shop", Document{{"x", std::string(400'000, 'x')}}}}, "2User", "300000"},
        {{"4Arena", ann.id},
         {{"Char", Document{{"0", Document{{"Level", -1}}}}}},
         "\"Char.0.Level\"",
         "0 to 2147483647"},
        {{"4Arena", ann.id}, {{"Char", Document{{longName, 1}}}}, "\"Char.a?bxxx", "a map of"},
        {{"4Arena", ann.id}, {{"1NickName", "Bob"}}, "\"1NickName\"", "\"AAUserData.NickName\""},
        {{"4Arena", ann.id}, {{longName, 1}}, "\"a?bxxx", "2Rating"},
        {{longName, ann.id}, {{"x", 1}}, "a?bxxx", "unknown collection"},
    };
    for (const Case& test : cases) {
        const std::string refusal = Merge(ann, test.document, test.fields);
        EXPECT_NE(refusal.find(test.field), std::string::npos) << refusal;
        EXPECT_NE(refusal.find(test.limit), std::string::npos) << refusal;
        EXPECT_LT(refusal.size(), 300u);
        EXPECT_EQ(refusal.find('\n'), std::string::npos);
    }
}

// --- nicknames ---

TEST_F(AccessRulesTest, InvalidAndTakenNickNamesAreRefused)
{
    AsOperator({"3NickName", "somebody"}, {{"NickName", "oldtimer"}}); // by an older game
    struct Case
    {
        const char* name;
        bool bAllowed;
    };
    const Case cases[] = {
        {"größe", true},
        {"月夜の灯", true},
        {"", false},
        {"x", false},
        {"ThirteenChars", false},
        {"[GM] Eve", false},
        {"[gm]", false},
        {"two words", false},
        {"a\u200B"
         "bc",
         false},                 // an invisible letter
        {"\u3164\u3164", false}, // two that are letters, and invisible all the same
        {"AmberFern", false},    // reserved
        {"АmberFern", false},    // and what looks like it: a Cyrillic A
        {"Bob", false},          // taken
        {"BOB", false},
        {"Воb", false},    // Cyrillic
        {"Ｂｏｂ", false}, // of full width
        {"Oldtimer", false},
        {"ann\xFF", false},
    };
    for (const Case& test : cases) {
        SCOPED_TRACE(test.name);
        EXPECT_EQ(Name(eve, test.name) == "", test.bAllowed);
    }
    ALLOWED(Name(bob, "Billy"));
    REFUSED(Name(eve, "BiIIy")) << "with capitals that look like it";
    ALLOWED(Name(bob, "\uD55C\uAE00"));
    REFUSED(Name(eve, "\u1112\u1161\u11AB\u1100\u1173\u11AF")) << "the same Korean name, composed otherwise";
    ALLOWED(Name(bob, "Bobby"));
    ALLOWED(Name(bob, "BOBBY")) << "the own name with other capitals";
    REFUSED(Merge(eve, {"3NickName", bob.id}, MakeNickNameClaim(bob.id, "Robert")));
    REFUSED(Remove(bob, {"3NickName", bob.id})) << "the name is still in use";
}

TEST_F(AccessRulesTest, NickNameMustMatchItsClaim)
{
    const auto nameData = [](const char* name) { return Document{{"AAUserData", Document{{"NickName", name}}}}; };
    REFUSED(Merge(eve, GetUser(eve), nameData("Ann")));
    REFUSED(Merge(eve, GetUser(eve), nameData("[GM] Eve")));
    REFUSED(Merge(eve, {"3NickName", eve.id}, MakeNickNameClaim(eve.id, "Eve")))
        << "claimed, but not in the player's document";
    Document unlike = MakeNickNameClaim(eve.id, "Eve");
    unlike.Set("Look", "somebody else");
    REFUSED(Write(eve, [&](DocumentTransaction& documents) {
        documents.Merge({"3NickName", eve.id}, unlike);
        documents.Merge(GetUser(eve), nameData("Eve"));
    }));
    ALLOWED(Merge(eve, GetUser(eve), nameData("No Name")));

    // Names that earlier versions accepted stay valid.
    AsOperator([&](DocumentTransaction& documents) {
        documents.Merge({"3NickName", eve.id}, {{"NickName", "[old] eve"}});
        documents.Merge(GetUser(eve), nameData("[Old] Eve"));
    });
    ALLOWED(Merge(eve, GetUser(eve), {{"AAUserData", Document{{"Level", 7}}}}));
    ALLOWED(Merge(eve, {"4Arena", eve.id}, {{"1NickName", "[Old] Eve"}}));
}

// --- arenas ---

TEST_F(AccessRulesTest, RatingsRiseOnlyByMatches)
{
    const auto save = [&](const char* arena, double rating, int tickets) {
        return Merge(ann, GetUser(ann),
                     {{"Dungeon", Document{{arena, Document{{"VN0", rating}, {"Ticket_Used", tickets}}}}}});
    };
    struct Case
    {
        const char* what;
        double rating;
        int tickets; // used in all
        bool bAllowed;
    };
    const Case cases[] = {
        {"won", 60, 1, true},
        {"won without a match", 80, 1, false},
        {"won too much", 121, 2, false},
        {"three matches whose saves came late", 200, 4, true},
        {"abandoned", 165, 4, true},
        {"a thousand matches at once", 60'000, 1004, false},
        {"more tickets than a player can have", 60'000, std::numeric_limits<int>::max(), false},
    };
    for (const char* arena : {"ARENA", "ARENA_GLOBAL"})
        for (const Case& test : cases)
            EXPECT_EQ(save(arena, test.rating, test.tickets) == "", test.bAllowed) << test.what;
    ALLOWED(Remove(ann, GetUser(ann)));
    REFUSED(save("ARENA", 5000, 0)) << "replaces the document";
}

TEST_F(AccessRulesTest, ArenaTeamMustMatchItsOwner)
{
    AsOperator(GetUser(ann),
               {{"Dungeon", Document{{"ARENA", Document{{"VN0", 70.0}}}, {"ARENA_GLOBAL", Document{{"VN0", 90.0}}}}}});
    const Document hero{{"ID", 40001}, {"Stat", Document{{"ATTACK", 5.0}}}};
    struct Case
    {
        const char* what;
        Document fields;
        bool bAllowed;
    };
    const Case cases[] = {
        {"a match", {{"1NickName", "Ann"}, {"2Rating", 70.0}, {"AAUID", ann.id}}, true},
        {"a party", {{"Char", Document{{"0", hero}}}}, true},
        {"another rating", {{"2Rating", 7000.0}}, false},
        {"another name", {{"1NickName", "Bob"}}, false},
        {"another id", {{"AAUID", bob.id}}, false},
        {"a text for a hero", {{"Char", Document{{"0", "hello"}}}}, false},
        {"something else", {{"x", 1}}, false},
    };
    for (const Case& test : cases) {
        REFUSED(Merge(eve, {"4Arena", ann.id}, test.fields)) << test.what;
        EXPECT_EQ(Merge(ann, {"4Arena", ann.id}, test.fields) == "", test.bAllowed) << test.what;
    }
    ALLOWED(Merge(ann, {"4ArenaGlobal", ann.id + "_KOR1"}, {{"2Rating", 90.0}}));
    REFUSED(Merge(ann, {"4ArenaGlobal", ann.id}, {{"2Rating", 90.0}})) << "a second one";
    REFUSED(Merge(ann, {"4ArenaGlobal", ann.id + "_KOR9"}, {{"3EquipPetID", 0}}));
    REFUSED(Merge(ann, {"4ArenaGlobal2", ann.id + "_KOR1"}, {{"2Rating", 90.0}})) << "in another group of servers";
    const auto addParty = [&](int number) {
        const Document party{{"0", Document{{std::string(90'000, 'x'), 1}}}};
        return Merge(ann, {"4Arena", ann.id}, {{"Char" + std::to_string(number), party}});
    };
    ALLOWED(addParty(0));
    REFUSED(addParty(1)) << "each search for opponents reads all of them";
    ALLOWED(Remove(ann, {"4Arena", ann.id}));
}

} // namespace
} // namespace lantern
