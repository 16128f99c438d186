// A world that an earlier version of the game made opens as it was: documents, what finds them, accounts and sessions.
#include "engine/device/Crypto.h"
#include "engine/documents/AccountRegister.h"
#include "engine/documents/DatabaseWorld.h"
#include "engine/documents/Sqlite.h"
#include "StoreFixture.h"

namespace lantern {
namespace {

constexpr const char* FirstDocuments = R"(
    CREATE TABLE document(id INTEGER PRIMARY KEY AUTOINCREMENT, collection TEXT NOT NULL, name TEXT NOT NULL,
                          version INTEGER NOT NULL DEFAULT 1, UNIQUE (collection, name));
    CREATE TABLE field(document INTEGER NOT NULL, name TEXT NOT NULL, value TEXT NOT NULL,
                       PRIMARY KEY (document, name));
    CREATE TABLE lookup(document INTEGER NOT NULL, path TEXT NOT NULL, collection TEXT NOT NULL, value NOT NULL,
                        PRIMARY KEY (document, path)) WITHOUT ROWID;
    CREATE INDEX lookup_value ON lookup(collection, path, value);
    INSERT INTO document VALUES (7, 'Name', 'a', 3), (9, 'Name', 'b', 1);
    INSERT INTO field VALUES (7, 'Name', '"bob"'), (9, 'Rating', '1500');
    INSERT INTO lookup VALUES (7, 'Name', 'Name', 'bob'), (9, 'Rating', 'Name', 1500);
    PRAGMA user_version = 1;
)";
constexpr const char* FirstAccounts = R"(
    CREATE TABLE access(kind INTEGER NOT NULL, subject TEXT NOT NULL, user TEXT NOT NULL,
                        PRIMARY KEY (kind, subject)) WITHOUT ROWID;
    CREATE TABLE session(id INTEGER PRIMARY KEY AUTOINCREMENT, token TEXT NOT NULL UNIQUE, user TEXT NOT NULL);
    CREATE TABLE identity(token TEXT NOT NULL PRIMARY KEY, subject TEXT NOT NULL, expires INTEGER NOT NULL) WITHOUT ROWID;
)";

class EarlierWorld : public testing::TestWithParam<bool>
{
};

TEST_P(EarlierWorld, OpensAsItWas)
{
    const bool hasAccounts = GetParam();
    const TestFolder folder;
    {
        Sqlite first(folder.path / "first.db");
        first.RunScript(FirstDocuments);
        if (hasAccounts) {
            first.RunScript(FirstAccounts);
            first.Run("INSERT INTO access VALUES (0, ?, 'somebody')", ToHex(Sha256("secret")));
            first.Run("INSERT INTO session(token, user) VALUES (?, 'somebody')", ToHex(Sha256("token")));
        }
    }
    const WorldDefinition world{
        .indexes = {{"Name", "Name"}, {"Name", "Rating"}},
        .rules = std::make_shared<OpenRules>(),
        .initialize = [](DocumentTransaction&) { FAIL() << "an existing world was initialised again"; }};
    for (int time = 0; time < 2; ++time) { // the second finds it up to date
        DatabaseWorld file(folder.path / "first.db", world);
        file.Read("", [](DocumentReader& documents) {
            EXPECT_EQ(documents.Query(DocumentQuery("Name", "Name").Equals("bob")).at(0).id, "a");
            EXPECT_EQ(documents.Query(DocumentQuery("Name", "Rating").Above(1000)).at(0).id, "b");
            EXPECT_EQ(documents.Get({"Name", "a"}).data, (Document{{"Name", "bob"}}));
        });
        file.UseAccounts([&](AccountRegister& accounts) {
            EXPECT_EQ(accounts.FindUser("token"), hasAccounts ? "somebody" : "");
            if (const auto session = accounts.SignIn({CredentialKind::Guest, "secret"}); hasAccounts)
                EXPECT_EQ(session->userId, "somebody");
        });
    }
}

INSTANTIATE_TEST_SUITE_P(WithAndWithoutAccounts, EarlierWorld, testing::Bool());

} // namespace
} // namespace lantern
