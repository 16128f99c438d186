// Who hears of a finger: taps, holds, drags, covers.
#include "engine/device/Clock.h"
#include "engine/motion/Tween.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Button.h"
#include "engine/ui/Clip.h"
#include "engine/ui/Image.h"
#include "engine/ui/Joystick.h"
#include "engine/ui/PointerInput.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Slider.h"

#include <gtest/gtest.h>
#include <utility>

namespace lantern {
namespace {

class PointerTest : public testing::Test
{
protected:
    PointerInput& input = PointerInput::Get();
    std::string log;

    void TearDown() override
    {
        input.CancelAll();
        Scene::Get().Clear();
    }

    static SceneObject& Add(SceneObject& parent, const char* name, Box box)
    {
        SceneObject& object = parent.AddChild(name);
        object.SetSizeDelta(box.size);
        object.SetPosition(box.Middle());
        return object;
    }

    Button& AddButton(SceneObject& parent, const std::string& name, Box box)
    {
        auto& button = Add(parent, name.c_str(), box).AddComponent<Button>();
        button.SetOnPress([this, name](int number) { log += name + "+" + std::to_string(number) + " "; });
        button.SetOnRelease([this, name] { log += name + "- "; });
        button.SetOnClick([this, name] { log += name + "! "; });
        button.SetOnCancel([this, name] { log += name + "x "; });
        button.SetOnLeave([this, name] { log += name + "> "; });
        return button;
    }

    void Tap(Vec2 place)
    {
        input.Press(place);
        input.Release(place);
    }

    // A list of `length` at the middle of the canvas, 200 wide and 100 high.
    ScrollView& AddList(float length)
    {
        SceneObject& view = Add(Scene::Get().GetRoot(), "List", {{-100, -50}, {200, 100}});
        view.BeginBuild();
        SceneObject& viewport = view.AddChild("Viewport");
        viewport.SetAnchors({0, 0}, {1, 1});
        viewport.AddComponent<Clip>();
        SceneObject& content = viewport.AddChild("Content");
        content.SetAnchors({0, 1}, {1, 1});
        content.SetPivot({0.5f, 1});
        content.SetSizeDelta({0, length});
        auto& scroll = view.AddComponent<ScrollView>();
        view.EndBuild();
        return scroll;
    }

    Joystick& AddStick()
    {
        SceneObject& area = Add(Scene::Get().GetRoot(), "Stick", {{-500, -500}, {500, 1000}});
        area.BeginBuild();
        Add(area, "Background", {{0, 0}, {200, 200}});
        auto& stick = area.AddComponent<Joystick>();
        area.EndBuild();
        return stick;
    }

