/*
 * Tests guest, platform and browser sign-in, linking, the end of sessions and the key files.
 * OwnerOnly refuses to read documents with another id, so reading a user's document shows that
 * this user is signed in. Each Game joins a store, accounts and a platform: games of one test
 * share the world in its folder, while the profile name decides which local keys they find. Tests
 * that move the shared clock put it back at their end.
 */
#include "engine/services/Accounts.h"

#include "../documents/TestStore.h"
#include "engine/device/Clock.h"
#include "engine/device/Paths.h"
#include "engine/documents/AccountRegister.h"
#include "engine/documents/AccountTables.h"
#include "engine/documents/DatabaseWorld.h"
#include "engine/services/GamesPlatform.h"

namespace lantern {
namespace {

// A user can read only the document with the user's own id, which shows who is signed in.
class OwnerOnly : public DocumentRules
{
    Refusal CheckRead(const AccessContext& context, const DocumentReference& document, Document&) const override
    {
        // An empty Refusal permits the read, and a text refuses it.
        return context.user == document.id ? Refusal() : "not yours";
    }
    Refusal CheckWrite(const AccessContext&, std::span<const DocumentChange>) const override { return {}; }
};

class AccountsTest : public testing::Test
{
protected:
    // One installation of the game, or one run of it.
    struct Game
    {
        Game(const TestFolder& folder, const char* profile)
            : store(folder.path / "world.db", {.rules = std::make_shared<OwnerOnly>()}),
              accounts(store, folder.path / profile),
              platform(store, folder.path / profile)
        {
        }

        // Authenticates anew on each call, because an identity token is good for one sign-in only.
        AccountResult SignInToPlatform()
        {
            EXPECT_TRUE(Finish(platform.Authenticate()));
            return Finish(accounts.SignIn({CredentialKind::Platform, platform.GetSignInToken()}));
        }
        // Only AccessDenied counts as "no". Other exceptions leave the method, so a session that
        // has ended isn't mistaken for a wrong user.
        bool WorksFor(const std::string& user)
        {
            auto read = store.Get({"User", user});
            RunFramesUntil([&] { return read.IsDone(); });
            try {
                read.Result();
                return true;
            } catch (const AccessDenied&) {
                return false;
            }
        }

        // Has to stay the first member: accounts and platform are constructed with it, and members
        // are created in this order and destroyed in reverse.
        TestStore store;
        Accounts accounts;
        GamesPlatform platform;
    };

