// Not every write looks up whether the account is blocked. A blocked player can't write all the same.
#include "engine/documents/AccountTables.h"
#include "RulesFixture.h"

#include <thread>

namespace lantern {
namespace {

class BlockedAccountTest : public RulesTest
{
protected:
    Player SignIn()
    {
        Player player;
        world.UseAccounts([&](AccountRegister& accounts) {
            const auto session = accounts.SignIn({CredentialKind::Guest, "mallory"});
            player = {session->userId, session->token, "No Name"};
        });
        return player;
    }
    // Writes a document that operators don't touch.
    std::string WriteTeam(const Player& player)
    {
        return Merge(player, {"4Arena", player.id}, {{"3EquipPetID", ++m_pet}});
    }
    void Block(const Player& player) { AsOperator({"2User", player.id}, {{"Block", true}}); }

    // Runs during the first attempt of a transaction. SQLite has only one writer: there it runs right after.
    void Meanwhile(const std::function<void()>& work)
    {
        if (m_other)
            return;
        m_other.emplace(work);
        if (GetTestDatabase())
            m_other->join();
    }
    void FinishOther() { m_other.reset(); }

private:
    int m_pet = 40000;
    std::optional<std::jthread> m_other;
};

TEST_F(BlockedAccountTest, SignInDuringBlockCannotWrite)
{
    Player mallory = SignIn();
    AsOperator([&](DocumentTransaction& documents) {
        documents.Get(GetUser(mallory)); // from here on it sees the world as it is now
        Meanwhile([&] {
            mallory = SignIn();
            WriteTeam(mallory);
        });
        documents.Merge(GetUser(mallory), {{"Block", true}});
    });
    FinishOther();
    REFUSED(WriteTeam(mallory));
    REFUSED(WriteTeam(SignIn()));
    ALLOWED(WriteTeam(bob));
}

TEST_F(BlockedAccountTest, BlockDuringWriteStopsLaterWrites)
{
    const Player mallory = SignIn();
    Write(mallory, [&](DocumentTransaction& documents) {
        documents.Get({"4Arena", mallory.id});
        Meanwhile([&] { Block(mallory); });
        documents.Merge({"4Arena", mallory.id}, {{"3EquipPetID", 1}});
    });
    FinishOther();
    REFUSED(WriteTeam(mallory));
    AsOperator({"2User", mallory.id}, {{"Block", DeleteField}});
    ALLOWED(WriteTeam(mallory));
}

// As earlier versions of the operators' tool did it.
TEST_F(BlockedAccountTest, BlocksOfOlderToolsStillApply)
{
    const Player mallory = SignIn();
    ALLOWED(WriteTeam(mallory));
    WorldDefinition old = MakeWorldWithoutBots();
    old.accountBlockFields.clear();
    DocumentDatabase database(file, old);
    database.Write([&](DocumentTransaction& documents) {
        documents.Merge(GetUser(mallory), {{"Block", true}});
        AccountTables(database.GetSql(), old).EndSessions(mallory.id);
    });
    REFUSED(WriteTeam(mallory));
    const Player back = SignIn();
    REFUSED(Merge(back, GetUser(back), {{"Block", DeleteField}}));
    REFUSED(WriteTeam(back)) << "the client has read its document without the ban";
}

} // namespace
} // namespace lantern