    void Frame(double seconds = 0.02)
    {
        Clock::Get().Advance(seconds);
        Scene::Get().Update();
        Tween::Update(seconds);
        Scene::Get().LateUpdate();
        Scene::Get().EndFrame();
        input.EndFrame();
    }
    void Frames(int count)
    {
        for (int i = 0; i < count; ++i)
            Frame(0.1);
    }
};

TEST_F(PointerTest, InnermostButtonWinsAndCoversLetTapsThrough)
{
    SceneObject& root = Scene::Get().GetRoot();
    Button& row = AddButton(root, "row", {{-100, -50}, {200, 100}});
    AddButton(row.GetObject(), "claim", {{50, -20}, {40, 40}}).SetNumber(-10);
    Add(row.GetObject(), "Dimmed", {{-100, -50}, {200, 100}}).AddComponent<Image>();
    Tap({60, 0});
    EXPECT_EQ(std::exchange(log, ""), "claim+-10 claim- claim! ");
    Tap({0, 0});
    EXPECT_EQ(std::exchange(log, ""), "row+0 row- row! ");
    SceneObject& block = Add(root, "PlayBlock", {{-500, -500}, {1000, 1000}});
    block.AddComponent<TouchBlock>();
    Tap({0, 0});
    block.SetActive(false);
    Tap({200, 0});
    EXPECT_EQ(log, "");
}

// What lies at a place before the first tap and after it, and what a second one in the same place reaches.
TEST_F(PointerTest, AQuickSecondTapReachesNothingThatHasComeMeanwhile)
{
    SceneObject& root = Scene::Get().GetRoot();
    const auto add = [&](const char* name) -> SceneObject& {
        return AddButton(root, name, {{0, 0}, {100, 100}}).GetObject();
    };
    const auto tapAgain = [&](Vec2 place, int frames = 3) {
        log.clear();
        Frames(frames);
        Tap(place);
        const std::string reached = log.substr(0, log.find('+'));
        Frames(6);
        return reached;
    };
    const Vec2 place{50, 50};
    const Vec2 near{90, 50};
    SceneObject& close = add("close");
    SceneObject& buy = add("buy");
    SceneObject& next = add("next");

    Tap(place);
    EXPECT_EQ(tapAgain(place), "next");
    Tap(place);
    next.SetActive(false);
    EXPECT_EQ(tapAgain(near), "") << "it lay below";
    Tap(place);
    next.SetActive(true);
    EXPECT_EQ(tapAgain(near), "") << "it has come";
    Tap(place);
    next.SetActive(false);
    next.SetActive(true);
    EXPECT_EQ(tapAgain(place), "") << "it has come anew, as the next question does";
    Tap(place);
    next.SetActive(false);
    EXPECT_EQ(tapAgain(place, 6), "buy") << "calmly";
    Tap(place);
    buy.SetActive(false);
    Frame(2); // in a stall nobody sees anything
    Tap(place);
    EXPECT_EQ(tapAgain(place), "close") << "taps that reach nothing don't make the wait longer";

    AddButton(root, "close", {{0, 0}, {100, 100}});
    AddButton(root, "neighbour", {{100, 0}, {100, 100}});
    Tap(near);
    EXPECT_EQ(tapAgain({110, 50}), "neighbour");
    Tap(near);
    root.GetChildren()[3]->SetActive(false);
    EXPECT_EQ(tapAgain(near), "close") << "two screens over each other are closed with two taps";
    close.SetActive(false);
}

TEST_F(PointerTest, ReleaseFollowsThePressUnlessItsObjectIsHidden)
{
    Button& hold = AddButton(Scene::Get().GetRoot(), "hold", {{0, 0}, {100, 100}});
    input.Press({50, 50});
    input.Release({400, 400});
    EXPECT_EQ(std::exchange(log, ""), "hold+0 hold> hold- ");
    input.Press({50, 50});
    hold.GetObject().SetActive(false);
    hold.GetObject().SetActive(true);
    input.Release({50, 50});
    EXPECT_EQ(std::exchange(log, ""), "hold+0 hold- hold! ");
    Frames(6);
    input.Press({50, 50});
    hold.GetObject().SetActive(false);
    input.Release({50, 50});
    EXPECT_EQ(std::exchange(log, ""), "hold+0 ");
    hold.GetObject().SetActive(true);
    Frames(6);
    input.Press({50, 50});
    hold.GetObject().Destroy();
    input.Release({50, 50});
    EXPECT_EQ(log, "hold+0 ");
}

TEST_F(PointerTest, DraggingAListCancelsTheHoldInIt)
{
    ScrollView& list = AddList(500);
    Button& row = AddButton(list.GetContent(), "row", {{-100, 200}, {200, 50}});
    const Vec2 place = row.GetObject().GetCanvasPosition();
    input.Press(place);
    input.Move(place + Vec2{0, 10});
    input.Move(place + Vec2{60, 10}); // sideways the list has no way to go
    EXPECT_EQ(std::exchange(log, ""), "row+0 ");
    input.Move(place + Vec2{0, 40});
    EXPECT_EQ(std::exchange(log, ""), "rowx ");
    input.Move(place + Vec2{0, 90});
    EXPECT_EQ(list.GetScroll(), 50);
    input.Release(place + Vec2{0, 90});
    EXPECT_EQ(log, "");
}

TEST_F(PointerTest, ListsGlideSettleAndLeaveTweensAlone)
{
    ScrollView& list = AddList(1100);
    list.SetScroll(5000); // code may ask for more than there is
    for (int i = 0; i < 60; ++i)
        Frame();
    EXPECT_EQ(list.GetScroll(), 1000);

    Tween::MoveY(list.GetContent(), 0, 0.1f, Ease::Linear);
    Frame(0.05);
    EXPECT_FLOAT_EQ(list.GetScroll(), 500);
    Frame(0.05);
    EXPECT_EQ(list.GetScroll(), 0);

    input.Press({0, -40});
    for (float y = -40; y <= 40; y += 10) {
        input.Move({0, y});
        Frame();
    }
    input.Release({0, 40});
    const float released = list.GetScroll();
    Frame();
    Frame();
    EXPECT_GT(list.GetScroll(), released + 5); // it glides on
    input.Press({0, 0});
    const float caught = list.GetScroll();
    Frame();
    EXPECT_EQ(list.GetScroll(), caught);
    input.Release({0, 0});

    AddButton(list.GetContent(), "far", {{-100, -400}, {200, 40}});
    Tap(Scene::Get().Find("List/Viewport/Content/far")->GetCanvasPosition());
    EXPECT_EQ(log, ""); // beyond the edge of the list there is nothing to tap
}

TEST_F(PointerTest, SlidersTellTheirHandlerAlsoWhenCodeSetsThem)
{
    Slider& slider = Add(Scene::Get().GetRoot(), "Slider", {{-100, -20}, {200, 40}}).AddComponent<Slider>();
    std::vector<float> values;
    slider.SetOnChange([&](float value) { values.push_back(value); });
    slider.SetValue(2);
    slider.SetValue(1);
    input.Press({-50, 0});
    input.Move({0, 10});
    input.Move({50, 300});
    input.Release({900, 0});
    EXPECT_EQ(values, (std::vector<float>{1, 0.25f, 0.5f, 0.75f, 1}));
}

TEST_F(PointerTest, WhoTapsAScreenAwayCanPushTheStickAtOnce)
{
    const Joystick& stick = AddStick();
    Button& screen = AddButton(Scene::Get().GetRoot(), "screen", {{-500, -500}, {1000, 1000}});
    Tap({-300, -300});
    screen.GetObject().SetActive(false);
    input.Press({-300, -300});
    input.Move({-300, -250});
    EXPECT_EQ(stick.GetDirection(), (Vec2{0, 0.5f}));
}

TEST_F(PointerTest, StickAndButtonWorkWithTwoFingers)
{
    const Joystick& stick = AddStick();
    const SceneObject& area = stick.GetObject();
    AddButton(Scene::Get().GetRoot(), "skill", {{100, 0}, {100, 100}});
    input.Press({-300, -300}, 1);
    input.Move({-300, -250}, 1);
    EXPECT_EQ(stick.GetDirection(), (Vec2{0, 0.5f}));
    Tap({150, 50});
    EXPECT_EQ(log, "skill+0 skill- skill! ");
    input.Move({-700, -300}, 1);
    EXPECT_EQ(stick.GetDirection(), (Vec2{-1, 0}));
    EXPECT_EQ(input.GetTouch(), (Vec2{-700, -300}));
    input.Release({-700, -300}, 1);
    EXPECT_EQ(stick.GetDirection(), Vec2());
    EXPECT_FALSE(area.Find("Background")->IsActive());
}

} // namespace
} // namespace lantern