    TestFolder folder;
};

TEST_F(AccountsTest, GuestStaysTheSameUntilSignedOut)
{
    std::string guest;
    {
        Game client(folder, "one");
        EXPECT_EQ(Finish(client.accounts.Resume()).outcome, AccountOutcome::Failed);
        guest = Finish(client.accounts.SignInAsGuest()).userId;
        EXPECT_TRUE(IsUserId(guest));
        EXPECT_TRUE(client.WorksFor(guest));
    }
    // Stands for a restart. The first Game is destroyed at the end of its block, so only what was
    // stored in the profile and the world can bring the guest back, and nobody is signed in until
    // Resume.
    Game client(folder, "one");
    EXPECT_FALSE(client.WorksFor(guest)) << "not before signing in";
    EXPECT_EQ(Finish(client.accounts.Resume()).userId, guest);
    EXPECT_TRUE(client.WorksFor(guest));
    EXPECT_EQ(Finish(client.accounts.SignInAsGuest()).userId, guest);

    Game other(folder, "two");
    EXPECT_NE(Finish(other.accounts.SignInAsGuest()).userId, guest);

    // Signing out gives the guest up for good on this profile: Resume finds nothing, and the next
    // guest gets a new id.
    client.accounts.SignOut();
    EXPECT_FALSE(client.WorksFor(guest));
    EXPECT_EQ(Finish(client.accounts.Resume()).outcome, AccountOutcome::Failed);
    EXPECT_NE(Finish(client.accounts.SignInAsGuest()).userId, guest);
}

TEST_F(AccountsTest, PlatformAccountIsFoundAgainAfterSigningOut)
{
    Game client(folder, "one");
    const std::string user = client.SignInToPlatform().userId;
    client.accounts.SignOut();
    // Leaves both services, so that the same id has to be found through the platform account and
    // not through a session that is still open.
    client.platform.SignOut();
    EXPECT_FALSE(client.platform.IsAuthenticated());
    EXPECT_EQ(client.SignInToPlatform().userId, user);
}

TEST_F(AccountsTest, ReusedOrExpiredIdentityTokenIsRefused)
{
    Game client(folder, "one");
    ASSERT_TRUE(Finish(client.platform.Authenticate()));
    const Credential credential{CredentialKind::Platform, client.platform.GetSignInToken()};
    // The first sign-in uses the token up, so the identical credential fails right after it.
    EXPECT_EQ(Finish(client.accounts.SignIn(credential)).outcome, AccountOutcome::Succeeded);
    EXPECT_EQ(Finish(client.accounts.SignIn(credential)).outcome, AccountOutcome::Failed);
    EXPECT_EQ(Finish(client.accounts.SignIn({CredentialKind::Platform, ""})).outcome, AccountOutcome::Failed);

    ASSERT_TRUE(Finish(client.platform.Authenticate()));
    const UtcTime now = Clock::Get().GetUtcNow();
    // The token's age counts from Authenticate, so fetching it after the clock has moved on by an
    // hour still gives an expired one.
    Clock::Get().SetUtcNow(now + std::chrono::hours(1));
    EXPECT_EQ(Finish(client.accounts.SignIn({CredentialKind::Platform, client.platform.GetSignInToken()})).outcome,
              AccountOutcome::Failed);
    Clock::Get().SetUtcNow(now);
}

TEST_F(AccountsTest, LinkedCredentialsAreLimited)
{
    Game client(folder, "one");
    const std::string user = Finish(client.accounts.SignInAsGuest()).userId;
    const auto link = [&](int secret) {
        return Finish(client.accounts.Link({CredentialKind::Guest, std::to_string(secret)})).outcome;
    };
    // Links the secrets "0", "1" and so on until one is refused. The test doesn't fix the limit,
    // only that it is at least 3 and below 100; the bound of 100 also ends the loop if nothing is
    // ever refused.
    int linked = 0;
    while (linked < 100 && link(linked) == AccountOutcome::Succeeded)
        ++linked;
    EXPECT_GE(linked, 3);
    EXPECT_LT(linked, 100);
    // The limit has been reached here, so this can succeed only because repeating a link adds no
    // credential.
    EXPECT_EQ(link(0), AccountOutcome::Succeeded) << "it is known already";
    EXPECT_EQ(Finish(client.accounts.SignIn({CredentialKind::Guest, "0"})).userId, user);
}

TEST_F(AccountsTest, LinkingKeepsTheUser)
{
    Game client(folder, "one");
    const std::string guest = Finish(client.accounts.SignInAsGuest()).userId;
    ASSERT_TRUE(Finish(client.platform.Authenticate()));
    EXPECT_EQ(Finish(client.accounts.Link({CredentialKind::Platform, client.platform.GetSignInToken()})).userId, guest);
    client.accounts.SignOut();
    // The platform account had no user of its own before the link, so it now leads to the former
    // guest.
    EXPECT_EQ(client.SignInToPlatform().userId, guest);

    client.accounts.SignOut();
    // The platform account already belongs to the first guest, so a second guest can't take it
    // over.
    const std::string newGuest = Finish(client.accounts.SignInAsGuest()).userId;
    ASSERT_TRUE(Finish(client.platform.Authenticate()));
    EXPECT_EQ(Finish(client.accounts.Link({CredentialKind::Platform, client.platform.GetSignInToken()})).outcome,
              AccountOutcome::BelongsToAnother);
    EXPECT_TRUE(client.WorksFor(newGuest)) << "a failed link leaves the guest signed in";
}

TEST_F(AccountsTest, BrowserSignInWorksOnceWithItsNonce)
{
    Game client(folder, "one");
    // Stores a result as the browser's side of the sign-in does: under the hash of the nonce, with
    // an empty subject for a refusal. The game later asks with the nonce itself.
    const auto keep = [&](const char* nonce, const char* subject) {
        DatabaseWorld(folder.path / "world.db", {}).StoreWebSignInResult(ToHex(Sha256(nonce)), subject, "access token");
    };
    const auto find = [&](const char* nonce) {
        // Shared with the callback, which holds its own copy of the pointer, so the result exists
        // for as long as either side needs it.
        auto result = std::make_shared<WebSignInResult>();
        Finish(client.store.UseAccounts(
            [=](AccountRegister& accounts) { *result = accounts.FindWebSignInResult(nonce); }));
        return *result;
    };
    const auto signIn = [&](const char* nonce) {
        return Finish(client.accounts.SignIn({CredentialKind::Apple, nonce})).userId;
    };
    EXPECT_EQ(find("first").state, WebSignInResult::Waiting);
    keep("first", "somebody");
    keep("first", "somebody else"); // too late
    keep("second", "somebody");
    keep("third", "");
    EXPECT_EQ(find("first").state, WebSignInResult::Succeeded);
    EXPECT_EQ(find("first").accessToken, "access token");
    EXPECT_EQ(find("third").state, WebSignInResult::Refused);

    const std::string user = signIn("first");
    EXPECT_TRUE(IsUserId(user));
    EXPECT_EQ(signIn("first"), "") << "a result counts once";
    // Both nonces were stored for "somebody", so they lead to one user. If the late "somebody
    // else" had replaced the first result, the ids would differ.
    EXPECT_EQ(signIn("second"), user);
    EXPECT_EQ(signIn("third"), "");
    // The nonce is hashed for the search, so the stored hash, given as a nonce, is hashed once
    // more and matches nothing.
    EXPECT_EQ(signIn(ToHex(Sha256("second")).c_str()), "") << "the hash is known to others";
}

TEST_F(AccountsTest, SecretsAreReadableByTheirOwnerOnlyAndNotInTheWorld)
{
    using std::filesystem::perms;
    if (GetTestDatabase())
        GTEST_SKIP() << "looks into the world's file";
    Game client(folder, "one");
    // Signs in both ways, so that the guest, session and platform keys checked below all exist.
    Finish(client.accounts.SignInAsGuest());
    client.SignInToPlatform();
    // SQLite keeps recent changes in the -wal file until they are moved into the database, so a
    // key could be in either one.
    const std::string world = *ReadFile(folder.path / "world.db") + *ReadFile(folder.path / "world.db-wal");
    for (const char* name : {"guest.key", "session.key", "platform.key"}) {
        const auto file = folder.path / "one" / name;
        EXPECT_EQ(std::filesystem::status(file).permissions(), perms::owner_read | perms::owner_write) << name;
        EXPECT_EQ(world.find(*ReadFile(file)), std::string::npos) << name;
    }
}

TEST_F(AccountsTest, SessionsEndAMonthAfterTheirLastUse)
{
    const UtcTime start = Clock::Get().GetUtcNow();
    const auto waitUntil = [&](int day) { Clock::Get().SetUtcNow(start + std::chrono::days(day)); };
    Game client(folder, "one");
    const std::string user = Finish(client.accounts.SignInAsGuest()).userId;
    // The write on day 29 extends the session, which is why it still works on day 58, long after a
    // month from the sign-in.
    waitUntil(29);
    Finish(client.store.Merge({"User", user}, {{"Gold", 1}}));
    waitUntil(58);
    EXPECT_TRUE(client.WorksFor(user));
    // Day 60 is 31 days after the write but only two after the read on day 58, so this also shows
    // that the read didn't extend the session.
    waitUntil(60);
    EXPECT_THROW(Finish(client.store.Get({"User", user})), SessionOver);
    EXPECT_EQ(Finish(client.accounts.Resume()).outcome, AccountOutcome::Failed);
    // The guest's key outlives the session, so signing in again finds the same user.
    EXPECT_EQ(Finish(client.accounts.SignInAsGuest()).userId, user);
    EXPECT_TRUE(client.WorksFor(user));
    Clock::Get().SetUtcNow(start);
}

TEST_F(AccountsTest, OperatorsEndAllSessionsOfAPlayer)
{
    Game client(folder, "one");
    Game other(folder, "other");
    const std::string user = Finish(client.accounts.SignInAsGuest()).userId;
    const std::string friendly = Finish(other.accounts.SignInAsGuest()).userId;
    // Goes to the database directly, past the client's store, which learns of the end only with
    // its next request. The second player shows that other sessions are left alone.
    AccountTables(*OpenSql(folder.path / "world.db"), {}).EndSessions(user);
    EXPECT_THROW(Finish(client.store.Get({"User", user})), SessionOver);
    EXPECT_TRUE(other.WorksFor(friendly));
}

} // namespace
} // namespace lantern
