// Screens that stay open while something changes.
#include "cloud/Collections.h"
#include "cloud/WorldStore.h"
#include "core/constants/Social.h"
#include "core/DungeonTable.h"
#include "core/GoodsInfo.h"
#include "engine/device/Clock.h"
#include "engine/documents/DocumentDatabase.h"
#include "engine/motion/Tween.h"
#include "engine/scene3d/AnimatedModel.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/ScrollView.h"
#include "EveryScreen.h"
#include "features/arena/screens/UIPopupRanking.h"
#include "features/characters/CharacterCollection.h"
#include "features/dungeons/DungeonDataSet.h"
#include "features/dungeons/screens/UIPopupDungeonView.h"
#include "features/events/PostBox.h"
#include "features/events/QuestProgressBook.h"
#include "features/events/screens/UIPopupQuest.h"
#include "features/growth/RelicCollection.h"
#include "features/growth/screens/UIPopupGrow.h"
#include "features/shop/screens/UIPopupPass.h"
#include "features/summon/screens/UIPopupClover.h"
#include "features/summon/screens/UIPopupCloverSummonResult.h"
#include "features/summon/screens/UIPopupSummonResult.h"
#include "GameFixture.h"
#include "player/shared/GrowStatTable.h"
#include "ui/ScreenClasses.h"

#include <fmt/ranges.h>
#include <functional>
#include <map>
#include <set>
#include <string>

namespace lantern {
namespace {

class OpenScreensTest : public GameFixture
{
protected:
    void SetUp() override
    {
        GameFixture::SetUp();
        SignInAsGuest();
        RunFor(1);
        UIManager::Instance().CloseScreens();
    }

