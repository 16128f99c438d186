// Pressed buttons that are disabled, or that the finger leaves.
#include "engine/scene/Scene.h"
#include "engine/ui/Button.h"
#include "engine/ui/Layouts.h"
#include "features/growth/RelicCollection.h"
#include "features/growth/screens/UIPopupGrow.h"
#include "GameFixture.h"
#include "player/shared/GrowStatTable.h"
#include "ui/shared/RepeatButton.h"

namespace lantern {
namespace {

TEST_F(GameFixture, ButtonDisabledWhilePressedGetsItsSpriteBack)
{
    SceneObject& object = Layouts::Get().Create("Items/SummonButton", Scene::Get().GetRoot());
    auto& button = *object.GetComponent<Button>();
    const Image& paper = *object.GetComponent<Image>();
    SceneObject& cover = FindChild(object, "Dimmed");
    cover.SetActive(false);
    const Sprite* lit = paper.GetSprite();

    button.OnPress({});
    EXPECT_NE(paper.GetSprite(), lit);
    cover.SetActive(true);
    button.OnRelease({});
    EXPECT_NE(paper.GetSprite(), lit);
    cover.SetActive(false);
    EXPECT_EQ(paper.GetSprite(), lit);
}

TEST_F(GameFixture, SlidingOffRepeatButtonStopsIt)
{
    int steps = 0;
    SceneObject& price = Scene::Get().GetRoot().AddChild("Price");
    price.SetSizeDelta({100, 100});
    price.AddComponent<RepeatButton>().SetStep({.delay = 0.2}, [&steps] { ++steps; });
    PointerInput& input = PointerInput::Get();
    for (const bool bLate : {false, true}) {
        input.Press({});
        RunFor(bLate ? 1 : 0.1);
        EXPECT_EQ(steps > 0, bLate);
        const int before = steps;
        input.Move({0, 300});
        RunFor(1);
        input.Release({0, 300});
        EXPECT_EQ(steps, before);
    }
}

TEST_F(GameFixture, UsingTheLastRelicCopyDisablesEnhanceAll)
{
    SignInAsGuest();
    LoadPlayer(Player(), ReadProgress("late"));
    for (RelicRecord* relic : Player().Relics().GetRelics())
        relic->SetQuantity(0);
    Player().Relics().GetRelics().GetOrder().front()->SetQuantity(2);
    auto& screen = *Open<UIPopupGrow>();
    screen.OpenPage(ToInt(GrowTabType::RELIC));
    const SceneObject& cover = screen.Find("Tab5/btnAll/Dimmed");
    EXPECT_FALSE(cover.IsActiveSelf());
    const SceneObject& list = screen.Find("Tab5/Scroll View/Viewport/Content");
    list.GetChildren()[1]->Find("LevelUp")->GetComponent<Button>()->OnPress({}); // child 0 is the template
    RunFor(3);
    EXPECT_TRUE(cover.IsActiveSelf());
}

} // namespace
} // namespace lantern
