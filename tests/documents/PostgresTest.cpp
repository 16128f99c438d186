// What only a database far away can do. Runs beside a server of its own: tests/with_postgres build/test/test_documents
#include "engine/documents/DatabaseWorld.h"
#include "StoreFixture.h"

namespace lantern {
namespace {

class PostgresTest : public testing::Test
{
protected:
    void SetUp() override
    {
        if (!GetTestDatabase())
            GTEST_SKIP() << "needs a PostgreSQL server";
        database.emplace(GetTestDatabase());
    }

    std::optional<Postgres> database;
};

TEST(PostgresAddressTest, UnescapedPasswordIsNotQuoted)
{
    for (const std::string password : {"12/secret", "x/secret", "x@secret", "x%secret"})
        try {
            Postgres("postgresql://lanternroad:" + password + "@127.0.0.1:1/lanternroad");
            ADD_FAILURE() << password;
        } catch (const StoreError& error) {
            EXPECT_EQ(std::string(error.what()).find("secret"), std::string::npos) << error.what();
            EXPECT_NE(std::string(error.what()).find("password"), std::string::npos) << error.what();
        }
}

TEST_F(PostgresTest, FailedQueryThrowsInsteadOfReturningNoRows)
{
    const auto getConnection = [&] {
        SqlRows rows = database->Select("SELECT pg_backend_pid()");
        return rows.Next() ? rows.GetInteger(0) : 0;
    };
    const int64_t connection = getConnection();
    const auto work = [&] {
        SqlRows wrong = database->Select("SELECT 1 / ?::int", 0), after = database->Select("SELECT 1");
        EXPECT_THROW(wrong.Next(), StoreError);
        EXPECT_THROW(after.Next(), StoreError);
    };
    EXPECT_THROW(database->Read(work), StoreError) << "the error of a query must not be lost";
    EXPECT_EQ(getConnection(), connection) << "the connection is still usable";
}

TEST_F(PostgresTest, NamesThatAreTooLongForItAreRefused)
{
    const TestFolder folder;
    std::string name;
    while (name.size() < 5000)
        name += ToHex(RandomBytes(32));
    DocumentDatabase world(folder.path / "world.db", {.indexes = {{"User", "Name"}}});
    for (const auto& [id, fields] : {std::pair{name, Document{{"A", 1}}}, {"a", {{name, 1}}}, {"a", {{"Name", name}}}})
        EXPECT_THROW(world.Write([&](DocumentTransaction& documents) { documents.Merge({"User", id}, fields); }),
                     AccessDenied);
}

TEST_F(PostgresTest, OnlyMaintainingProcessReportsMaintenance)
{
    const TestFolder folder;
    const WorldDefinition rules{.maintenance = {[](DocumentReader&, UtcTime) { return MaintenanceSteps(); }}};
    DatabaseWorld first(folder.path / "world.db", rules), second(folder.path / "world.db", rules);
    const auto isTended = [](DatabaseWorld& world) {
        world.Maintain();
        return world.GetLastMaintenance() != UtcTime();
    };
    ASSERT_TRUE(RunFramesUntil([&] { return isTended(first); }));
    EXPECT_FALSE(isTended(second));
    database->Run("SELECT pg_terminate_backend(pid) FROM pg_locks WHERE locktype = 'advisory'");
    ASSERT_TRUE(RunFramesUntil([&] { return isTended(second); }));
    const UtcTime begin = Clock::Get().GetUtcNow();
    Clock::Get().SetUtcNow(begin + std::chrono::hours(1));
    EXPECT_TRUE(RunFramesUntil([&] {
        try {
            return !isTended(first);
        } catch (const ConnectionLost&) {
            return false;
        }
    }));
    Clock::Get().SetUtcNow(begin);
}

TEST_F(PostgresTest, WriteIsRepeatedAfterBrokenConnection)
{
    int attempts = 0;
    int64_t answer = 0;
    database->Write(
        [&] {
            if (++attempts == 1)
                database->Run("SELECT pg_terminate_backend(pg_backend_pid())");
            SqlRows rows = database->Select("SELECT 7");
            answer = rows.Next() ? rows.GetInteger(0) : 0;
        },
        Durability::ProcessEnd);
    EXPECT_EQ(attempts, 2);
    EXPECT_EQ(answer, 7);
}

} // namespace
} // namespace lantern