    // `cover` is shown while the button can't be used.
    void ExpectEnabledBy(const std::function<void()>& change, const View& screen, std::string_view cover)
    {
        EXPECT_TRUE(screen.Find(cover).IsActiveSelf()) << screen.GetObject().GetName();
        change();
        RunFor(1.1);
        EXPECT_FALSE(screen.Find(cover).IsActiveSelf()) << screen.GetObject().GetName();
    }
};

TEST_F(OpenScreensTest, ButtonsAreEnabledOncePossible)
{
    PlayerData& player = Player();
    for (QuestProgress* quest : player.Quests().GetQuests(QuestType::DAY))
        quest->SetReceived(quest->IsComplete());
    ExpectEnabledBy([&] { player.Quests().AddQuestProgress(QuestProgressKind::MONSTER_KILL, 1'000'000); },
                    *Open<UIPopupQuest>(), "btnAllDimmed");
    ExpectEnabledBy([&] { player.Profile().SetLevel(20); }, *Open<UIPopupPass>(), "btnAllDimmed");
    ExpectEnabledBy([&] { player.Profile().AddGoods(GoodsType::CLOVER_DROP, 1000); }, *Open<UIPopupClover>(),
                    "SummonRoot/Bottom/btn50/Dimmed");
    DungeonProgress& dungeon = player.Dungeons().GetDungeonRecord(BattleType::GOLD_DUNGEON);
    dungeon.SetTickets(0);
    ExpectEnabledBy([&] { dungeon.SetTickets(1); }, *Open<UIPopupDungeonView>(BattleType::GOLD_DUNGEON),
                    "btnEnter/Dimmed");
}

TEST_F(OpenScreensTest, DrawsCanBeRepeatedOncePossible)
{
    PlayerData& player = Player();
    player.Profile().SetGoods(GoodsType::CRYSTAL, 0);
    player.Profile().SetGoods(GoodsType::CLOVER_DROP, 0);
    player.Characters().SetAdSummonCount(0);
    ExpectEnabledBy([&] { player.Profile().AddGoods(GoodsType::CRYSTAL, 1000); },
                    *Open<UIPopupSummonResult>(SummonOutcome{.count = 10}), "Bottom/btn10/Dimmed");
    ExpectEnabledBy([&] { player.Characters().SetAdSummonCount(3); }, *Opened<UIPopupSummonResult>(),
                    "Bottom/btnAD/Dimmed");
    ExpectEnabledBy([&] { player.Profile().AddGoods(GoodsType::CLOVER_DROP, 1000); },
                    *Open<UIPopupCloverSummonResult>(RewardList()), "Bottom/btn50/Dimmed");
}

TEST_F(OpenScreensTest, RankingPaysForTheCurrentRank)
{
    Player().Profile().SetStage(20000);
    const auto& screen = *Open<UIPopupRanking>();
    RunFor(1);
    DocumentDatabase(folder / "world.db", MakeWorldWithoutBots()).Write([](DocumentTransaction& documents) {
        const Document first{{"AAUID", Player().Profile().GetUserId()}, {"Rank", 1}};
        documents.Merge({OfServer(Collections::Ranking, ServerType::GLO2), "Stage"}, {{"0", first}});
    });
    Clock::Get().SetUtcNow(Clock::Get().GetUtcNow() + std::chrono::hours(8));
    const double crystals = Player().Profile().GetGoods(GoodsType::CRYSTAL);
    screen.Find<Button>("MyRanking/btnReward").OnClick();
    RunFor(1);
    EXPECT_EQ(Player().Profile().GetGoods(GoodsType::CRYSTAL), crystals + GameConstants::RankingRewardTable.front());
}

TEST_F(OpenScreensTest, ScreenFollowsChangesOnTheOneAbove)
{
    const Text& clovers = Open<UIPopupClover>()->Find<Text>("SummonRoot/MidInfo/Goods/Text");
    RunFor(1);
    auto& above = *Open<UIPopupQuest>();
    RunFor(0.1);
    Player().Profile().SetGoods(GoodsType::CLOVER_DROP, 4321);
    above.OnClickEsc();
    RunFor(0.1);
    EXPECT_EQ(clovers.GetText(), "4,321");
}

TEST_F(OpenScreensTest, ScreenStandsStillUnderTheFinger)
{
    const Text& clovers = Open<UIPopupClover>()->Find<Text>("SummonRoot/MidInfo/Goods/Text");
    PointerInput::Get().Press({});
    Player().Profile().SetGoods(GoodsType::CLOVER_DROP, 4321);
    RunFor(3);
    EXPECT_NE(clovers.GetText(), "4,321");
    PointerInput::Get().Release({});
    RunFor(0.1);
    EXPECT_EQ(clovers.GetText(), "4,321");
}

TEST_F(OpenScreensTest, ScreenFollowsATapAtOnce)
{
    const Text& clovers = Open<UIPopupClover>()->Find<Text>("SummonRoot/MidInfo/Goods/Text");
    RunFor(0.1);
    Player().Profile().SetGoods(GoodsType::CLOVER_DROP, 4321);
    PointerInput::Get().Press({});
    PointerInput::Get().Release({});
    RunFor(0.1);
    EXPECT_EQ(clovers.GetText(), "4,321");
}

TEST_F(OpenScreensTest, NewValuesPopAlsoAfterASlowSave)
{
    SignInAsGuest();
    Player().Relics().GetRelics().GetOrder().front()->AddQuantity(1); // the first level always succeeds
    auto& growth = *Open<UIPopupGrow>();
    growth.OpenPage(ToInt(GrowTabType::RELIC));
    RunFor(1);
    const SceneObject& row = *growth.Find("Tab5/Scroll View/Viewport/Content").GetChildren()[1]; // after the template
    DocumentDatabase(folder / "world.db", MakeGameWorld()).Write([&](DocumentTransaction&) {     // blocks the store
        ButtonTapper::Press(row.Find("LevelUp")->GetComponent<Button>());
        RunWithoutStore(2);
    });
    float largest = 1;
    for (int i = 0; i < 20; ++i) {
        RunFor(0.1);
        largest = std::max(largest, row.Find("Desc/Value")->GetScale().x);
    }
    EXPECT_GT(largest, 1);
}

// --- every screen and every tab ---

// The texts and pictures of all visible objects, and how far the lists are scrolled.
void Describe(const SceneObject& object, const std::string& path, std::map<std::string, std::string>& shown)
{
    std::string& look = shown[path];
    if (const auto* text = object.GetComponent<Text>())
        look = text->GetText();
    if (const auto* image = object.GetComponent<Image>(); image && image->GetSprite())
        look += fmt::format(" [{}]", image->GetSprite()->name);
    if (const auto* list = object.GetComponent<ScrollView>())
        look += fmt::format(" at {:.0f}", list->GetScroll());
    for (size_t i = 0; i < object.GetChildren().size(); ++i)
        if (const SceneObject& child = *object.GetChildren()[i]; child.IsActiveSelf())
            Describe(child, fmt::format("{}/{}:{}", path, child.GetName(), i), shown);
}

void ScrollLists(const SceneObject& object, float share)
{
    if (auto* list = object.GetComponent<ScrollView>())
        list->SetScroll(list->GetMaxScroll() * share);
    for (const auto& child : object.GetChildren())
        ScrollLists(*child, share);
}

class RefreshTest : public OpenScreensTest
{
protected:
    void SetUp() override
    {
        GameFixture::SetUp();
        Clock::Get().SetUtcNow(Start);
        SignInAsGuest();
    }

