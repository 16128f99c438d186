// Effects in the lobby, such as those for the stage's boss, must end where they began.
#include "battle/AutoBoss.h"
#include "battle/BattleModeManager.h"
#include "core/TextId.h"
#include "engine/device/Clock.h"
#include "GameFixture.h"
#include "player/PlayerProfile.h"
#include "player/UserStateFlags.h"
#include "ui/battle/BattleDisplay.h"
#include "ui/MainScreen.h"
#include "ui/messages/UIPopupBuyComplete.h"
#include "ui/ObjectManager.h"
#include "ui/shared/RewardAnimations.h"

namespace lantern {
namespace {

class LobbyEffectsTest : public GameFixture
{
protected:
    static const MainScreen& Lobby() { return *UIManager::Instance().GetLobby(); }
    static std::vector<float> GetHeights()
    {
        std::vector<float> heights;
        for (const char* path :
             {"Menu/Default/UILobbyMenuButton1", "Menu/Default/UILobbyMenuButton2", "Menu/Default/UILobbyMenuButton3",
              "Menu/Default/UILobbyMenuButton4", "MiddleInfo/Common/StageAuto"})
            heights.push_back(Lobby().Find(path).GetPosition().y);
        return heights;
    }
};

TEST_F(LobbyEffectsTest, HintAfterDefeatEndsAtItsStartPosition)
{
    const std::vector<float> heights = GetHeights();
    BattleModeManager::Get().StartStageBoss();
    RunFor(0.4);
    BattleModeManager::Get().EndStageBoss(true);
    RunFor(0.5);
    EXPECT_NE(GetHeights(), heights);
    EXPECT_TRUE(Lobby().Find("MiddleInfo/BossEffect/Words/Advice").IsActive());
    RunFor(3);
    EXPECT_EQ(GetHeights(), heights);
    EXPECT_FALSE(Lobby().Find("MiddleInfo/BossEffect/Words").IsActive());
}

TEST_F(LobbyEffectsTest, PanelShowsBuffsOfBossesWithoutABarOnly)
{
    const SceneObject& buffs = Lobby().Find("MiddleInfo/LobbyBoss/UIHpBar");
    const BattleTeam& enemies = BattleModeManager::Get().GetTeam(TeamSide::ENEMY);
    for (const BattleType type : {BattleType::RELIC_DUNGEON, BattleType::TOTEM_DUNGEON, BattleType::BOSS_RAID}) {
        BattleModeManager::Get().PrepareBattleAsync(type).Forget();
        RunFor(0.3); // the previous boss has gone
        for (int i = 0; i < 30 && !enemies.GetUnit(0).IsFighting(); ++i)
            RunFor(0.1);
        Application::Get().RunFrame(0); // updates the panel, but not the battle, which may end at once
        EXPECT_TRUE(enemies.GetUnit(0).IsFighting());
        EXPECT_EQ(buffs.IsActive(), type == BattleType::RELIC_DUNGEON) << EnumName(type);
    }
}

TEST_F(LobbyEffectsTest, HitOnInvulnerableUnitShowsZero)
{
    BattleModeManager::Get().PrepareBattleAsync(BattleType::RELIC_DUNGEON).Forget();
    RunFor(0.8);
    const BattleUnit& boss = BattleModeManager::Get().GetTeam(TeamSide::ENEMY).GetUnit(0);
    BattleDisplay::Instance().OnDamageText({.unit = boss, .amount = 0, .type = DamageTextType::ATTACK});
    const auto& numbers = UIManager::Instance().GetTfUIEffect().Find("Numbers")->GetChildren();
    ASSERT_FALSE(numbers.empty());
    EXPECT_EQ(numbers.back()->Find("Text")->GetComponent<Text>()->GetText(), "0");
}

TEST_F(LobbyEffectsTest, DoubleTapOnBossDoesntGiveUp)
{
    const SceneObject& giveUp = Lobby().Find("MiddleInfo/Common/GiveUp");
    const Vec2 position = giveUp.GetTransform().Apply(giveUp.GetBox().Middle());
    const auto hasCome = [] { return BattleModeManager::Get().GetTeam(TeamSide::ENEMY).GetUnit(0).IsFighting(); };
    Tap(position);
    RunFor(0.1);
    EXPECT_EQ(PointerInput::FindTarget(position), &giveUp);
    Tap(position);
    for (int frame = 0; frame < 30 && !hasCome(); ++frame)
        RunFor(0.1);
    EXPECT_TRUE(hasCome());
    Tap(position);
    EXPECT_FALSE(hasCome());
}

TEST_F(LobbyEffectsTest, PartyChangeDuringABossShowsNoDefeat)
{
    AutoBoss(Player()).Toggle();
    RunFor(0.2); // the boss comes
    BattleModeManager::Get().RespawnParty();
    RunFor(2);
    EXPECT_FALSE(Player().StateFlags().IsAutoBoss());
    EXPECT_FALSE(Lobby().Find("Menu/AutoStopped").IsActive());
}

TEST_F(LobbyEffectsTest, DefeatReasonStaysUntilTheNextBoss)
{
    const auto isNoted = [] { return Lobby().Find("Menu/AutoStopped").IsActive(); };
    const auto readBanner = [] { return Lobby().Find<Text>("MiddleInfo/BossEffect/Words/Text").GetText(); };
    BattleModeManager& battle = BattleModeManager::Get();
    Player().Profile().SetStage(85'000); // neither side can win
    AutoBoss(Player()).Toggle();
    for (int frame = 0; frame < 600 && !isNoted(); ++frame) {
        RunFor(0.1);
        for (const TeamSide side : EnumMembers<TeamSide>())
            for (BattleUnit& unit : battle.GetTeam(side))
                unit.ChangeHp(1e300); // no fighter dies
    }
    EXPECT_TRUE(isNoted());
    EXPECT_EQ(readBanner(), GetText(TextId::TimeIsUp));
    RunFor(2);
    battle.StartStageBoss();
    EXPECT_FALSE(isNoted());
}

TEST_F(LobbyEffectsTest, BossBannerHidesFlyingGoods)
{
    FlyToCounter(GoodsType::CRYSTAL, {}, 8);
    RunFor(0.2);
    const SceneObject* crystals = UIManager::Instance().GetTfUIEffect().Find("FlyingGoods");
    ASSERT_TRUE(crystals && crystals->GetOpacity() == 1);
    BattleModeManager::Get().StartStageBoss();
    RunFor(0.2);
    EXPECT_TRUE(Lobby().Find("MiddleInfo/BossEffect/Words").IsActive());
    EXPECT_EQ(crystals->GetOpacity(), 0);
}

TEST_F(LobbyEffectsTest, LevelUpEffectRepeatsAfterTheRewardScreen)
{
    const auto isLit = [] { return Lobby().Find("TopInfo/Nickname/UIPopupProfileItem").Find("Gain") != nullptr; };
    Player().Profile().SetLevel(1'000'000); // the next one is far away
    auto& reward = *Open<UIPopupBuyComplete>(RewardList{});
    EXPECT_TRUE(isLit());
    RunFor(3);
    EXPECT_FALSE(isLit());
    reward.OnClickEsc();
    RunFor(1);
    EXPECT_TRUE(isLit());
    RunFor(3);
    EXPECT_FALSE(isLit());
}

TEST_F(LobbyEffectsTest, LevelUpsBehindAScreenDontPileUpTasks)
{
    Open<UIPopupBuyComplete>(RewardList{});
    const auto countWaiting = [this](int level) {
        Player().Profile().SetLevel(level); // the next one is far away
        RunFor(2);
        return Scheduler::Get().WaitingCount();
    };
    const size_t waiting = countWaiting(1'000'000);
    for (int level = 1'000'001; level < 1'000'006; ++level)
        EXPECT_LE(countWaiting(level), waiting);
}

TEST_F(LobbyEffectsTest, ChangedTextsPopOnceExceptPrices)
{
    SceneObject& part = UIManager::Instance().GetTfUIEffect().AddChild("Part");
    const auto addText = [](SceneObject& parent) -> Text& { return parent.AddChild("Text").AddComponent<Text>(); };
    Text& name = addText(part);
    Text& level = addText(part);
    SceneObject& button = part.AddChild("Button");
    button.AddComponent<Button>();
    Text& price = addText(button);
    const auto getScales = [&] {
        std::vector<float> scales;
        for (const Text* text : {&name, &level, &price})
            scales.push_back(text->GetObject().GetScale().x);
        return scales;
    };
    {
        const ScopedChangePop pop(part);
        name.SetText("");
        level.SetText("Lv.2");
        price.SetText("20");
    }
    RunFor(0.05);
    EXPECT_GT(getScales()[1], 1);
    EXPECT_EQ(getScales()[0] + getScales()[2], 2);
    RunFor(0.5);
    EXPECT_EQ(getScales(), (std::vector<float>{1, 1, 1}));

    Pop(level.GetObject());
    RunFor(0.05);
    EXPECT_GT(getScales()[1], 1);
    ObjectManager::Instance().UnLoadObject(&part); // closed in the middle of it
    EXPECT_EQ(getScales(), (std::vector<float>{1, 1, 1}));
}

TEST_F(LobbyEffectsTest, FinalBlowPlaysBrieflyInSlowMotion)
{
    Player().Profile().SetStage(1);
    BattleModeManager::Get().StartStageBoss();
    int slow = 0;
    for (int frame = 0; frame < 300; ++frame) {
        RunFor(0.1);
        slow += Clock::Get().GetTimeScale() < 1 ? 1 : 0;
    }
    EXPECT_EQ(Player().Profile().GetStage(), 2);
    EXPECT_GT(slow, 0);
    EXPECT_LT(slow, 10);
    EXPECT_EQ(Clock::Get().GetTimeScale(), 1);
}

} // namespace
} // namespace lantern
