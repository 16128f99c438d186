// What operators can show between the title and the lobby, and the way there for new and returning players.
#include "app/title/UIPopupAccountDelete.h"
#include "app/title/UIPopupServer.h"
#include "app/title/UIPopupServerMaintenance.h"
#include "app/title/UIPopupTerms.h"
#include "cloud/Collections.h"
#include "cloud/WorldStore.h"
#include "core/GameOptions.h"
#include "core/TextId.h"
#include "engine/documents/DocumentDatabase.h"
#include "engine/documents/Sql.h"
#include "engine/documents/WorldBackups.h"
#include "engine/ui/InputField.h"
#include "engine/ui/PointerInput.h"
#include "features/growth/GrowStatData.h"
#include "GameFixture.h"
#include "player/PlayerProfile.h"
#include "ui/MainScreen.h"
#include "ui/messages/UIPopupConfirm.h"
#include "ui/SignIn.h"

#include <SDL.h>

namespace lantern {
namespace {

// Starts as a returning guest who accepted the terms and chose a server, which is enough to reach
// the lobby. Tests for other players overwrite these settings before they start the game.
class TitleTest : public GameFixture
{
protected:
    void SetUp() override
    {
        GameFixture::SetUp();
        GameOptions::Instance().SetTerms(true);
        SignIn::Instance().SaveLoginType(LoginType::GUEST);
        SignIn::Instance().SaveServer(ServerType::GLO2);
    }
    // Acts like a new launch on the same saved data, so a test can call it repeatedly to see what
    // an earlier session left behind. The three seconds leave time for the sign-in.
    void Start()
    {
        GameManager::Instance().ReStart();
        RunFor(3);
    }
    static void TapYes()
    {
        // A failed assertion only leaves this function, not the test that calls it.
        ASSERT_NE(Opened<UIPopupConfirm>(), nullptr);
        Opened<UIPopupConfirm>()->Find("YesNo/BtnYes").GetComponent<Button>()->OnClick();
    }
    // As the operators do.
    void Write(const DocumentReference& document, const Document& fields)
    {
        // Opens the world's file a second time, beside the running game, and only for this one
        // write.
        DocumentDatabase(folder / "world.db", MakeGameWorld()).Write([&](DocumentTransaction& documents) {
            documents.Merge(document, fields);
        });
    }
    // Holds the required game version and the notice of maintenance.
    const DocumentReference login{std::string(Collections::Login), "Data"};
};

TEST_F(TitleTest, KnownPlayerEntersTheLobbyWithoutATap)
{
    Start();
    EXPECT_TRUE(Player().IsLoaded());
    EXPECT_EQ(GameManager::Instance().GetGameScene(), GameScene::LOBBY);
}

// While a slow server answers, the player has time to open the list.
TEST_F(TitleTest, SignInWaitsWhileAServerIsChosen)
{
    // Not Start, which would let three seconds pass and finish the sign-in before the list is
    // open.
    GameManager::Instance().ReStart();
    Open<UIPopupServer>(ServerType::GLO2);
    RunFor(3);
    EXPECT_FALSE(Player().IsLoaded());
    // Closing the list without a choice lets the sign-in go on with the saved server.
    Opened<UIPopupServer>()->OnClickEsc();
    RunFor(3);
    EXPECT_TRUE(Player().IsLoaded());
}

// Only the device knows a guest account: the title has no button that leads back to it.
TEST_F(TitleTest, FailedGuestSignInCanBeRetried)
{
    // A directory in place of the file makes reading fail. It is gone before the tap on Yes, so
    // the second attempt can succeed.
    std::filesystem::create_directories(folder / "guest.key"); // can't be read
    Start();
    std::filesystem::remove(folder / "guest.key");
    TapYes();
    RunFor(3);
    EXPECT_TRUE(Player().IsLoaded());
}

TEST_F(TitleTest, GuestKeepsTheAccountAfterDeletingProgress)
{
    Start();
    const std::string user = Player().Profile().GetUserId();
    // Marks the old progress: the step has to be back at ONE after the deletion, while the user id
    // stays the same.
    Player().GrowStats().SetStep(GrowTabType::ENCHANT, GrowStepType::HUNDRED);
    auto& screen = *Open<UIPopupAccountDelete>();
    screen.Find<InputField>("InputField").SetText(Player().Profile().GetNickName());
    screen.Find<Button>("YesNo/BtnYes").OnClick();
    RunFor(1);
    // Answers the question that follows the deletion popup's own Yes button.
    TapYes();
    RunFor(1);
    Start();
    EXPECT_TRUE(Player().IsLoaded());
    EXPECT_EQ(Player().Profile().GetUserId(), user) << "progress on other servers would be lost";
    EXPECT_EQ(Player().GrowStats().GetStep(GrowTabType::ENCHANT), GrowStepType::ONE);
}

TEST_F(TitleTest, UnreadableWorldIsRestoredFromItsBackup)
{
    Start();
    const std::string user = Player().Profile().GetUserId();
    Cloud().Reset();
    // The backup has to be made while the file is still whole, and the world is closed before the
    // file is emptied below.
    WorldBackups(GetWorldFile()).Make();
    Cloud().Close();
    std::filesystem::resize_file(GetWorldFile(), 0);
    Cloud().Init(host);

    Start();
    // The start stops at a question instead of silently beginning a new world; only Yes brings the
    // backup in.
    EXPECT_FALSE(Player().IsLoaded());
    TapYes();
    RunFor(3);
    EXPECT_TRUE(Player().IsLoaded());
    EXPECT_EQ(Player().Profile().GetUserId(), user);
}

TEST_F(TitleTest, OlderGameSaysThatTheWorldIsNewer)
{
    Start();
    Cloud().Close();
    // Far above the version that the game knows, as if a later game had written the file. It is
    // changed while the world is closed, and opened again afterwards.
    OpenSql(GetWorldFile())->SetTableVersion(1000);
    Cloud().Init(host);
    Start();
    ASSERT_NE(Opened<UIPopupConfirm>(), nullptr);
    // Looks for one word only, so that the rest of the message can be reworded.
    EXPECT_NE(Opened<UIPopupConfirm>()->Find<Text>("Message").GetText().find("version"), std::string::npos);
}

TEST_F(TitleTest, RepeatedErrorOffersToQuit)
{
    // Unlike in FailedGuestSignInCanBeRetried, the directory stays, so the retry fails too and the
    // second message has to offer the way out.
    std::filesystem::create_directories(folder / "guest.key");
    Start();
    TapYes();
    RunFor(3);
    ASSERT_NE(Opened<UIPopupConfirm>(), nullptr);
    const Text& no = Opened<UIPopupConfirm>()->Find<Text>("YesNo/BtnNo/Image/Text");
    EXPECT_TRUE(no.GetObject().IsActive());
    EXPECT_EQ(no.GetText(), GetText(TextId::ButtonQuit));
}

TEST_F(TitleTest, AFirstPlayerIsAskedForTheTermsAndAServer)
{
    // Undoes what SetUp saved: no terms, no account and no server.
    GameOptions::Instance().SetTerms(false);
    SignIn::Instance().SaveLoginType(LoginType::NONE);
    SignIn::Instance().SaveServer(ServerType::NONE);
    SDL_setenv("LANG", "de_DE.UTF-8", 1); // where adverts require consent; newer SDLs don't notice a plain setenv
    Start();
    ASSERT_NE(Opened<UIPopupTerms>(), nullptr);
    Opened<UIPopupTerms>()->Find("BtnOK").GetComponent<Button>()->OnClick();
    RunFor(1);
    EXPECT_EQ(Opened<UIPopupTerms>(), nullptr);
    EXPECT_NE(Opened<UIPopupServer>(), nullptr);
    // The origin is the middle of the window. The consent form has to be what a tap there reaches,
    // above the list of servers that is open at the same time.
    const SceneObject* top = PointerInput::FindTarget({});
    EXPECT_TRUE(top && top->GetPath().find("UIConsentForm") != std::string::npos);
    // The environment belongs to the whole process and would otherwise affect later tests.
    SDL_setenv("LANG", "", 1);
    EXPECT_FALSE(Player().IsLoaded());
}

TEST_F(TitleTest, OtherAccountsCanBeUsedAfterABlock)
{
    SignIn::Instance().SaveLoginType(LoginType::GOOGLE);
    Start();
    // Needs the first start, since the user id is known only after it.
    Write({OfServer(Collections::User, ServerType::GLO2), Player().Profile().GetUserId()}, {{"Block", true}});
    Start();
    const SceneObject* notice = Scene::Get().Find("UIRoot/PopupParent/UIPopupBlockUser");
    ASSERT_TRUE(notice);
    notice->Find("BtnOK")->GetComponent<Button>()->OnClick();
    EXPECT_TRUE(Application::Get().IsQuitting());
    // The login type is still saved, yet the title has to show its buttons instead of running into
    // the block again.
    Start();
    EXPECT_TRUE(Scene::Get().Find("UIRoot/UIParent/UITitle/BtnGoogle")->IsActive());
}

TEST_F(TitleTest, PlayerIdIsCopiedUntilSignOut)
{
    Start();
    const auto copy = [] {
        // No time passes after the restart, so the title is still there and its button can be
        // tapped.
        GameManager::Instance().ReStart();
        UIManager::Instance().GetTitle()->Find<Button>("BtnPID").OnClick();
        return UIManager::Instance().GetMessageSystemActive(); // which says so
    };
    EXPECT_TRUE(copy());
    SignIn::Instance().SignOut();
    EXPECT_FALSE(copy()) << "it would be another player's";
}

// Nothing leads back to a guest account that was left.
TEST_F(TitleTest, GuestIsAskedBeforeSwitchingToAnAccountWithProgress)
{
    SignIn& signIn = SignIn::Instance();
    // Makes the second account known before the guest plays. The login type is then set back, so
    // that the next start uses the guest again.
    const std::string other = Await(signIn.SignInAsync(LoginType::GOOGLE));
    signIn.SaveLoginType(LoginType::GUEST);
    Start();
    const std::string guest = Player().Profile().GetUserId();
    // With equal ids, the comparisons below would prove nothing.
    ASSERT_NE(guest, other);

    Await(signIn.ChangeGuestToGoogle());
    ASSERT_NE(Opened<UIPopupConfirm>(), nullptr);
    // Counts as a refusal: the next start must still find the guest.
    Opened<UIPopupConfirm>()->OnClickEsc();
    Start();
    EXPECT_EQ(Player().Profile().GetUserId(), guest);

    Await(signIn.ChangeGuestToGoogle());
    TapYes();
    RunFor(3);
    EXPECT_EQ(Player().Profile().GetUserId(), other);
}

// After a visit to another world, the player found a beginner's progress on the server that was chosen there.
TEST_F(TitleTest, EachWorldKeepsItsSignInAndServer)
{
    SignIn& signIn = SignIn::Instance();
    Paths::Get().worldAddress = "lantern://127.0.0.1:7373/0123456789abcdef0123456789abcdef";
    // A world without a saved choice falls back to this one.
    EXPECT_EQ(signIn.GetSavedServer(), ServerType::GLO2) << "the usual one";
    signIn.SaveServer(ServerType::KOR2);
    signIn.SaveLoginType(LoginType::SIMPLE_APPLE);
    Paths::Get().worldAddress = "lantern://play.example.org"; // the same world, now with an official certificate
    EXPECT_EQ(signIn.GetSavedServer(), ServerType::KOR2);
    // An empty address means the player's own world, whose server and login type the visit must
    // have left alone.
    Paths::Get().worldAddress.clear();
    EXPECT_EQ(signIn.GetSavedServer(), ServerType::GLO2);
    EXPECT_EQ(signIn.GetSavedLoginType(), LoginType::GUEST);
}

TEST_F(TitleTest, OwnWorldStaysOpenWhenASharedOneNeedsANewerGame)
{
    Start();
    Paths::Get().worldAddress = "lantern://play.example.org";
    // Higher than the version of the game, which therefore refuses to enter.
    Write(login, {{"Google", "99.0.0"}});
    Start();
    EXPECT_FALSE(Player().IsLoaded());
    Write(login, {{"Google", "0.0.0"}}); // in this test, both are the same database
    TapYes();
    RunFor(3);
    EXPECT_TRUE(Player().IsLoaded());
    // Yes gives up the shared world, so the following starts use the own one.
    EXPECT_EQ(Paths::Get().worldAddress, "");
}

// Each step adds an obstacle without taking back the earlier ones. So the test also shows their
// rank: maintenance is announced although the player is banned, and the call for an update comes
// although there is maintenance.
TEST_F(TitleTest, MaintenanceOldVersionAndBanStopTheStart)
{
    Start();
    const std::string user = Player().Profile().GetUserId();
    const auto end = [] {
        EXPECT_FALSE(Player().IsLoaded());
        EXPECT_EQ(GameManager::Instance().GetGameScene(), GameScene::TITLE);
    };

    Write({OfServer(Collections::User, ServerType::GLO2), user}, {{"Block", true}});
    Start();
    end();
    EXPECT_TRUE(Scene::Get().Find("UIRoot/PopupParent/UIPopupBlockUser"));

    Write(login, {{"ServerBlock", Document{{"ServerMaintenance", ""}}}});
    Start();
    end();
    EXPECT_NE(Opened<UIPopupServerMaintenance>(), nullptr);

    Write(login, {{"Google", "99.0.0"}});
    Start();
    end();
    EXPECT_NE(Opened<UIPopupConfirm>(), nullptr); // calls for the update
}

} // namespace
} // namespace lantern
