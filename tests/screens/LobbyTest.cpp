// Rewards for offline time and for stages, and screens that open automatically.
#include "battle/AutoBoss.h"
#include "battle/BattleModeManager.h"
#include "battle/BattleObserver.h"
#include "core/constants/UnlockStages.h"
#include "engine/device/Clock.h"
#include "engine/ui/InputField.h"
#include "engine/ui/PointerInput.h"
#include "engine/ui/Slider.h"
#include "features/characters/CharacterCollection.h"
#include "features/characters/screens/UIPopupChar.h"
#include "features/characters/screens/UIPopupCharView.h"
#include "features/events/GuideProgress.h"
#include "features/lobby/screens/GuideTargets.h"
#include "features/lobby/screens/UIPopupOfflineReward.h"
#include "features/lobby/screens/UIPopupStageDrop.h"
#include "features/pets/PetCollection.h"
#include "GameFixture.h"
#include "player/PlayerProfile.h"
#include "player/StageDropProgress.h"
#include "ui/MainScreen.h"

#include <fmt/format.h>

namespace lantern {
namespace {

class LobbyTest : public GameFixture
{
protected:
    static double GetCrystals() { return Player().Profile().GetGoods(GoodsType::CRYSTAL); }
    static std::string Read(const View& screen, const char* path) { return screen.Find<Text>(path).GetText(); }
    static void Tap(const View& screen, const char* path) { screen.Find<Button>(path).OnClick(); }
};

TEST_F(LobbyTest, OfflineRewardIsCappedAtADayAndPaidOnce)
{
    struct Absence
    {
        int seconds;
        const char* time;
        const char* crystals;
        const char* clovers;
    };
    constexpr Absence absences[] = {
        {60, "1m", "3", "5"},
        {3725, "1h 02m", "232", "349"}, // 9312.5 kills count as 9313
        {86400, "24h 00m", "5,400", "8,100"},
        {2 * 86400, "24h 00m", "5,400", "8,100"},
    };
    const auto start = Clock::Get().GetUtcNow();
    for (const Absence& absence : absences) {
        Clock::Get().SetUtcNow(start + std::chrono::seconds(absence.seconds));
        const auto* screen = Open<UIPopupOfflineReward>();
        EXPECT_EQ(Read(*screen, "Time/TextTime"), absence.time);
        EXPECT_EQ(Read(*screen, "Item (3)/Text"), absence.crystals) << absence.seconds;
        EXPECT_EQ(Read(*screen, "Item (4)/Text"), absence.clovers) << absence.seconds;
    }

    const auto* screen = Opened<UIPopupOfflineReward>();
    const double before = GetCrystals();
    Tap(*screen, "BtnOk");
    Tap(*screen, "BtnOk");
    RunFor(1);
    EXPECT_EQ(GetCrystals(), before + 5400);
    EXPECT_EQ(Opened<UIPopupOfflineReward>(), nullptr);
}

TEST_F(LobbyTest, LobbyRefreshesAfterTheSleepScreen)
{
    AutoBoss(Player()).Toggle();
    const View& lobby = *UIManager::Instance().GetLobby();
    UIManager::Instance().OpenScreen(PopupId::UIPopupSleep);
    Player().Profile().SetLevel(35);
    AutoBoss(Player()).Toggle(); // a boss was too strong
    UIManager::Instance().GetOpenPopup(PopupId::UIPopupSleep)->OnClickEsc();
    EXPECT_EQ(Read(lobby, "TopInfo/Nickname/TextLevel"), "Lv.35");
    EXPECT_FALSE(lobby.Find("MiddleInfo/Common/StageAuto/On").IsActiveSelf());
}

TEST_F(LobbyTest, RewardsOfTheSleepScreenArentShownAfterwards)
{
    const View& lobby = *UIManager::Instance().GetLobby();
    UIManager::Instance().OpenScreen(PopupId::UIPopupSleep);
    BattleModeManager::Get().GetObserver().OnReward(GoodsType::TOTEM, 777);
    UIManager::Instance().GetOpenPopup(PopupId::UIPopupSleep)->OnClickEsc();
    RunFor(0.5);
    for (int line = 1; line <= 6; ++line)
        EXPECT_NE(Read(lobby, fmt::format("Reward/UILobbyRewardText{}/Text", line).c_str()), "+777");
}

// "Give Up" comes where "Boss" has been.
TEST_F(LobbyTest, RapidTapsOnBossDontGiveUp)
{
    const SceneObject& giveUp = UIManager::Instance().GetLobby()->Find("MiddleInfo/Common/GiveUp");
    const Vec2 position = giveUp.GetCanvasPosition();
    const auto isFighting = [] { return BattleModeManager::Get().GetBattleType() == BattleType::LOBBY_STAGE_BOSS; };
    Player().Profile().SetStage(Player().Profile().GetStage() + 20000); // so that the fight lasts
    RunFor(2);
    for (int tap = 0; tap < 8; ++tap) {
        GameFixture::Tap(position);
        RunFor(0.3);
        EXPECT_TRUE(isFighting()) << tap;
    }
    RunFor(1);
    EXPECT_TRUE(giveUp.IsActive());
    GameFixture::Tap(position);
    RunFor(2);
    EXPECT_FALSE(isFighting());
}

TEST_F(LobbyTest, CancelledPressRestoresTheButtonsScale)
{
    SceneObject& button = Open<UIPopupStageDrop>()->Find("Btn");
    RunFor(1);
    PointerInput::Get().Press(button.GetTransform().Apply({}));
    RunFor(1);
    EXPECT_LT(button.GetScale().x, 1);
    PointerInput::Get().CancelAll();
    RunFor(1);
    EXPECT_EQ(button.GetScale().x, 1);

    PointerInput::Get().Press(button.GetTransform().Apply({}));
    button.SetActive(false);
    RunFor(1);
    EXPECT_EQ(button.GetScale().x, 1) << "it has gone meanwhile";
}

TEST_F(LobbyTest, TheStageIsChosenUpToTheBestOne)
{
    Player().Profile().SetStageBest(1234);
    Player().Profile().SetStage(1000);
    const auto* screen = Open<UIPopupStageDrop>();
    const auto getChoice = [screen] { return Read(*screen, "InputField/Placeholder"); };
    const auto type = [screen](const char* digits) {
        auto& input = screen->Find<InputField>("InputField");
        input.OnClick();
        input.Type(digits);
        input.EndEdit();
    };
    EXPECT_EQ(getChoice(), "1000");
    screen->Find<Slider>("StageBar/Slider").SetValue(1);
    EXPECT_EQ(getChoice(), "1234");
    screen->Find<Slider>("StageBar/Slider").SetValue(0);
    EXPECT_EQ(getChoice(), "1");
    type("777"); // the slider counts in its own steps
    EXPECT_EQ(getChoice(), "777");
    type("99999999999999999999");
    EXPECT_EQ(getChoice(), "1234");

    type("0");
    Tap(*screen, "Btn");
    EXPECT_EQ(Player().Profile().GetStage(), 1000);
    type("500");
    Tap(*screen, "Btn");
    EXPECT_EQ(Player().Profile().GetStage(), 500);
}

TEST_F(LobbyTest, EveryHundredStagesPayOnceRoundOnesMore)
{
    struct Step
    {
        int index;
        int target;
        int crystals;
    };
    constexpr Step steps[] = {{0, 100, 1000}, {4, 500, 3000}, {14, 1500, 3000}, {9, 1000, 6000}};
    StageDropProgress& drop = Player().StageDrop();
    const auto* screen = Open<UIPopupStageDrop>();
    for (const Step& step : steps) {
        drop.SetIndex(step.index);
        EXPECT_EQ(drop.GetDropAmount(), step.crystals) << step.target;
        for (const int missing : {1, 0}) {
            Player().Profile().SetStageBest(step.target - missing);
            RunFor(1.1);
            EXPECT_EQ(screen->Find("StageReward/btnReceive").IsActiveSelf(), missing == 0) << step.target;
        }
    }
    const double before = GetCrystals();
    Tap(*screen, "StageReward/btnReceive");
    Tap(*screen, "StageReward/btnReceive");
    EXPECT_EQ(GetCrystals(), before + 6000);
    EXPECT_EQ(drop.GetTarget(), 1100);
}

TEST_F(LobbyTest, QueuedScreensOpenOneAtATime)
{
    UIManager& ui = UIManager::Instance();
    ui.CloseScreens();
    host.OpenScreen(PopupId::UIPopupStory);
    ui.ShowPopupBuyComplete({{GoodsType::CRYSTAL, 1}}); // in the same frame: the player is led on
    host.OpenScreen(PopupId::UIPopupStory);
    host.OpenScreen(PopupId::UIPopupStartBuff);
    RunFor(0.2);
    EXPECT_EQ(ui.GetPopupCount(), 1);

    // The way into a dungeon closes everything. Its fight isn't held up either.
    ui.CloseScreens();
    BattleModeManager::Get().PrepareBattleAsync(BattleType::GOLD_DUNGEON).Forget();
    RunFor(0.5);
    EXPECT_EQ(ui.GetPopupCount(), 0);
    BattleModeManager::Get().ReturnToLobby();
    for (const PopupId next : {PopupId::UIPopupStory, PopupId::UIPopupStartBuff}) {
        RunFor(0.2);
        EXPECT_NE(ui.GetOpenPopup(next), nullptr);
        EXPECT_EQ(ui.GetPopupCount(), 1);
        ui.CloseScreens();
    }
}

TEST_F(LobbyTest, HeroesHaveNoDotForLockedPets)
{
    LoadPlayer(Player(), ReadPlayerFile("starter"));
    for (OwnedCharacter* hero : Player().Characters().GetCharacters())
        hero->SetQuantity(0);
    for (OwnedPet* pet : Player().Pets().GetPets())
        pet->SetQuantity(5); // can ascend
    const SceneObject& dot = UIManager::Instance().GetLobby()->Find("Menu/Default/UILobbyMenuButton1/Noti");
    RunFor(1);
    EXPECT_FALSE(dot.IsActiveSelf());
    Player().Profile().SetStageBest(GameConstants::PetUnlockStage);
    RunFor(1);
    EXPECT_TRUE(dot.IsActiveSelf());
}

TEST_F(LobbyTest, GuidePointsAtAutoBossWhenItBlocksKills)
{
    Document player = late;
    player.Set("Guide", Document{{"ID", 81066}, {"Progress", 0}, {"Hide", false}}); // 100 monsters
    LoadPlayer(Player(), player);
    EXPECT_EQ(FindGuideTarget(Player()).finger, "");
    AutoBoss(Player()).Toggle();
    EXPECT_EQ(FindGuideTarget(Player()).finger, "MiddleInfo/Common/StageAuto");
}

TEST_F(LobbyTest, GuideSelectsLeaderButResetsFreeHero)
{
    Document player = late;
    player.Set("Guide", Document{{"ID", 81042}, {"Progress", 0}, {"Hide", false}}); // reset a hero's level
    LoadPlayer(Player(), player);
    Open<UIPopupCharView>();
    EXPECT_EQ(UIPopupCharView::FindHero().GetId(), 40001);
    player.Set("Guide", Document{{"ID", 81043}, {"Progress", 0}, {"Hide", false}}); // a hero to level 12
    LoadPlayer(Player(), player);
    Open<UIPopupCharView>();
    EXPECT_EQ(UIPopupCharView::FindHero().GetId(), Player().Characters().GetDeckMain());
}

TEST_F(LobbyTest, GuideCountsEachAscension)
{
    SignInAsGuest();
    Document player = ReadProgress("late");
    player.Set("Guide", Document{{"ID", 81079}, {"Progress", 0}, {"Hide", false}}); // ascend heroes three times
    LoadPlayer(Player(), player);
    for (OwnedCharacter* hero : Player().Characters().GetCharacters())
        hero->SetQuantity(0);
    const auto prepare = [](int id) -> OwnedCharacter& {
        OwnedCharacter& hero = *Player().Characters().GetCharacter(id);
        hero.SetQuantity(hero.GetTranscendCost());
        return hero;
    };
    Tap(*Open<UIPopupCharView>(prepare(40201)), "ButtonInfo/btnTranscend");
    RunFor(1);
    EXPECT_EQ(Player().Guide().GetCurrent().GetCount(), 1);
    prepare(40202);
    prepare(40203);
    Tap(*Open<UIPopupChar>(), "MainTab1/BottomInfo/btnCompose");
    RunFor(1);
    EXPECT_EQ(Player().Guide().GetCurrent().GetCount(), 3);
}

TEST_F(LobbyTest, HeroesLevelUpButtonFollowsEarnedExp)
{
    OwnedCharacter& hero = *Player().Characters().GetCharacter(40001);
    hero.SetLevel(1);
    Player().Profile().SetGoods(GoodsType::EXP, 0);
    const SceneObject& cover = Open<UIPopupCharView>(hero)->Find("ButtonInfo/btnLevelUp/Dimmed");
    EXPECT_TRUE(cover.IsActiveSelf());
    Player().Profile().AddGoods(GoodsType::EXP, hero.GetLevelUpExpCost());
    RunFor(1.1);
    EXPECT_FALSE(cover.IsActiveSelf());
}

} // namespace
} // namespace lantern
