// Which widget receives pointer events: taps, holds, drags, covers.
#include "engine/device/Clock.h"
#include "engine/motion/Tween.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Button.h"
#include "engine/ui/ClipMask.h"
#include "engine/ui/Image.h"
#include "engine/ui/Joystick.h"
#include "engine/ui/PointerInput.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Slider.h"

#include <gtest/gtest.h>
#include <map>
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

    void Tap(Vec2 position)
    {
        input.Press(position);
        input.Release(position);
    }

    // A list of `length` at the middle of the canvas, 200 wide and 100 high.
    ScrollView& AddList(float length)
    {
        SceneObject& view = Add(Scene::Get().GetRoot(), "List", {{-100, -50}, {200, 100}});
        view.BeginBuild();
        SceneObject& viewport = view.AddChild("Viewport");
        viewport.SetAnchors({0, 0}, {1, 1});
        viewport.AddComponent<ClipMask>();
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

// Two costly buttons at one position: "old", and "new", which covers it (+) or is hidden (-). Pages (p) and messages
// (w) fill the screen, and are shown or hidden. Taps at that position (t), at the other end of the button (o), beside
// it (n) and elsewhere (e), with tenths of a second or a stall (s) in between.
TEST_F(PointerTest, CostlyTargetsIgnoreAccidentalTaps)
{
    struct Case
    {
        const char* situation;
        std::string_view steps;
        std::string_view reached;
    };
    constexpr Case cases[] = {
        {"a target that has just appeared", "9+3t", ""},
        {"after a reaction time", "9+6t", "new "},
        {"tapped again after an ignored tap", "9+3t6t6t6t", "new "},
        {"tapped rapidly until it reacts", "9+3t3t3t3t3t3t3t3t3t3t3t-3t3t3t3t", "new "},
        {"a stall gives no time to react", "9+st", ""},
        {"a target that was just uncovered", "+9-3t", ""},
        {"after a reaction time", "+9-6t", "old "},
        {"what a tap elsewhere has opened is expected", "9e+2t1t1t", "away new new new "},
        {"but not what appears later", "9e9+2t", "away "},
        {"repeated taps on a visible target", "9t1t1t1t", "old old old old "},
        {"a double tap", "9t+2t", "old "},
        {"a slow double tap", "9t+7t", "old "},
        {"three taps", "9t+7t7t", "old "},
        {"a fourth tap is meant for the new target", "9t+6t6t6t", "old new "},
        {"a pause ends the sequence", "9t+9t", "old new "},
        {"rapid taps", "9t+3t3t3t3t3t3t3t3t3t", "old "},
        {"rapid taps for long are meant for it, too", "9t+3t3t3t3t3t3t3t3t3t3t3t", "old new "},
        {"rapid taps, and a pause", "9t+3t3t3t9t", "old new "},
        {"slow taps", "9t+8t8t", "old "},
        {"a pause, and then rapid taps", "9t+9t1t1t1t", "old new new new new "},
        {"a tap elsewhere ends the sequence", "9t+3t3t3e2t", "old away new "},
        {"but not when tapping with two thumbs", "9t1e1t1e+1t1e1t1e1t", "old away old away away away "},
        {"a near miss doesn't end it", "9t+3n3t3t", "old "},
        {"nor does the other end of a wide button", "9t+6o", "old "},
        {"a target that was covered meanwhile", "9t+2-3t", "old "},
        {"pages react to each tap", "9tp3t3t1t", "old picture picture picture "},
        {"one tap too many after the last page", "9p9tp9t", "picture "},
        {"three taps too many", "9p9t9tp9t9t9t", "picture picture "},
        {"the same, slowly", "9p93t93tp93t93t3t", "picture picture "},
        {"the same, not quite in one position", "9p9o9op9t9t", "picture picture "},
        {"a pause after the last page", "9p9t9tp9t97t", "picture picture old "},
        {"a question replaced by the next one", "9+9t-+2t", "new "},
        {"messages react to each tap", "9tw3t3t", "old words words "},
        {"but not to the second half of a double click", "9tw1t2t", "old words "},
        {"a button beside the last tap on a message", "9w9tw6o", "words old "},
    };
    const std::map<char, float> positions{{'t', 50}, {'o', -50}, {'n', 105}, {'e', 350}};
    std::string reached;
    const auto add = [&](const char* name, Box box) -> SceneObject& {
        Button& button = AddButton(Scene::Get().GetRoot(), name, box);
        button.SetOnClick([&reached, name] { reached += std::string(name) + " "; });
        return button.GetObject();
    };
    add("away", {{300, 0}, {100, 100}});
    add("old", {{-100, 0}, {200, 100}}).AddComponent<Costly>();
    SceneObject& cover = add("new", {{-100, 0}, {200, 100}});
    cover.AddComponent<Costly>();
    constexpr Box Screen{{-540, -960}, {1080, 1920}};
    SceneObject& words = add("words", Screen);
    SceneObject& picture = add("picture", Screen);
    picture.AddComponent<TapToContinue>();
    for (const Case& each : cases) {
        cover.SetActive(false);
        picture.SetActive(false);
        words.SetActive(false);
        input.CancelAll();
        Frame();
        reached.clear();
        for (const char step : each.steps) {
            if (const auto position = positions.find(step); position != positions.end())
                Tap({position->second, 50});
            else if (step == '+' || step == '-')
                cover.SetActive(step == '+');
            else if (step == 'p')
                picture.SetActive(!picture.IsActive());
            else if (step == 'w')
                words.SetActive(!words.IsActive());
            else if (step == 's')
                Frame(2);
            else
                Frames(step - '0');
        }
        EXPECT_EQ(reached, each.reached) << each.situation;
    }
}

TEST_F(PointerTest, TwoScreensOverEachOtherAreClosedWithTwoTaps)
{
    SceneObject& root = Scene::Get().GetRoot();
    AddButton(root, "buy", {{0, 0}, {100, 100}}).GetObject().AddComponent<Costly>();
    SceneObject* list = nullptr;
    for (int i = 0; i < 2; ++i) {
        SceneObject& screen = Add(root, "screen", {{0, 0}, {100, 100}});
        list = &AddButton(screen, "list", {{-50, -50}, {100, 100}}).GetObject();
        AddButton(screen, "close", {{-50, -50}, {100, 100}}).SetOnClick([this, &screen] {
            log += "! ";
            screen.SetActive(false);
        });
    }
    Frames(9);
    list->SetActive(false); // of the upper one, just before
    Frames(1);
    for (int tap = 0; tap < 4; ++tap) {
        Tap({50, 50});
        Frames(2);
    }
    EXPECT_EQ(log, "close+0 close- ! close+0 close- ! ");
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
    Frames(9);
    input.Press({50, 50});
    hold.GetObject().SetActive(false);
    input.Release({50, 50});
    EXPECT_EQ(std::exchange(log, ""), "hold+0 ");
    hold.GetObject().SetActive(true);
    Frames(9);
    input.Press({50, 50});
    hold.GetObject().Destroy();
    input.Release({50, 50});
    EXPECT_EQ(log, "hold+0 ");
}

TEST_F(PointerTest, DraggingAListCancelsTheHoldInIt)
{
    ScrollView& list = AddList(500);
    Button& row = AddButton(list.GetContent(), "row", {{-100, 200}, {200, 50}});
    Frames(9);
    list.SetScroll(10); // targets that have only moved accept taps at once
    const Vec2 position = row.GetObject().GetCanvasPosition();
    input.Press(position);
    input.Move(position + Vec2{0, 10});
    input.Move(position + Vec2{60, 10}); // the list doesn't scroll horizontally
    EXPECT_EQ(std::exchange(log, ""), "row+0 ");
    input.Move(position + Vec2{0, 40});
    EXPECT_EQ(std::exchange(log, ""), "rowx ");
    input.Move(position + Vec2{0, 90});
    EXPECT_EQ(list.GetScroll(), 60);
    input.Release(position + Vec2{0, 90});
    EXPECT_EQ(log, "");
}

TEST_F(PointerTest, ListsScrollWithInertiaAndSpringBack)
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
    EXPECT_GT(list.GetScroll(), released + 5); // inertia
    input.Press({0, 0});
    const float caught = list.GetScroll();
    Frame();
    EXPECT_EQ(list.GetScroll(), caught);
    input.Release({0, 0});

    const Button& far = AddButton(list.GetContent(), "far", {{-100, -400}, {200, 40}});
    EXPECT_FALSE(PointerInput::FindTarget(far.GetObject().GetCanvasPosition())); // beyond the edge of the list
}

TEST_F(PointerTest, SliderHandlerIsCalledForDragsAndForCode)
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

TEST_F(PointerTest, StickWorksRightAfterTapClosesScreen)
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
