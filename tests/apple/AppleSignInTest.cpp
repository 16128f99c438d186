// The whole way of a sign-in with Apple: game, browser, Apple, the world's service, and back.
#include "../core/OwnPort.h"
#include "cloud/AppleService.h"
#include "cloud/GameWorld.h"
#include "engine/device/Device.h"
#include "engine/device/Paths.h"
#include "engine/documents/Sql.h"
#include "engine/documents/WorldFile.h"
#include "engine/services/Accounts.h"
#include "engine/services/WebSignIn.h"
#include "net/RemoteWorld.h"
#include "net/WorldHost.h"
#include "PlayedApple.h"
#include "tables/TableManager.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

namespace lantern {
namespace {

class AppleSignInTest : public testing::Test
{
protected:
    // What an operator writes into a file, and the service that reads it.
    AppleSignInTest()
    {
        MakeLocalCertificate(folder.path / "service.pem", folder.path / "service.key");
        const int port = FindOwnPort();
        ReplaceFile(folder.path / "apple.json",
                    nlohmann::json{{"ClientId", "lantern"},
                                   {"TeamId", "team"},
                                   {"KeyId", "key"},
                                   {"KeyFile", "service.key"},
                                   {"ReturnAddress", fmt::format("https://127.0.0.1:{}/apple", port)},
                                   {"Port", port},
                                   {"Provider", apple.GetAddress()},
                                   {"Authorities", apple.GetAuthorities().string()}}
                        .dump());
        settings.certificate = folder.path / "service.pem";
        settings.key = folder.path / "service.key";
        service = std::make_unique<AppleService>(
            ReadAppleSettings(folder.path / "apple.json"), settings.certificate, settings.key,
            [this](const std::string& nonceHash, const std::string& subject, const std::string& accessToken) {
                WorldFile(settings.place, settings.world).KeepConsent(nonceHash, subject, accessToken);
            });
        settings.getWebPage = [this](const std::string& nonceHash) { return service->GetPage(nonceHash); };
        settings.takeBackConsent = [this](const std::string& accessToken) { service->TakeBack(accessToken); };
        host = std::make_unique<WorldHost>(settings);
        SetLinkOpener([this](const std::string& page) { shown = apple.Visit(page); });
    }

    struct Game
    {
        explicit Game(const AppleSignInTest& test)
            : store([address = WorldAddress{"127.0.0.1", test.host->GetPort(), KeepOwnCertificate(test.folder.path)}](
                        WorldContact& contact) { return OpenRemoteWorld(address, contact); }),
              accounts(store, test.folder.path / "game"),
              web(store, test.folder.path / "game")
        {
        }
        // The user's id, or which step said no.
        std::string SignIn(const std::string& nonce)
        {
            if (!Finish(web.Authorize(nonce)))
                return "not authorised";
            const AccountResult result = Finish(accounts.SignIn({CredentialKind::Apple, nonce}));
            return result.outcome == AccountOutcome::Succeeded ? result.userId : "refused";
        }
        DocumentStore store;
        Accounts accounts;
        WebSignIn web;
    };

