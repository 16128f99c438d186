// How much an account can store on all game servers together.
#include "engine/documents/DocumentJson.h"
#include "RulesFixture.h"

#include <thread>

namespace lantern {
namespace {

class AccountSizeTest : public RulesTest
{
protected:
    struct Write
    {
        DocumentReference document;
        Document fields;
    };
    // Nearly as much as each document may have.
    static std::vector<Write> MakeLargeWrites(const std::string& user, ServerType server)
    {
        Document receipts;
        for (int purchase = 0; purchase < 60; ++purchase)
            for (int field = 0; field < 10; ++field)
                receipts.Map(std::to_string(purchase)).Set(std::to_string(field), std::string(200, 'x'));
        const Document team{{"Char", Document{{"0", Document{{std::string(90'000, 'x'), 1}}}}}};
        return {{{OfServer(Collections::User, server), user}, {{"Shop", std::string(290'000, 'x')}}},
                {{OfServer(Collections::User, server), user + "ReceiptID"}, receipts},
                {{OfServer(Collections::Arena, server), user}, team},
                {{OfGroup(Collections::ArenaGlobal, server), user + "_" + std::string(EnumName(server))}, team}};
    }

    // Writes all that is accepted, on all servers at the same time.
    void Fill(const Player& player)
    {
        std::vector<std::jthread> clients;
        for (const ServerType server : EnumMembers<ServerType>())
            clients.emplace_back([&player, server, file = file] {
                DatabaseWorld world(file, MakeWorldWithoutBots());
                for (const Write& write : MakeLargeWrites(player.id, server))
                    try {
                        world.Write(
                            player.session,
                            [&](DocumentTransaction& documents) { documents.Merge(write.document, write.fields); },
                            Durability::ProcessEnd);
                    } catch (const AccessDenied&) {
                    }
            });
    }

    size_t CountStoredBytes(const Player& player)
    {
        size_t bytes = 0;
        AsOperator([&](DocumentTransaction& documents) {
            for (const ServerType server : EnumMembers<ServerType>())
                for (const Write& write : MakeLargeWrites(player.id, server))
                    bytes += CountBytes(documents.Get(write.document).data);
        });
        return bytes;
    }
};

TEST_F(AccountSizeTest, SpaceOfAllServersGrowsWithAge)
{
    Fill(eve);
    const size_t first = CountStoredBytes(eve);
    EXPECT_GT(first, 500'000u);
    EXPECT_LE(first, 820'000u); // an account's age is known to a day
    REFUSED(Merge(eve, {"2User_KOR2", eve.id}, {{"Quest", std::string(290'000, 'x')}}));
    ALLOWED(Merge(bob, {"2User_KOR2", bob.id}, {{"Quest", std::string(290'000, 'x')}})) << "another account";

    LetPass(std::chrono::days(20));
    Fill(eve);
    EXPECT_GT(CountStoredBytes(eve), first + 90'000);
    EXPECT_LE(CountStoredBytes(eve), 1'220'000u);
}

TEST_F(AccountSizeTest, FullAccountCanStillSave)
{
    AsOperator(GetUser(ann), {{"Shop", std::string(900'000, 'x')}});
    const DocumentReference other{"2User_KOR2", ann.id};
    ALLOWED(Merge(ann, other, {{"Quest", std::string(500, 'x')}}));
    REFUSED(Merge(ann, other, {{"Quest", std::string(5'000, 'x')}}));
    ALLOWED(Merge(ann, GetUser(ann), {{"Shop", std::string(200'000, 'x')}}));
    ALLOWED(Merge(ann, other, {{"Quest", std::string(5'000, 'x')}}));
}

// Many small steps would otherwise never be measured.
TEST_F(AccountSizeTest, SmallFieldsCountTowardsLimit)
{
    AsOperator(GetUser(ann), {{"Shop", std::string(830'000, 'x')}});
    const DocumentReference other{"2User_KOR2", ann.id};
    std::string refusal;
    for (int field = 0; field < 100 && refusal.empty(); ++field)
        refusal = Merge(ann, other, {{std::to_string(field), 1}});
    REFUSED(refusal);
}

} // namespace
} // namespace lantern
