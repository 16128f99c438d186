#include "engine/scene3d/Renderer3D.h"

#include "engine/draw/Texture.h"
#include "engine/draw/Window.h"
#include "engine/motion/Rig.h"
#include "engine/motion/SpringBones.h"
#include "engine/scene/Scene.h"
#include "engine/scene3d/Ground.h"
#include "engine/scene3d/Prop.h"

#include <gtest/gtest.h>
#include <nlohmann/json.hpp>

namespace lantern {
namespace {

TEST(Camera, FindsTheGroundPointOfAProjectedOne)
{
    const CameraView view({2, 14, -15}, 45, 60, {{-540, -960}, {1080, 1920}});
    for (const Vec3& position : {Vec3{2, 0, -1}, Vec3{-3, 0, 6}, Vec3{7, 0, -5}}) {
        const CameraView::Point point = view.Project(position);
        const auto found = view.FindGround(point.position);
        ASSERT_TRUE(found);
        EXPECT_LT((*found - position).Length(), 0.001f);

        // Both transforms agree with the projection nearby.
        const Vec3 beside = position + Vec3{0.05f, 0, 0.05f};
        EXPECT_LT((view.Project(beside).position - view.GetGroundTransform(position).Apply({0.05f, 0.05f})).Length(),
                  0.1f);
        const Vec3 above = position + Vec3{0, 0.05f, 0.05f}; // parallel to the picture
        EXPECT_LT((view.Project(above).position - view.GetBillboardTransform(position).Apply({0, 0.0707f})).Length(),
                  0.01f);
    }
    EXPECT_NEAR(view.Project({2, 0, -1}).position.y, 0, 0.01f); // straight ahead
    EXPECT_FALSE(CameraView({0, 1, 0}, 0, 60, {{-540, -960}, {1080, 1920}}).FindGround({0, 100}));
    EXPECT_EQ(view.Project({2, 14, -40}).scale, 0);
}

class Renderer3DTest : public testing::Test
{
protected:
    void SetUp() override
    {
        Window::Get().Open({.width = 270, .height = 480, .headless = true});
        SceneObject& root = Scene::Get().GetRoot();
        root.SetSizeDelta({1080, 1920});
        SceneObject& camera = root.AddChild("Camera");
        camera.SetPosition({0, 14, -15});
        camera.SetRotation({45, 0, 0});
        m_world = &root.AddChild("World");
        m_world->AddComponent<Renderer3D>().SetCamera(camera.AddComponent<Camera>());
    }
    void TearDown() override
    {
        Scene::Get().Clear();
        Window::Get().Close();
    }

    // One unit wide and two high.
    SceneObject& AddPost(const Sprite& sprite, const Vec3& position)
    {
        SceneObject& post = m_world->AddChild("Post");
        post.SetPosition(position);
        post.AddComponent<Prop>(&sprite, Box{{-0.5f, 0}, {1, 2}}, false);
        return post;
    }
    uint32_t ColourAt(const Vec3& position) const
    {
        Scene::Get().Draw(Window::Get().BeginFrame());
        const Bitmap bitmap = Window::Get().CaptureFrame();
        const Vec2 canvas = m_world->GetComponent<Renderer3D>()->GetCamera()->GetView().Project(position).position;
        const Vec2 pixel = Window::Get().GetView().ToPixel(canvas);
        return bitmap.At(static_cast<int>(pixel.x), static_cast<int>(pixel.y)) & 0xffffff;
    }

