// How much one call of a remote client can make the world read.
#include "engine/device/Log.h"
#include "engine/documents/DatabaseWorld.h"
#include "engine/documents/Sqlite.h"
#include "StoreFixture.h"

namespace lantern {
namespace {

class ReadLimitTest : public testing::Test
{
protected:
    ReadLimitTest()
    {
        const auto signIn = [&](AccountRegister& accounts) {
            session = accounts.SignIn({CredentialKind::Guest, "secret"})->token;
        };
        world.UseAccounts(signIn);
        const auto fill = [&](DocumentTransaction& documents) {
            for (const DocumentReference& document : {Full, Other})
                for (int i = 0; i < 10; ++i)
                    documents.Merge(document, {{"F" + std::to_string(i), std::string(1000, 'a')}, {"Size", 10}});
        };
        world.Write(session, fill, Durability::ProcessEnd);
    }

    const DocumentReference Full{"User", "full"}, Other{"User", "other"};
    const TestFolder folder;
    const std::filesystem::path file = folder.path / "kept.db";
    DatabaseWorld world{file, {.indexes = {{"User", "Size"}}, .rules = std::make_shared<OpenRules>()}};
    std::string session;
};

TEST_F(ReadLimitTest, IsBounded)
{
    const struct
    {
        const char* what;
        size_t bytes; // that it has to read
        std::function<void(DocumentReader&)> read;
    } cases[] = {
        {"one", 10'000, [&](DocumentReader& documents) { documents.Get(Full); }},
        {"one field", 1000, [&](DocumentReader& documents) { documents.Get(Full, {"F1"}); }},
        {"several", 20'000, [&](DocumentReader& documents) { documents.GetAll({Full, Other}); }},
        {"one after the other", 20'000, [&](DocumentReader& documents) { documents.Get(Full), documents.Get(Other); }},
        {"one that is named often", 330'000,
         [&](DocumentReader& documents) { documents.GetAll(std::vector<DocumentReference>(33, Full)); }},
        {"a search", 20'000,
         [&](DocumentReader& documents) { documents.Query(DocumentQuery("User", "Size").Above(0)); }},
    };
    for (const auto& [what, bytes, read] : cases) {
        SCOPED_TRACE(what);
        const auto write = [&](DocumentTransaction& documents) {
            documents.Merge(Full, {{"Size", 11}});
            read(documents);
        };
        EXPECT_THROW(world.Read(session, read, bytes - 1), AccessDenied);
        EXPECT_THROW(world.Write(session, write, Durability::ProcessEnd, {.maxBytesRead = bytes - 1}, {}),
                     AccessDenied);
        world.Read(session, read, bytes + bytes / 4); // they have names, too
    }
    world.Read(session, [&](DocumentReader& documents) { EXPECT_EQ(documents.Get(Full).data.Get("Size", 0l), 10); });
}

// Reading a corrupt field writes to the log, which shows when it is read.
TEST_F(ReadLimitTest, PrefetchesBeforeLockingDatabase)
{
    Sqlite elsewhere(file);
    elsewhere.RunScript("UPDATE field SET value = '{' WHERE name = 'F1'; PRAGMA busy_timeout = 0");
    int notes = 0;
    SetLogSink([&](const std::string&) {
        ++notes;
        EXPECT_NO_THROW(elsewhere.Write([] {}, Durability::ProcessEnd)) << "others can write meanwhile";
    });
    const auto write = [&](DocumentTransaction& documents) {
        for (int i = 0; i < 20; ++i)
            documents.Merge(Full, {{"F1", i}, {"F2", i}});
    };
    world.Write(session, write, Durability::ProcessEnd,
                {.written = {Full}, .fields = {"F2", "F1"}, .maxBytesRead = 1500}, IdempotencyKey{"game", 1});
    EXPECT_EQ(notes, 1);
    SetLogSink({});
    world.Read(session, [&](DocumentReader& documents) { EXPECT_EQ(documents.Get(Full).data.Get("F1", 0l), 19); });
}

} // namespace
} // namespace lantern
