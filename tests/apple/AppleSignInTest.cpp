// The complete sign-in with Apple: client, browser, Apple, the world's service, and back.
#include "../core/FreePort.h"
#include "cloud/AppleService.h"
#include "cloud/WorldStore.h"
#include "engine/device/Device.h"
#include "engine/device/Log.h"
#include "engine/device/Paths.h"
#include "engine/documents/DatabaseWorld.h"
#include "engine/documents/Sql.h"
#include "engine/services/Accounts.h"
#include "engine/services/WebSignIn.h"
#include "engine/web/WebServer.h"
#include "FakeAppleServer.h"
#include "net/RemoteWorld.h"
#include "net/WorldHost.h"
#include "tables/TableManager.h"

#include <fmt/format.h>
#include <fstream>
#include <gtest/gtest.h>
#include <sys/stat.h>

namespace lantern {
namespace {

class AppleSignInTest : public testing::Test
{
protected:
    // What an operator writes into a file, and the service that reads it.
    AppleSignInTest()
    {
        MakeLocalCertificate(folder.path / "service.pem", folder.path / "service.key");
        const int port = FindFreePort();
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
        service = Start();
        settings.getWebPage = [this](const std::string& nonceHash, uint16_t port) {
            return service->GetSignInUrl(nonceHash, port);
        };
        settings.revokeConsent = [this](const std::string& accessToken) { service->RevokeConsent(accessToken); };
        host = std::make_unique<WorldHost>(settings);
        SetLinkOpener([this](const std::string& page) {
            shown = apple.Visit(page);
            shown += FakeAppleServer::GoOn(shown);
        });
    }

    std::unique_ptr<AppleService> Start() const
    {
        return std::make_unique<AppleService>(
            ReadAppleSettings(folder.path / "apple.json"), settings.certificate, settings.key,
            [this](const std::string& hashedProof, const std::string& subject, const std::string& accessToken) {
                DatabaseWorld(settings.worldFile, settings.world)
                    .StoreWebSignInResult(hashedProof, subject, accessToken);
            });
    }

    struct Game
    {
        explicit Game(const AppleSignInTest& test)
            : store([address = WorldAddress{"127.0.0.1", test.host->GetPort(),
                                            EnsureSelfSignedCertificate(test.folder.path)}](BackendStatus& status) {
                  return OpenRemoteWorld(address, status);
              }),
              accounts(store, test.folder.path / "game"),
              web(store, test.folder.path / "game")
        {
        }
        // The user's id, or which step said no.
        std::string SignIn(const std::string& nonce)
        {
            const auto credential = Finish(web.Authorize(nonce, {"Game", "Back to the game!"}));
            if (!credential)
                return "not authorised";
            const AccountResult result = Finish(accounts.SignIn(*credential));
            return result.outcome == AccountOutcome::Succeeded ? result.userId : "refused";
        }
        DocumentStore store;
        Accounts accounts;
        WebSignIn web;
    };

