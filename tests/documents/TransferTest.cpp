// Transfer of a world with all its players, for example to a larger database.
#include "engine/documents/DatabaseWorld.h"
#include "engine/documents/WorldTransfer.h"
#include "StoreFixture.h"

namespace lantern {
namespace {

TEST(WorldTransfer, TakesEverythingAlong)
{
    const WorldDefinition rules{.indexes = {{"Name", "Name"}, {"Name", "Rating"}},
                                .rules = std::make_shared<OpenRules>()};
    const TestFolder folder; // where the run of the tests has its worlds
    const std::filesystem::path small = folder.path / "small.db";
    const std::filesystem::path big = folder.path / "world.db";
    const Document document{{"Name", "밤길"}, {"Rating", 1.0 / 3}, {"Map", Document{{"a", Document{}}}}};
    const IdempotencyKey numbered{"game", 7};
    AccountRegister::Session session;
    {
        DatabaseWorld world(small, rules);
        world.UseAccounts(
            [&](AccountRegister& accounts) { session = *accounts.SignIn({CredentialKind::Guest, "secret"}); });
        EXPECT_TRUE(world.Write(
            session.token,
            [&](DocumentTransaction& documents) {
                documents.Merge({"Name", "a"}, document);
                documents.Merge({"Name", "b"}, {{"Rating", 5}});
            },
            Durability::ProcessEnd, {}, numbered));
    }
    {
        const std::unique_ptr<Sql> host = OpenSql(small);
        EXPECT_TRUE(host->TryLockMaintenance());
        EXPECT_THROW(TransferWorld(small, big), StoreError) << "what is written meanwhile would be lost";
    }
    EXPECT_THROW(TransferWorld(small, big, [] { throw StoreError("its certificate can't be read"); }), StoreError);
    TransferWorld(small, big);
    EXPECT_THROW(TransferWorld(small, big), StoreError) << "nothing is written over another world";
    EXPECT_THROW(TransferWorld(folder.path / "none.db", small), StoreError);

    DatabaseWorld world(big, rules);
    world.UseAccounts([&](AccountRegister& accounts) {
        EXPECT_EQ(accounts.FindUser(session.token), session.userId);
        EXPECT_EQ(accounts.SignIn({CredentialKind::Guest, "secret"})->userId, session.userId);
    });
    world.Write(
        session.token,
        [&](DocumentTransaction& documents) {
            EXPECT_EQ(documents.Get({"Name", "a"}).data, document);
            EXPECT_EQ(documents.Query(DocumentQuery("Name", "Name").Equals("밤길")).size(), 1u);
            EXPECT_EQ(documents.Query(DocumentQuery("Name", "Rating").Above(0)).size(), 2u);
            documents.Merge({"Name", "new"}, {{"Name", "c"}}); // gets a key that is free
        },
        Durability::ProcessEnd);
    const auto fail = [](DocumentTransaction&) { ADD_FAILURE() << "written to the old database"; };
    EXPECT_FALSE(world.Write(session.token, fail, Durability::ProcessEnd, {}, numbered));
}

} // namespace
} // namespace lantern