    SceneObject* m_world = nullptr;
};

TEST_F(Renderer3DTest, DrawsFromFarToNearAboveTheGround)
{
    Texture red(Bitmap(8, 8, 0xff0000ff));
    Texture green(Bitmap(8, 8, 0xff00ff00));
    Texture blue(Bitmap(8, 8, 0xffff0000));
    const Sprite first{.texture = &red, .size = {8, 8}, .trimmed = {{}, {8, 8}}, .uv = {{}, {1, 1}}};
    const Sprite second{.texture = &green, .size = {8, 8}, .trimmed = {{}, {8, 8}}, .uv = {{}, {1, 1}}};
    const Sprite ground{.texture = &blue, .size = {8, 8}, .trimmed = {{}, {8, 8}}, .uv = {{}, {1, 1}}};
    SceneObject& near = AddPost(first, {0, 0, -1});
    AddPost(second, {0, 0, 0});
    SceneObject& field = m_world->AddChild("Ground");
    field.AddComponent<Ground>(&ground, Vec2{10, 10}, Colour{0, 0, 0, 1});

    EXPECT_EQ(ColourAt({0, 0.3f, -1}), 0x0000ffu);
    EXPECT_EQ(ColourAt({0, 1.27f, 1.27f}), 0x00ff00u);
    near.SetPosition({0, 0, 0.5f});
    EXPECT_EQ(ColourAt({0, 0.3f, 0}), 0x00ff00u);
    EXPECT_EQ(ColourAt({4.9f, 0, 4.9f}), 0xff0000u); // corners of the field are where the camera says
    EXPECT_EQ(ColourAt({-4.9f, 0, -4.9f}), 0xff0000u);
    EXPECT_NE(ColourAt({5.1f, 0, 0}), 0xff0000u);
}

TEST_F(Renderer3DTest, MirroredGroundIsBlendedWithTheNight)
{
    Bitmap halves(8, 8, 0xff0000ff);
    for (int y = 0; y < 8; ++y)
        for (int x = 4; x < 8; ++x)
            halves.At(x, y) = 0xffff0000;
    Texture texture(halves);
    const Sprite ground{.texture = &texture, .size = {8, 8}, .trimmed = {{}, {8, 8}}, .uv = {{}, {1, 1}}};
    m_world->AddChild("Ground").AddComponent<Ground>(&ground, Vec2{-10, 10}, Colour{0, 1, 0, 1}, Colour{1, 1, 1, 0.6f});
    const auto expectNear = [](uint32_t colour, uint32_t expected) {
        for (int shift = 0; shift < 24; shift += 8)
            EXPECT_NEAR(colour >> shift & 255, expected >> shift & 255, 2) << std::hex << colour;
    };
    expectNear(ColourAt({-3, 0, 0}), 0x996600);
    expectNear(ColourAt({3, 0, 0}), 0x006699);
}

TEST(Rig, ChildBonesFollowTheirParents)
{
    const Rig rig(nlohmann::json::parse(R"({"unit": 0.01, "canvas": [-50, -80, 100, 100],
        "bones": {"lamp": {"parent": "arm", "pivot": [10, 0], "hangs": true}, "arm": {"parent": null, "pivot": [0, 0]}},
        "clips": {"Wave": {"seconds": 2, "loop": true, "faces": ["shut", "", "glad"],
                           "channels": {"arm.r": [0, 90, 0], "arm.y": [0, 20]}}}})"));
    const AnimationClip* wave = rig.FindClip("Wave");
    ASSERT_TRUE(wave);
    EXPECT_EQ(wave->GetFace(0.1f), "shut");
    EXPECT_EQ(wave->GetFace(1), "glad");
    std::vector<BonePose> poses(2);
    std::vector<Transform2D> transforms(2);
    wave->Sample(0.5f, poses);
    rig.ComputeTransforms(poses, transforms);
    // The arm points down now, and is ten units lower; the lamp at its end is still upright.
    const Vec2 end = transforms[rig.FindBone("arm")].Apply({10, 0});
    EXPECT_NEAR(end.x, 0, 0.01f);
    EXPECT_NEAR(end.y, -20, 0.01f);
    const Vec2 top = transforms[rig.FindBone("lamp")].Apply({10, 5});
    EXPECT_NEAR(top.x, 0, 0.01f);
    EXPECT_NEAR(top.y, -15, 0.01f);

    EXPECT_THROW(Rig(nlohmann::json::parse(R"({"unit": 1, "canvas": [0, 0, 1, 1], "bones": {},
        "clips": {"Wave": {"seconds": 1, "channels": {"leg.r": [0]}}}})")),
                 std::exception);
}

TEST(SpringBones, LagsBehindAndSettles)
{
    const Rig rig(nlohmann::json::parse(R"({"unit": 0.01, "canvas": [-50, -80, 100, 100], "clips": {},
        "bones": {"body": {"parent": null, "pivot": [0, 0]},
                  "cape": {"parent": "body", "pivot": [0, -50], "sways": {"lag": 0.5, "most": 20, "wind": [1, 1]}}}})"));
    const auto cape = static_cast<size_t>(rig.FindBone("cape"));
    const auto body = static_cast<size_t>(rig.FindBone("body"));
    SpringBones springs;
    std::vector<Transform2D> transforms(2);
    const auto getCapeRotation = [&](float bodyRotation, float seconds) {
        std::vector<BonePose> poses(2);
        poses[body].rotation = bodyRotation;
        springs.Apply(rig.GetBones(), poses, transforms, seconds);
        rig.ComputeTransforms(poses, transforms);
        return poses[cape].rotation;
    };
    EXPECT_EQ(getCapeRotation(0, 0.016f), 0);
    EXPECT_LT(getCapeRotation(30, 0.016f), -8);                // the cape hasn't followed the body yet
    EXPECT_EQ(getCapeRotation(30, 0), getCapeRotation(30, 0)); // a pause changes nothing
    float largest = -20;
    for (int i = 0; i < 120; ++i)
        largest = std::max(largest, getCapeRotation(30, 0.016f));
    EXPECT_GT(largest, 0.5f); // overshoots
    EXPECT_NEAR(getCapeRotation(30, 0.016f), 0, 0.1f);
    for (int i = 0; i < 20; ++i) // stable also with long frames
        EXPECT_LE(std::abs(getCapeRotation(i % 2 ? 170.0f : 0.0f, 0.5f)), 20);
}

} // namespace
} // namespace lantern
