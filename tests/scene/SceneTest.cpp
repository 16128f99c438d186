// Scene tree: searches, callbacks, transforms, and objects that are destroyed while they are used.
#include "engine/scene/Scene.h"

#include "engine/async/Task.h"

#include <gtest/gtest.h>
#include <string>
#include <utility>

namespace lantern {
namespace {

class SceneTest : public testing::Test
{
protected:
    SceneObject& root = Scene::Get().GetRoot();
    void TearDown() override { Scene::Get().Clear(); }
};

std::string g_log;

struct Recorder : Component
{
    explicit Recorder(std::string name) : name(std::move(name)) {}
    void Log(const char* event) { g_log += name + event + " "; }
    void OnCreate() override { Log("+"); }
    void OnShow() override { Log("on"); }
    void OnHide() override { Log("off"); }
    void OnStart() override { Log("1"); }
    void OnUpdate() override { Log("."); }
    void OnDestroy() override { Log("-"); }
    std::string name;
};

TEST_F(SceneTest, PathsFindHiddenChildrenAndTheFirstOfEqualNames)
{
    SceneObject& screen = root.AddChild("Screen");
    screen.AddChild("Scroll View");
    SceneObject& slot = screen.AddChild("Scroll View").AddChild("Slot (3)").AddChild("2");
    screen.SetActive(false);
    EXPECT_EQ(Scene::Get().Find("Screen/Scroll View/Slot (3)/2"), &slot);
    EXPECT_EQ(root.Find("Screen/Scroll View/Slot (3)/3"), nullptr);
    EXPECT_EQ(slot.GetPath(), "Screen/Scroll View/Slot (3)/2");
}

TEST_F(SceneTest, ComponentsAreToldWhenTheyAreShownAndHidden)
{
    g_log.clear();
    SceneObject& outer = root.AddChild("Outer");
    outer.BeginBuild();
    outer.AddComponent<Recorder>("a");
    SceneObject& inner = outer.AddChild("Inner");
    inner.AddComponent<Recorder>("b");
    EXPECT_EQ(g_log, "");
    outer.EndBuild();
    EXPECT_EQ(std::exchange(g_log, ""), "b+ bon a+ aon ");
    inner.SetActive(false);
    Scene::Get().Update();
    Scene::Get().Update();
    EXPECT_EQ(std::exchange(g_log, ""), "boff a1 a. a. ");
    outer.SetActive(false);
    inner.SetActive(true);
    outer.SetActive(true);
    outer.Destroy();
    EXPECT_EQ(std::exchange(g_log, ""), "aoff aon bon aoff boff b- a- ");
}

TEST_F(SceneTest, WeakRefsExpireWithTheObject)
{
    SceneObject& object = root.AddChild("Unit");
    WeakRef<SceneObject> reference = object;
    WeakRef<Recorder> component = object.AddComponent<Recorder>("c");
    struct Destroyer : Component
    {
        void OnUpdate() override { GetObject().Destroy(); }
    };
    object.AddComponent<Destroyer>();
    Scene::Get().Update();
    EXPECT_FALSE(reference);
    EXPECT_FALSE(component);
    EXPECT_TRUE(root.GetChildren().empty());
    Scene::Get().EndFrame();
}

TEST_F(SceneTest, TasksEndWithTheirObjectOrWhenItIsHidden)
{
    SceneObject& object = root.AddChild("Screen");
    int ended = 0;
    struct Count
    {
        int& count;
        ~Count() { ++count; }
    };
    const auto wait = [&ended]() -> Task<> {
        Count count{ended};
        co_await DelayReal(1000);
    };
    StartRoutine(object.GetShownScope(), wait);
    StartRoutine(object.GetTaskScope(), wait);
    object.SetActive(false);
    EXPECT_EQ(ended, 1);
    object.Destroy();
    EXPECT_EQ(ended, 2);
}

TEST_F(SceneTest, PositionsFollowParentsAnchorsAndScale)
{
    SceneObject& canvas = root.AddChild("Canvas");
    canvas.SetSizeDelta({1080, 1920});
    SceneObject& bar = canvas.AddChild("Bar"); // along the lower edge, 20 narrower than the canvas
    bar.SetAnchors({0, 0}, {1, 0});
    bar.SetPivot({0.5f, 0});
    bar.SetSizeDelta({-20, 100});
    EXPECT_EQ(bar.GetSize(), (Vec2{1060, 100}));
    EXPECT_EQ(bar.GetCanvasPosition(), (Vec2{0, -960}));

    SceneObject& icon = bar.AddChild("Icon");
    icon.SetPosition(Vec2{10, 5});
    EXPECT_EQ(icon.GetCanvasPosition(), (Vec2{10, -905}));
    canvas.SetScale(0.5f);
    EXPECT_EQ(icon.GetCanvasPosition(), (Vec2{5, -452.5f}));
    icon.SetCanvasPosition({100, 0});
    EXPECT_EQ(icon.GetCanvasPosition(), (Vec2{100, 0}));
    icon.SetRotation({0, 180, 0}); // mirrored
    EXPECT_NEAR(icon.GetTransform().Apply({10, 0}).x, 95, 0.001);
}

} // namespace
} // namespace lantern