    // Null when the screen has fewer tabs, or closes at once.
    static UIPopupBase* OpenTab(PopupId id, int tab)
    {
        UIManager::Instance().CloseScreens();
        UIManager::Instance().OpenScreen(id);
        UIPopupBase* screen = UIManager::Instance().GetOpenPopup(id);
        std::set<const SceneObject*> opened;
        for (; screen && tab > 0; --tab)
            if (!OpenNextTab(screen->GetObject(), opened))
                return nullptr;
        return screen;
    }
    static std::map<std::string, std::string> Describe(const UIPopupBase& screen)
    {
        Scene::Get().LateUpdate();
        for (int i = 0; i < 3; ++i) // some animations start others
            Tween::Update(1);
        std::map<std::string, std::string> shown;
        lantern::Describe(screen.GetObject(), screen.GetObject().GetName(), shown);
        return shown;
    }
    void ExpectSame(const std::map<std::string, std::string>& shown, const std::map<std::string, std::string>& expected,
                    const std::string& when)
    {
        std::vector<std::string> faults;
        for (const auto& [path, look] : expected)
            if (const auto found = shown.find(path); found == shown.end())
                faults.push_back(fmt::format("{} is missing: {}", path, look));
            else if (found->second != look)
                faults.push_back(fmt::format("{} is \"{}\", not \"{}\"", path, found->second, look));
        for (const auto& [path, look] : shown)
            if (!expected.contains(path))
                faults.push_back(fmt::format("{} is still there: {}", path, look));
        faults.resize(std::min<size_t>(faults.size(), 5));
        EXPECT_TRUE(faults.empty()) << when << ":\n" << fmt::format("{}", fmt::join(faults, "\n"));
    }

    // A night in which the party went far.
    static void PassNight()
    {
        Clock::Get().SetUtcNow(Start + std::chrono::hours(12));
        PlayerProfile& profile = Player().Profile();
        profile.SetLevel(profile.GetLevel() + 30);
        profile.SetStage(profile.GetStageBest() + 300);
        for (const GoodsType goods : EnumMembers<GoodsType>())
            if (GetGoodsInfo(goods).inProfile)
                profile.AddGoods(goods, 1e6);
        for (const QuestProgressKind kind : EnumMembers<QuestProgressKind>())
            Player().Quests().AddQuestProgress(kind, 1'000'000);
        for (const DungeonInfo& dungeon : GetDungeonInfos())
            Player().Dungeons().GetDungeonRecord(dungeon.type).SetTickets(9);
        profile.Tick();
        Player().PostBox().Tick();
    }

