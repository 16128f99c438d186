// How a session ends: after a long absence, by a restart, and by the window's close button.
#include "core/GameDate.h"
#include "core/GameOptions.h"
#include "engine/device/Clock.h"
#include "engine/device/Device.h"
#include "engine/draw/Window.h"
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"
#include "features/growth/GrowStatData.h"
#include "features/social/ChatData.h"
#include "GameFixture.h"
#include "player/PlayerProfile.h"
#include "player/UserStateFlags.h"
#include "ui/MainScreen.h"
#include "ui/messages/UIPopupConfirm.h"

namespace lantern {
namespace {

class GameManagerTest : public GameFixture
{
protected:
    void SetUp() override
    {
        GameFixture::SetUp();
        RunFor(4); // so that no absence of the last test goes on
    }
    void LeaveFor(double seconds)
    {
        GameManager::Instance().OnPause(true);
        Clock::Get().Advance(seconds);
        GameManager::Instance().OnPause(false);
    }
    // With some progress: beginners get no offline reward.
    void SignInAsStarter()
    {
        SignInAsGuest();
        LoadPlayer(Player(), ReadProgress("starter"));
        Player().ClearOfflineTime();
    }
    // Signs in again. Returns the absence that is rewarded then; 0 for none.
    std::int64_t GetOfflineSeconds()
    {
        SignInAsGuest();
        return Player().GetTimeStamp() > 0 ? GameUtil::GetServerTimeSeconds() - Player().GetTimeStamp() : 0;
    }
};

TEST_F(GameManagerTest, AnAbsenceOfMoreThanAnHourEndsTheGame)
{
    SignInAsGuest();
    LeaveFor(3599.5);
    EXPECT_TRUE(Player().IsLoaded());
    EXPECT_EQ(Opened<UIPopupConfirm>(), nullptr);
    LeaveFor(3600.5);
    RunFor(1);
    EXPECT_FALSE(Player().IsLoaded());
    ASSERT_NE(Opened<UIPopupConfirm>(), nullptr);
    EXPECT_FALSE(Application::Get().IsQuitting());
    Opened<UIPopupConfirm>()->OnClickEsc();
    EXPECT_TRUE(Application::Get().IsQuitting());
}

TEST_F(GameManagerTest, ARestartLeavesNothingOfTheSession)
{
    bool bWentOn = false;
    const auto wait = [&]() -> Task<> {
        co_await Delay(1);
        bWentOn = true;
    };
    wait().Forget();
    UIManager::Instance().ShowBlockNetwork(true, NetworkOpKind::SetUser);
    GameOptions::Instance().SetSleep(true);
    GameManager::Instance().RestartWithMessage(NetworkErrorKind::DBSetUser);
    EXPECT_FALSE(UIManager::Instance().CheckBlockType(NetworkOpKind::SetUser));
    EXPECT_FALSE(GameOptions::Instance().IsSleep());
    Opened<UIPopupConfirm>()->OnClickEsc(); // its one button
    EXPECT_EQ(GameManager::Instance().GetGameScene(), GameScene::TITLE);
    RunFor(2);
    EXPECT_FALSE(bWentOn);
}

// Automatic matches must neither spend the tickets of the next player nor end for the previous one.
TEST_F(GameManagerTest, EachPlayerHasOwnSettings)
{
    SignInAsGuest();
    const std::string user = Player().Profile().GetUserId();
    const auto enter = [&](ServerType server) { Await(Cloud().LoadPlayerAsync(user, LoginType::GUEST, server)); };
    GameOptions& options = GameOptions::Instance();
    options.SetBgmVolume(0.3f);
    options.SetArenaAuto(true);
    Player().GrowStats().SetStep(GrowTabType::ENCHANT, GrowStepType::HUNDRED);
    Player().StateFlags().SetBossRetryCount(3);

    enter(ServerType::KOR2);
    EXPECT_FLOAT_EQ(options.GetBgmVolume(), 0.3f);
    EXPECT_FALSE(options.GetArenaAuto());
    EXPECT_EQ(Player().GrowStats().GetStep(GrowTabType::ENCHANT), GrowStepType::ONE);
    EXPECT_EQ(Player().StateFlags().GetBossRetryCount(), 0);

    enter(ServerType::GLO2);
    EXPECT_TRUE(options.GetArenaAuto());
    EXPECT_EQ(Player().GrowStats().GetStep(GrowTabType::ENCHANT), GrowStepType::HUNDRED);
}

// Otherwise an update would start automatic matches that the player has switched off.
TEST_F(GameManagerTest, FirstPlayerKeepsTheDeviceSettingsOfEarlierVersions)
{
    SignInAsGuest();
    const std::string user = Player().Profile().GetUserId();
    const auto enter = [&](ServerType server) { Await(Cloud().LoadPlayerAsync(user, LoginType::GUEST, server)); };
    Preferences::Get().Write("OptionEventDungeonAuto", false);
    Preferences::Get().Write("GrowGold", ToInt(GrowStepType::HUNDRED));
    enter(ServerType::GLO2);
    EXPECT_FALSE(GameOptions::Instance().GetEventDungeonAuto());
    EXPECT_EQ(Player().GrowStats().GetStep(GrowTabType::ENCHANT), GrowStepType::HUNDRED);
    enter(ServerType::KOR2);
    EXPECT_TRUE(GameOptions::Instance().GetEventDungeonAuto());
    EXPECT_EQ(Player().GrowStats().GetStep(GrowTabType::ENCHANT), GrowStepType::ONE);
}

TEST_F(GameManagerTest, OfflineNoticeIsShownWhileOffline)
{
    const auto isSaid = [] {
        const SceneObject* text = Scene::Get().Find("UIRoot/PopupParent/UIConnectNetwork");
        return text && text->IsActive();
    };
    SetInternetReachable(false);
    RunFor(0.1);
    EXPECT_TRUE(isSaid());
    SetInternetReachable(true);
    RunFor(0.1);
    EXPECT_FALSE(isSaid());
}

TEST_F(GameManagerTest, LobbyRespectsTheSafeArea)
{
    const auto findTop = [] { return Scene::Get().Find("UIRoot/UIParent/UILobby/TopInfo")->GetWorldPosition().y; };
    RunFor(0.1);
    const float top = findTop();
    Window::Get().SetSafeInsets(40, 0);
    RunFor(0.1);
    EXPECT_FLOAT_EQ(findTop(), top - 40 / Window::Get().GetView().scale);
    Window::Get().SetSafeInsets(0, 0);
}

TEST_F(GameManagerTest, TheCloseButtonSavesFirst)
{
    SignInAsGuest();
    Player().Profile().SetGoods(GoodsType::CRYSTAL, 4711);
    Application::Get().RequestClose();
    RunFor(1);
    EXPECT_TRUE(Application::Get().IsQuitting());

    Cloud().Reset();
    SignInAsGuest();
    EXPECT_EQ(Player().Profile().GetGoods(GoodsType::CRYSTAL), 4711);
}

// An open write transaction on the world blocks the store.
TEST_F(GameManagerTest, ClosingDuringAnOutageAsksFirst)
{
    SignInAsGuest();
    Player().Profile().SetGoods(GoodsType::CRYSTAL, 4711);
    const auto isSaid = [] { return Scene::Get().Find("UIRoot/PopupParent/UIConnectNetwork") != nullptr; };
    DuringOutage([&] {
        EXPECT_FALSE(isSaid());
        Application::Get().RequestClose();
        RunWithoutStore(5);
        EXPECT_TRUE(isSaid());
        ASSERT_NE(Opened<UIPopupConfirm>(), nullptr);
        EXPECT_NE(Opened<UIPopupConfirm>()->Find<Text>("Message").GetText().find("1 min"), std::string::npos);
        Opened<UIPopupConfirm>()->OnClickEsc(); // cancels closing
        Cloud().SaveAsync().Forget();
        RunWithoutStore(61);
        EXPECT_FALSE(UIManager::Instance().IsBlocked()) << "the game goes on";
        EXPECT_TRUE(Player().IsLoaded());
    });
    RunFor(1);
    EXPECT_FALSE(isSaid());
    Cloud().Reset();
    SignInAsGuest();
    EXPECT_EQ(Player().Profile().GetGoods(GoodsType::CRYSTAL), 4711);
}

// For example on a slow connection.
TEST_F(GameManagerTest, ClosingThatAskedEndsTheGameOnceItIsSaved)
{
    SignInAsGuest();
    DuringOutage([&] {
        Application::Get().RequestClose();
        RunWithoutStore(5);
        ASSERT_NE(Opened<UIPopupConfirm>(), nullptr);
        EXPECT_FALSE(Application::Get().IsQuitting());
    });
    RunFor(1);
    EXPECT_TRUE(Application::Get().IsQuitting());
}

TEST_F(GameManagerTest, ChangingLanguageKeepsProgress)
{
    SignInAsGuest();
    Player().Profile().SetGoods(GoodsType::CRYSTAL, 4711);
    UIManager::Instance().OpenScreen(PopupId::UIPopupLanguage);
    UIManager::Instance()
        .GetOpenPopup(PopupId::UIPopupLanguage)
        ->Find<Button>("Scroll View/Viewport/Content/Btn (1)")
        .OnClick();
    Opened<UIPopupConfirm>()->Find<Button>("YesNo/BtnYes").OnClick();
    RunFor(1);
    EXPECT_EQ(GameManager::Instance().GetGameScene(), GameScene::TITLE);
    SignInAsGuest();
    EXPECT_EQ(Player().Profile().GetGoods(GoodsType::CRYSTAL), 4711);
}

TEST_F(GameManagerTest, ClosingKeepsTheUnclaimedOfflineReward)
{
    SignInAsStarter();
    Cloud().Reset();
    Clock::Get().Advance(7200);
    ASSERT_GE(GetOfflineSeconds(), 7200);
    Application::Get().RequestClose();
    RunFor(1);
    EXPECT_TRUE(Application::Get().IsQuitting());

    Cloud().Reset();
    EXPECT_GE(GetOfflineSeconds(), 7200);
}

TEST_F(GameManagerTest, AnAbsenceThatEndsTheGameIsRewarded)
{
    SignInAsStarter();
    LeaveFor(7200);
    RunFor(1);
    EXPECT_FALSE(Player().IsLoaded());
    EXPECT_GE(GetOfflineSeconds(), 7200);
}

// Some machines wake every hour to check their battery.
TEST_F(GameManagerTest, AnAbsenceGoesOnWhenTheMachineWakesForAMoment)
{
    SignInAsStarter();
    LeaveFor(3500);
    RunFor(5);
    LeaveFor(3500);
    RunFor(1);
    EXPECT_TRUE(Player().IsLoaded());
    LeaveFor(3500);
    RunFor(1);
    EXPECT_FALSE(Player().IsLoaded());
    EXPECT_GE(GetOfflineSeconds(), 7000);
}

// For example because the network isn't back yet.
TEST_F(GameManagerTest, AnAbsenceEndsTheGameOnlyOnceItIsSaved)
{
    for (const bool bTriesAgain : {true, false}) {
        SignInAsStarter();
        Player().Profile().SetGoods(GoodsType::CRYSTAL, 4711);
        RunFor(10); // the party fights
        const double gold = Player().Profile().GetGoods(GoodsType::GOLD);
        DuringOutage([&] {
            LeaveFor(7200);
            RunWithoutStore(31);
            ASSERT_NE(Opened<UIPopupConfirm>(), nullptr);
            RunWithoutStore(60);
            EXPECT_TRUE(Player().IsLoaded());
            EXPECT_EQ(Player().Profile().GetGoods(GoodsType::GOLD), gold) << "the next start rewards this time";
            if (bTriesAgain)
                Opened<UIPopupConfirm>()->OnClickEsc();
        });
        RunFor(1);
        EXPECT_FALSE(Player().IsLoaded());
        EXPECT_GE(GetOfflineSeconds(), 7200);
        EXPECT_GE(Player().Profile().GetGoods(GoodsType::CRYSTAL), 4711);
    }
}

TEST_F(GameManagerTest, TheCloseButtonWorksWhileAnAbsenceEndsTheGame)
{
    SignInAsStarter();
    LeaveFor(7200);
    RunWithoutStore(0.1); // begins to save
    Application::Get().RequestClose();
    RunFor(1);
    EXPECT_TRUE(Application::Get().IsQuitting());
}

// Tags in other players' messages are plain text.
TEST_F(GameManagerTest, TagsInChatDontFormatTheLobbyLine)
{
    const Text* line =
        FindChild(UIManager::Instance().GetLobby()->GetObject(), "BottomInfo/Root/Chat/Line/Text").GetComponent<Text>();
    const auto measure = [&](const char* words) {
        Player().Chat().ClearChannel(ChatChannelType::WORLD);
        Player().Chat().ApplyMessages(ChatChannelType::WORLD,
                                      {{"100:Haneul", Document{{"P", 40001}, {"L", 3}, {"S", words}}}});
        return line->GetTextSize();
    };
    const Vec2 plain = measure("Hello");
    const Vec2 tagged = measure("<size=90>Hello");
    EXPECT_GT(tagged.x, plain.x);
    EXPECT_EQ(tagged.y, plain.y);
}

} // namespace
} // namespace lantern