    const TestFolder folder;
    FakeAppleServer apple{folder.path};
    ServiceSettings settings{.worldFile = folder.path / "world.db",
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
    Game client(*this);
    ASSERT_TRUE(Finish(client.web.IsOffered()));
    const std::string user = client.SignIn("one");
    EXPECT_TRUE(IsUserId(user)) << user;
    EXPECT_NE(shown.find("Back to the game!"), std::string::npos) << shown;
    apple.keyId = "two"; // Apple has changed its keys
    EXPECT_EQ(client.SignIn("two"), user);
}

TEST_F(AppleSignInTest, AGuestsAccountOpensWithAppleOnceItIsLinked)
{
    Game client(*this);
    const std::string guest = Finish(client.accounts.SignInAsGuest()).userId;
    const auto credential = Finish(client.web.Authorize("one", {"Game", "Back to the game!"}));
    ASSERT_TRUE(credential);
    EXPECT_EQ(Finish(client.accounts.Link(*credential)).outcome, AccountOutcome::Succeeded);
    client.accounts.SignOut();
    EXPECT_EQ(client.SignIn("two"), guest);
}

TEST_F(AppleSignInTest, ConsentIsRevokedInBackground)
{
    std::mutex mutex;
    std::string problems;
    SetLogSink([&](const std::string& problem) {
        const std::lock_guard lock(mutex);
        problems += problem;
    });
    Game client(*this);
    ASSERT_TRUE(IsUserId(client.SignIn("nonce")));
    service->RevokeConsent("access 7"); // ignored: clients get access tokens only with our signature
    {
        const std::lock_guard silent(apple.silence);
        Finish(client.web.RevokeConsent());
        EXPECT_TRUE(Finish(client.web.IsOffered()));
        const std::lock_guard lock(mutex);
        EXPECT_EQ(problems, "") << "a sign-in waited until Apple was considered unreachable";
    }
    apple.WaitForRevoked("access 7");
    SetLogSink(nullptr);
}

TEST_F(AppleSignInTest, InvalidTokenIsRejected)
{
    Game client(*this);
    const std::pair<const char*, std::function<void()>> cases[] = {
        {"the player refuses", [&] { apple.refuses = true; }},
        {"Apple is down", [&] { apple.isDown = true; }},
        {"a token of another page", [&] { apple.claims = {{"nonce", "another"}}; }},
        {"a token for another game", [&] { apple.claims = {{"aud", "another"}}; }},
        {"an old token", [&] { apple.claims = {{"exp", TokenKey::Now() - 1}}; }},
        {"a token without a subject", [&] { apple.claims = {{"sub", ""}}; }},
    };
    for (const auto& [what, begin] : cases) {
        apple.refuses = apple.isDown = false;
        apple.claims = {};
        begin();
        EXPECT_EQ(client.SignIn(what), "not authorised") << what;
        EXPECT_NE(shown.find("Nobody was signed in"), std::string::npos) << shown;
    }
}

TEST_F(AppleSignInTest, CredentialWorksOnce)
{
    Game client(*this);
    const auto credential = Finish(client.web.Authorize("nonce", {"Game", "Back to the game!"}));
    ASSERT_TRUE(credential);
    EXPECT_EQ(Finish(client.accounts.SignIn(*credential)).outcome, AccountOutcome::Succeeded);
    EXPECT_EQ(Finish(client.accounts.SignIn(*credential)).outcome, AccountOutcome::Failed);
}

// An attacker sends the address of their own sign-in page to a player, who confirms on another machine.
TEST_F(AppleSignInTest, PageOfAnotherClientDoesntSignIn)
{
    Game stranger(*this);
    SetLinkOpener([&](const std::string& page) {
        shown = apple.Visit(page);
        stranger.web.Cancel(); // no answer will come
    });
    EXPECT_EQ(stranger.SignIn("nonce"), "not authorised");
    const size_t key = shown.find("value=\"") + 7;
    ASSERT_LT(key, shown.size()) << shown;
    const std::string hash = ToHex(Sha256("nonce"));
    for (const std::string& proof : {std::string("nonce"), std::string("nonce "), "nonce " + hash, hash,
                                     hash + " " + shown.substr(key, 64)}) // the last one lacks the nonce
        EXPECT_EQ(Finish(stranger.accounts.SignIn({CredentialKind::Apple, proof})).outcome, AccountOutcome::Failed)
            << proof;
    const std::string honest = "nonce " + shown.substr(key, 64);
    EXPECT_EQ(Finish(stranger.accounts.SignIn({CredentialKind::Apple, honest})).outcome, AccountOutcome::Succeeded);
}

// Without a limit, Apple would soon refuse all requests of this world.
TEST_F(AppleSignInTest, OneAddressAsksAppleOnlySoOften)
{
    constexpr int Many = 200;
    const std::string page = service->GetSignInUrl(ToHex(Sha256("nonce")), 1);
    int answers = 0;
    while (answers < Many && apple.Visit(page).find("goes on by itself") != std::string::npos)
        ++answers;
    EXPECT_GT(answers, 10);
    EXPECT_LT(answers, Many);
}

TEST_F(AppleSignInTest, SettingsThatCantHoldAreNamed)
{
    const std::filesystem::path file = folder.path / "apple.json";
    const nlohmann::json sound = nlohmann::json::parse(*ReadFile(file));
    const auto fail = [&](const char* name, const nlohmann::json& value) -> std::string {
        nlohmann::json settings = sound;
        settings[name] = value;
        ReplaceFile(file, settings.dump());
        try {
            const AppleService another(ReadAppleSettings(file), this->settings.certificate, this->settings.key, {});
        } catch (const StoreError& error) {
            return error.what();
        }
        return "";
    };
    for (const nlohmann::json& port : {nlohmann::json("8443"), nlohmann::json(), nlohmann::json(70000),
                                       nlohmann::json(0), nlohmann::json(-1), nlohmann::json(8443.5)})
        EXPECT_NE(fail("Port", port).find("\"Port\" must be a number"), std::string::npos) << port;
    EXPECT_NE(fail("KeyFile", "none.p8").find("none.p8 can't be read"), std::string::npos);
    EXPECT_NE(fail("KeyFile", "apple.json").find("apple.json: Not a private key"), std::string::npos);
}

TEST_F(AppleSignInTest, ListensOnlyWhereItShould)
{
    service.reset();
    AppleSettings apple = ReadAppleSettings(folder.path / "apple.json");
    apple.listenAt = "127.0.0.1";
    const AppleService first(apple, settings.certificate, settings.key, {});
    EXPECT_NO_THROW(WebServer({.listenAt = "127.0.0.2", .port = apple.port}, {}))
        << "the first one listens on 127.0.0.1 only";
}

TEST_F(AppleSignInTest, TheNextHostStartsBesideTheOldOne)
{
    auto next = Start();
    service = std::move(next); // the old one ends
    Game client(*this);
    EXPECT_TRUE(IsUserId(client.SignIn("one")));
}

TEST_F(AppleSignInTest, ClientWithoutCallbackPortIsToldToUpdate)
{
    const std::string page = service->GetSignInUrl(ToHex(Sha256("nonce")), 0);
    const auto read = [&] { return RequestWebBlocking({.url = page, .caFile = settings.certificate}).body; };
    EXPECT_NE(read().find("too old"), std::string::npos);
    const auto time = std::filesystem::last_write_time(settings.certificate);
    MakeLocalCertificate(settings.certificate, settings.key);
    std::filesystem::last_write_time(settings.certificate, time + std::chrono::hours(1));
    EXPECT_NE(read().find("too old"), std::string::npos) << "the page still shows the certificate from before";
}

TEST_F(AppleSignInTest, TamperedStateIsNotStored)
{
    Game client(*this);
    std::string page = service->GetSignInUrl(ToHex(Sha256("foreign")), 1);
    const size_t state = page.find("state=") + 6;
    page[state] = page[state] == '0' ? '1' : '0'; // another nonce, with our signature
    EXPECT_NE(apple.Visit(page).find("Nobody was signed in"), std::string::npos);
    const std::unique_ptr<Sql> sql = OpenSql(settings.worldFile);
    SqlRows rows = sql->Select("SELECT count(*) FROM identity");
    ASSERT_TRUE(rows.Next());
    EXPECT_EQ(rows.GetInteger(0), 0);
}

TEST_F(AppleSignInTest, PageOfAnEarlierRunDoesntSignIn)
{
    std::string page;
    {
        Game client(*this);
        SetLinkOpener([&](const std::string& opened) {
            page = opened; // the player doesn't answer yet
            client.web.Cancel();
        });
        EXPECT_EQ(client.SignIn("earlier"), "not authorised");
    }
    Game client(*this);
    EXPECT_EQ(FakeAppleServer::GoOn(apple.Visit(page)), "") << "a closed client still waits";
    EXPECT_NE(Finish(client.accounts.Resume()).outcome, AccountOutcome::Succeeded);
}

// Runs the real game with a script, and reads the address of the page from its output.
TEST_F(AppleSignInTest, ANewPlayerComesBackSignedIn)
{
    Tables().Load(LanguageType::ENG); // for the access rules
    host.reset();
    settings.worldFile = folder.path / "lanternroad.db";
    settings.world = MakeGameWorld();
    host = std::make_unique<WorldHost>(settings);
    const std::string script = folder.path / "script";
    ASSERT_EQ(mkfifo(script.c_str(), 0600), 0);
    const auto play = [&](const char* untilPage, const char* afterwards) {
        const std::string command = fmt::format(
            "'{}' --headless --size 540x960 --script - --profile '{}' --world {} <'{}' 2>&1", LANTERNROAD_PROGRAM,
            (folder.path / "player").string(),
            WorldAddress{"127.0.0.1", host->GetPort(), EnsureSelfSignedCertificate(folder.path)}.GetText(), script);
        std::string said;
        FILE* game = popen(command.c_str(), "r");
        std::ofstream lines(script);
        lines << untilPage << std::flush;
        for (char line[4096]; std::fgets(line, sizeof(line), game);) {
            said += line;
            const std::string_view text(line);
            const size_t page = text.find("https://");
            if (page == std::string_view::npos)
                continue;
            FakeAppleServer::GoOn(apple.Visit(std::string(text.substr(page, text.find_last_not_of("\n") + 1 - page))));
            lines << afterwards;
            lines.close();
        }
        EXPECT_EQ(pclose(game), 0) << said;
    };
    play(R"(tap UIPopupTerms/BtnOK
tap UIPopupServer/Scroll View/Viewport/Content/Item
wait 0.5
tap BtnSimpleApple
wait 1
expect text confirm on the page
)",
         "await shown UIPopupPrologue\n");
    play("await shown UIPopupPrologue\nquit\n", ""); // without a tap
}

} // namespace
} // namespace lantern