    static constexpr UtcTime Start = std::chrono::sys_days(std::chrono::year(2027) / 1 / 31) + std::chrono::hours(20);
};

TEST_F(RefreshTest, ShowsTheSameAsOpeningAnewAndKeepsScrollPositions)
{
    constexpr PopupId Unchanging[] = {PopupId::UIPopupOfflineReward, // pays for the time before it was opened
                                      PopupId::UIPopupSleep,         // counts what was earned since then
                                      PopupId::UIPopupStageDrop};    // keeps the stage that the player has selected
    const Document player = ReadProgress("late");
    for (const ScreenClass* screenClass : GetScreenClasses()) {
        const auto id = ParseEnum<PopupId>(screenClass->name);
        if (!id || !screenClass->reset || std::ranges::count(Unchanging, *id))
            continue;
        for (int tab = 0;; ++tab) {
            Clock::Get().SetUtcNow(Start);
            LoadPlayer(Player(), player);
            UIPopupBase* screen = OpenTab(*id, tab);
            if (!screen)
                break;
            const std::string name = fmt::format("{}, tab {}", screenClass->name, tab);
            Describe(*screen);
            ScrollLists(screen->GetObject(), 0.5f);
            const auto before = Describe(*screen);
            screen->Refresh();
            ExpectSame(Describe(*screen), before, name + ", when nothing has changed");

            PassNight();
            screen->Refresh();
            Describe(*screen);
            ScrollLists(screen->GetObject(), 0);
            const auto refreshed = Describe(*screen);
            screen = OpenTab(*id, tab);
            ASSERT_TRUE(screen) << name;
            Describe(*screen);
            ScrollLists(screen->GetObject(), 0);
            ExpectSame(refreshed, Describe(*screen), name + ", after a night");
        }
    }
}

// What a refresh could disturb: positions, colours, models that move, and targets that TapFilter takes for new ones.
void Record(const SceneObject& object, const std::string& path, std::map<std::string, std::string>& state)
{
    const Vec3& position = object.GetPosition();
    const Vec2 size = object.GetSize();
    std::string& look = state[path];
    look = fmt::format("at {:.1f},{:.1f} size {:.1f}x{:.1f} scale {:.2f} opacity {:.2f}", position.x, position.y,
                       size.x, size.y, object.GetScale().x, object.GetOpacity());
    for (const auto& component : object.GetComponents())
        if (const auto* graphic = dynamic_cast<const Graphic*>(component.get())) {
            const Colour& colour = graphic->GetColour();
            look += fmt::format(" colour {:.2f} {:.2f} {:.2f} {:.2f}", colour.r, colour.g, colour.b, colour.a);
        } else if (const auto* model = dynamic_cast<const AnimatedModel*>(component.get())) {
            look += fmt::format(" {} {:.2f}", model->GetClip(), model->GetTime());
        } else {
            look += fmt::format(" shown as {}", object.GetActivationId());
        }
    for (size_t i = 0; i < object.GetChildren().size(); ++i)
        if (const SceneObject& child = *object.GetChildren()[i]; child.IsActiveSelf())
            Record(child, fmt::format("{}/{}:{}", path, child.GetName(), i), state);
}

TEST_F(RefreshTest, HidesNothingAndStartsNoAnimation)
{
    LoadPlayer(Player(), ReadProgress("late"));
    VisitEveryScreen([this](const SceneObject& object) {
        const WeakRef<UIPopupBase> screen = object.GetComponent<UIPopupBase>();
        std::set<const SceneObject*> opened;
        do {
            Scene::Get().Update(); // moves the models
            Describe(*screen);     // ends the animations
            std::map<std::string, std::string> before;
            std::map<std::string, std::string> after;
            Record(object, object.GetName(), before);
            screen->Refresh();
            Tween::Update(0.02);
            Record(object, object.GetName(), after);
            ExpectSame(after, before, fmt::format("{}, tab {}", object.GetName(), opened.size()));
        } while (OpenNextTab(object, opened) && screen && screen->IsOpen());
    });
}

} // namespace
} // namespace lantern