    const TestFolder folder;
    PlayedApple apple{folder.path};
    ServiceSettings settings{.place = folder.path / "world.db",
                             .world = {.rules = std::make_shared<OpenRules>()},
                             .listenAt = "127.0.0.1",
                             .workers = 2,
                             .callsPerSecond = 0,
                             .signInsPerSecond = 0};
    std::unique_ptr<AppleService> service;
    std::unique_ptr<WorldHost> host;
    std::string shown; // by the browser
};

TEST_F(AppleSignInTest, LeadsThroughTheBrowserToTheSameAccount)
{
    Game game(*this);
    ASSERT_TRUE(Finish(game.web.IsOffered()));
    const std::string user = game.SignIn("one");
    EXPECT_TRUE(IsUserId(user)) << user;
    EXPECT_NE(shown.find("You are signed in"), std::string::npos) << shown;
    apple.keyId = "two"; // Apple has changed its keys
    EXPECT_EQ(game.SignIn("two"), user);

    game.accounts.SignOut();
    Finish(game.web.TakeBackConsent());
    EXPECT_EQ(apple.revoked, std::set<std::string>{"access 7"});
}

TEST_F(AppleSignInTest, LetsNobodyInWithoutAValidToken)
{
    Game game(*this);
    const std::pair<const char*, std::function<void()>> cases[] = {
        {"the player refuses", [&] { apple.refuses = true; }},
        {"Apple is down", [&] { apple.isDown = true; }},
        {"a token of somebody else's page", [&] { apple.claims = {{"nonce", "another"}}; }},
        {"a token for another game", [&] { apple.claims = {{"aud", "another"}}; }},
        {"an old token", [&] { apple.claims = {{"exp", TokenKey::Now() - 1}}; }},
        {"a token that names nobody", [&] { apple.claims = {{"sub", ""}}; }},
    };
    for (const auto& [what, begin] : cases) {
        apple.refuses = apple.isDown = false;
        apple.claims = {};
        begin();
        EXPECT_EQ(game.SignIn(what), "not authorised") << what;
        EXPECT_NE(shown.find("Nobody was signed in"), std::string::npos) << shown;
    }
}

TEST_F(AppleSignInTest, AnAnswerCountsOnceAndOnlyForTheGameThatAsked)
{
    Game game(*this);
    EXPECT_TRUE(IsUserId(game.SignIn("nonce")));
    EXPECT_EQ(game.SignIn("nonce"), "not authorised") << "the same nonce again";
    // Somebody who has seen the page's address knows no more than the hash.
    const std::string hash = ToHex(Sha256("second"));
    ASSERT_TRUE(Finish(game.web.Authorize("second")));
    EXPECT_EQ(Finish(game.accounts.SignIn({CredentialKind::Apple, hash})).outcome, AccountOutcome::Failed);
}

TEST_F(AppleSignInTest, NothingIsKeptOfAPageThatTheServiceDidNotOpen)
{
    Game game(*this);
    std::string page = service->GetPage(ToHex(Sha256("foreign")));
    const size_t state = page.find("state=") + 6;
    page[state] = page[state] == '0' ? '1' : '0'; // somebody else's nonce, with our signature
    EXPECT_NE(apple.Visit(page).find("Nobody was signed in"), std::string::npos);
    const std::unique_ptr<Sql> sql = OpenSql(settings.place);
    SqlRows rows = sql->Select("SELECT count(*) FROM identity");
    ASSERT_TRUE(rows.Next());
    EXPECT_EQ(rows.GetInteger(0), 0);
}

TEST_F(AppleSignInTest, APageOfAnEarlierRunSignsNobodyIn)
{
    Game game(*this);
    SetLinkOpener([&](const std::string& page) {
        shown = page; // the player doesn't answer yet
        game.web.Cancel();
    });
    EXPECT_EQ(game.SignIn("cancelled"), "not authorised");

    ReplaceFile(folder.path / "game" / "page.key", "earlier"); // the game was closed while it waited
    apple.Visit(service->GetPage(ToHex(Sha256("earlier"))));
    Finish(game.web.CheckEarlierPage());
    EXPECT_FALSE(std::filesystem::exists(folder.path / "game" / "page.key"));
    EXPECT_NE(Finish(game.accounts.Resume()).outcome, AccountOutcome::Succeeded);
}

// The real game, with a script that taps, and its lines read for the page that it opens.
TEST_F(AppleSignInTest, ANewPlayerComesBackSignedIn)
{
    Tables().Load(LanguageType::ENG); // the rules ask them
    host.reset();
    settings.place = folder.path / "lanternroad.db";
    settings.world = MakeGameWorld();
    host = std::make_unique<WorldHost>(settings);
    const auto play = [&](const char* script) {
        ReplaceFile(folder.path / "script.txt", script);
        const std::string command = fmt::format(
            "ASAN_OPTIONS=detect_leaks=0 '{}' --headless --size 540x960 --script '{}' --profile '{}' --world {} 2>&1",
            LANTERNROAD_PROGRAM, (folder.path / "script.txt").string(), (folder.path / "player").string(),
            WorldAddress{"127.0.0.1", host->GetPort(), KeepOwnCertificate(folder.path)}.GetText());
        std::string said;
        FILE* game = popen(command.c_str(), "r");
        for (char line[4096]; std::fgets(line, sizeof(line), game);) {
            said += line;
            const std::string_view text(line);
            if (const size_t page = text.find("https://"); page != std::string_view::npos)
                apple.Visit(std::string(text.substr(page, text.find_last_not_of("\n") + 1 - page)));
        }
        EXPECT_EQ(pclose(game), 0) << said;
    };
    play(R"(tap UIPopupTerms/BtnOK
tap UIPopupServer/Scroll View/Viewport/Content/Item
wait 0.5
tap BtnSimpleApple
expect text confirm on the page
wait 60
expect shown UIPopupPrologue)");                   // the browser has its own time
    play("wait 20\nexpect shown UIPopupPrologue"); // by itself
}

} // namespace
} // namespace lantern
