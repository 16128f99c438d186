// Tweens: end values, replaced tweens, and hidden or destroyed objects.
#include "engine/motion/Tween.h"

#include "engine/scene/Scene.h"

#include <gtest/gtest.h>
#include <utility>

namespace lantern {
namespace {

class TweenTest : public testing::Test
{
protected:
    SceneObject& object = Scene::Get().GetRoot().AddChild("Star");
    void TearDown() override { Scene::Get().Clear(); }
};

TEST_F(TweenTest, EasingFunctionsHaveExactEndsAndNoJumps)
{
    for (const Ease ease : {Ease::Linear, Ease::InSine, Ease::OutSine, Ease::OutQuad, Ease::OutCubic, Ease::InCirc,
                            Ease::OutBounce, Ease::InOutElastic, Ease::Flash}) {
        EXPECT_EQ(EaseAt(ease, 0), 0);
        EXPECT_EQ(EaseAt(ease, 1), ease == Ease::Flash ? 0 : 1);
        float last = 0;
        for (float time = 0; time <= 1; time += 0.001f)
            EXPECT_NEAR(std::exchange(last, EaseAt(ease, time)), last, 0.05f) << static_cast<int>(ease) << " " << time;
        EXPECT_NEAR(last, EaseAt(ease, 1), 0.05f);
    }
}

TEST_F(TweenTest, MovesOneAxisAndArrivesExactly)
{
    object.SetPosition(Vec2{7, 100});
    Tween::MoveX(object, 10.1f, 0.5f);
    Tween::MoveY(object, -1000, 1, Ease::Linear);
    Tween::Update(0.25);
    EXPECT_FLOAT_EQ(object.GetPosition().y, -175);
    Tween::Update(10);
    EXPECT_EQ(object.GetPosition(), (Vec3{10.1f, -1000, 0}));
    EXPECT_FALSE(Tween::IsMoving(object));
}

TEST_F(TweenTest, ZeroLengthTweenCompletesAtOnce)
{
    std::string log;
    Tween::MoveY(object, -1000, 0.001f).OnDone([&] {
        log += "set";
        Tween::MoveY(object, 0, 0.05f).OnDone([&] { log += " up"; });
    });
    EXPECT_EQ(log, "set");
    EXPECT_EQ(object.GetPosition().y, -1000);
    Tween::Update(0.05);
    EXPECT_EQ(log, "set up");
}

TEST_F(TweenTest, ReplacedTweenNeverCompletes)
{
    bool oldDone = false;
    bool otherDone = false;
    Tween::Scale(object, 3, 1).OnDone([&] { oldDone = true; });
    Tween::MoveX(object, 3, 1).OnDone([&] { otherDone = true; });
    Tween::Update(0.5);
    Tween::ScaleX(object, 1, 0.5f);
    Tween::Update(0.5);
    EXPECT_FALSE(oldDone);
    EXPECT_TRUE(otherDone);
    EXPECT_EQ(object.GetScale().x, 1);
}

TEST_F(TweenTest, ShakesRestoreTheStartValueAlsoWhenReplaced)
{
    object.SetScale(1.7f);
    for (int i = 0; i < 5; ++i) {
        Tween::ShakeScale(object, 0.4f, 3, 15);
        Tween::Update(0.03);
        EXPECT_NE(object.GetScale().x, 1.7f);
    }
    Tween::StopAll(Scene::Get().GetRoot());
    EXPECT_EQ(object.GetScale().x, 1.7f);
    Tween::ShakePosition(object, 0.2f, 50, 60);
    Tween::Update(0.2);
    EXPECT_EQ(object.GetPosition(), Vec3());
}

TEST_F(TweenTest, TweenRunsWhileHiddenAndEndsWithItsObject)
{
    bool done = false;
    SceneObject& child = object.AddChild("Child");
    child.SetActive(false);
    Tween::Scale(child, 3, 0.2f).OnDone([&] { done = true; });
    Tween::Update(0.2);
    EXPECT_TRUE(std::exchange(done, false));
    Tween::Scale(child, 1, 0.2f).OnDone([&] { done = true; });
    object.Destroy();
    Scene::Get().EndFrame();
    Tween::Update(1);
    EXPECT_FALSE(done);
}

TEST_F(TweenTest, AwaitingTasksResumeWhenDoneAndEndWhenStopped)
{
    std::string log;
    const auto pop = [&]() -> Task<> {
        struct Mark
        {
            std::string& log;
            ~Mark() { log += ")"; }
        } mark{log += "("};
        co_await Tween::Scale(object, 2, 0.1f);
        log += "big";
        co_await Tween::Scale(object, 1, 0.1f);
        log += "small";
    };
    const Task<> first = pop();
    Tween::Update(0.1);
    EXPECT_EQ(log, "(big");
    const Task<> second = pop(); // whose tween replaces the one of the first
    EXPECT_EQ(log, "(big()");
    Tween::Update(0.1);
    Tween::Update(0.1);
    EXPECT_EQ(log, "(big()bigsmall)");
    Tween::Scale(object, 5, 1);
    const Task<> third = pop();
    object.Destroy();
    Tween::Update(0.1);
    EXPECT_EQ(log, "(big()bigsmall)()");
}

TEST_F(TweenTest, CallbacksMayStartAndStopTweens)
{
    SceneObject& other = Scene::Get().GetRoot().AddChild("Other");
    int steps = 0;
    std::function<void()> again = [&] {
        if (++steps < 5)
            Tween::MoveX(object, static_cast<float>(steps), 0.1f).OnDone(again);
        Tween::StopAll(other);
    };
    again();
    Tween::MoveX(other, 1, 0.3f).OnDone([&] { steps = 100; });
    Tween::Value(other, 0, 1, 1, Ease::Linear, [&](float) { Tween::StopAll(other); });
    for (int i = 0; i < 10; ++i)
        Tween::Update(0.1);
    EXPECT_EQ(steps, 5);
}

} // namespace
} // namespace lantern
