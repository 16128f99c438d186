#include "engine/draw/Painter.h"

#include "engine/app/Application.h"
#include "engine/draw/Texture.h"
#include "engine/draw/Window.h"
#include "engine/scene/Scene.h"

#include <gtest/gtest.h>
#include <SDL.h>

namespace lantern {
namespace {

TEST(CanvasView, FitsWindowsOfAnyShape)
{
    struct Case
    {
        int width, height;
        Vec2 canvas;
        float scale;
    };
    for (const Case& c : {Case{1080, 1920, {1080, 1920}, 1}, Case{540, 960, {1080, 1920}, 0.5f},
                          Case{900, 2100, {1080, 2520}, 900 / 1080.0f}, // 9:21, more height
                          Case{900, 3000, {1080, 2520}, 900 / 1080.0f}, // beyond: bars
                          Case{1440, 1920, {1440, 1920}, 1},            // 3:4, more width
                          Case{1920, 960, {1440, 1920}, 0.5f}}) {
        const CanvasView view = CanvasView::Fit(c.width, c.height);
        EXPECT_NEAR(view.size.x, c.canvas.x, 0.01) << c.width << "x" << c.height;
        EXPECT_NEAR(view.size.y, c.canvas.y, 0.01) << c.width << "x" << c.height;
        EXPECT_NEAR(view.scale, c.scale, 1e-5) << c.width << "x" << c.height;
        const Vec2 there = view.ToCanvas(view.ToPixel({-300, 700}));
        EXPECT_NEAR(there.x, -300, 0.01);
        EXPECT_NEAR(there.y, 700, 0.01);
    }
}

class PainterTest : public testing::Test
{
protected:
    void SetUp() override
    {
        Window::Get().Open({.width = 108, .height = 192, .headless = true});
        SetScreen(Window::Get().BeginFrame());
    }
    void TearDown() override { Window::Get().Close(); }

    void SetScreen(Painter& painter) { m_painter = &painter; }
    // At a position of the canvas, as 0xRRGGBB.
    static uint32_t ColourAt(Vec2 position)
    {
        const Bitmap bitmap = Window::Get().CaptureFrame();
        const Vec2 pixel = Window::Get().GetView().ToPixel(position);
        const uint32_t found = bitmap.At(static_cast<int>(pixel.x), static_cast<int>(pixel.y));
        return (found & 0xff) << 16 | (found & 0xff00) | (found >> 16 & 0xff);
    }

    Painter* m_painter = nullptr;
};

TEST_F(PainterTest, CapturedFramesFollowTheWindowSize)
{
    Window::Get().SetSize(216, 384);
    Window::Get().BeginFrame({0, 1, 0, 1});
    for (const Vec2 corner : {Vec2{530, 950}, Vec2{530, -950}, Vec2{-530, 950}, Vec2{-530, -950}})
        EXPECT_EQ(ColourAt(corner), 0x00ff00u);
}

TEST_F(PainterTest, WideWindowsShowTheLetterbox)
{
    constexpr uint32_t red = 0xff0000;
    Window& window = Window::Get();
    window.SetLetterbox([](Painter& painter, const Box& area) { painter.DrawBox(area, {1, 0, 0, 1}); });
    EXPECT_EQ((window.BeginFrame(), ColourAt({0, 0})), 0u); // not on the canvas
    window.SetSize(384, 192);
    window.BeginFrame().DrawBox({{-9999, -9999}, {19998, 19998}}, {0, 0, 1, 1}); // stays on the canvas
    EXPECT_EQ(ColourAt({-800, 0}), red);
    EXPECT_EQ(ColourAt({800, 0}), red);
    EXPECT_EQ(ColourAt({700, 0}), 0x0000ffu);
    window.SetLetterbox(nullptr);
}

class DrawCounter : public Component
{
public:
    void OnDraw(Painter&) override { ++count; }

    int count = 0;
};

TEST_F(PainterTest, HiddenWindowsAreNotDrawn)
{
    auto& counter = Scene::Get().GetRoot().AddChild("Counter").AddComponent<DrawCounter>();
    SDL_Window* window = SDL_RenderGetWindow(Window::GetRenderer());
    Application::Get().Draw();
    EXPECT_EQ(counter.count, 1);
    SDL_HideWindow(window);
    Application::Get().Draw();
    EXPECT_EQ(counter.count, 1);
    SDL_ShowWindow(window);
    Application::Get().Draw();
    EXPECT_EQ(counter.count, 2);
    Scene::Get().Clear();
}

TEST_F(PainterTest, NestedClipsCutRotatedBoxes)
{
    m_painter->PushClip({{-200, -200}, {400, 400}});
    m_painter->PushClip({{0, -500}, {1000, 1000}});
    m_painter->SetTransform(Transform2D::Rotate(45));
    m_painter->DrawBox({{-400, -400}, {800, 800}}, {1, 0, 0, 1});
    m_painter->PopClip();
    m_painter->PopClip();
    EXPECT_EQ(ColourAt({100, 100}), 0xff0000u);
    EXPECT_EQ(ColourAt({100, -190}), 0xff0000u);
    EXPECT_EQ(ColourAt({-50, 0}), 0u);
    EXPECT_EQ(ColourAt({100, 230}), 0u);
    EXPECT_EQ(ColourAt({230, 0}), 0u);
}

TEST_F(PainterTest, BoxesFadeTowardsTheSidesOfAClip)
{
    m_painter->PushClip({{-400, -400}, {800, 800}}, {0, 200});
    m_painter->PushClip({{-300, -300}, {900, 600}}); // as the frame of a portrait in a list
    for (float x = -500; x < 500; x += 50)
        m_painter->DrawBox({{x, -100}, {50, 200}}, {1, 0, 0, 1});
    m_painter->PopClip();
    m_painter->PopClip();
    m_painter->DrawBox({{300, 300}, {100, 100}}, {1, 0, 0, 1});
    EXPECT_EQ(ColourAt({-290, 0}), 0xff0000u);
    EXPECT_EQ(ColourAt({150, 0}), 0xff0000u);
    EXPECT_NEAR(ColourAt({300, 0}) >> 16, 128, 10);
    EXPECT_NEAR(ColourAt({380, 0}) >> 16, 25, 10);
    EXPECT_EQ(ColourAt({350, 350}), 0xff0000u); // after the clip
}

TEST_F(PainterTest, FullyCoveredQuadsAreCulled)
{
    Texture one(Bitmap(4, 4, 0xff0000ff));
    Texture other(Bitmap(4, 4, 0xffff0000));
    const auto draw = [&](Texture& texture, const Box& box) {
        m_painter->DrawSprite({.texture = &texture, .size = {4, 4}, .trimmed = {{}, {4, 4}}, .uv = {{}, {1, 1}}}, box);
    };
    draw(one, {{-400, -400}, {600, 600}});  // partly visible
    draw(other, {{-50, -50}, {100, 100}});  // hidden
    draw(one, {{-100, -100}, {50, 50}});    // hidden
    draw(other, {{-500, 300}, {100, 100}}); // elsewhere
    m_painter->PushOpacity(0.5f);           // a translucent box hides nothing
    m_painter->CullBehind({{-200, -200}, {400, 400}});
    m_painter->PopOpacity();
    EXPECT_EQ(m_painter->GetQuadCount(), 4u);

    m_painter->CullBehind({{-200, -200}, {400, 400}});
    EXPECT_EQ(m_painter->GetQuadCount(), 2u);
    EXPECT_EQ(m_painter->GetBatchCount(), 2u);
    EXPECT_EQ(ColourAt({0, 0}), 0xff0000u);
    EXPECT_EQ(ColourAt({-300, -300}), 0xff0000u);
    EXPECT_EQ(ColourAt({-450, 350}), 0x0000ffu);
}

TEST_F(PainterTest, OpacitiesMultiplyAndLightIsAdded)
{
    m_painter->DrawBox({{-540, -960}, {1080, 1920}}, {0, 0, 1, 1});
    m_painter->PushOpacity(0.5f);
    m_painter->PushOpacity(0.4f);
    m_painter->DrawBox({{-100, -100}, {200, 200}}, {1, 1, 1, 1});
    m_painter->PopOpacity();
    m_painter->PopOpacity();
    const Texture white(Bitmap(8, 8, 0xffffffff));
    const Sprite sprite{
        .texture = const_cast<Texture*>(&white), .size = {8, 8}, .trimmed = {{}, {8, 8}}, .uv = {{}, {1, 1}}};
    m_painter->DrawSprite(sprite, {{200, 200}, {100, 100}}, {1, 0, 0, 1}, Blend::Additive);
    EXPECT_EQ(ColourAt({0, 0}), 0x3333ffu);
    EXPECT_EQ(ColourAt({250, 250}), 0xff00ffu);
    EXPECT_EQ(ColourAt({400, 400}), 0x0000ffu);
}

// A sprite with red edges on an atlas page, with its empty margin trimmed.
TEST_F(PainterTest, SlicedEdgesKeepTheirSize)
{
    Bitmap page(160, 160);
    for (int y = 0; y < 80; ++y)
        for (int x = 0; x < 80; ++x)
            page.At(40 + x, 40 + y) = x < 20 || x >= 60 || y < 20 || y >= 60 ? 0xff0000ff : 0xff00ff00;
    Texture texture(page);
    Sprite sprite{.texture = &texture,
                  .size = {100, 100}, // 10 units empty on each side
                  .trimmed = {{10, 10}, {80, 80}},
                  .uv = {{0.25f, 0.25f}, {0.5f, 0.5f}},
                  .insets = {30, 30, 30, 30}};
    m_painter->DrawSliced(sprite, {{-300, -200}, {600, 400}});
    EXPECT_EQ(ColourAt({-295, 0}), 0u);
    EXPECT_EQ(ColourAt({-284, 0}), 0xff0000u);
    EXPECT_EQ(ColourAt({-250, 0}), 0x00ff00u);
    EXPECT_EQ(ColourAt({0, 150}), 0x00ff00u);
    EXPECT_EQ(ColourAt({0, 184}), 0xff0000u);
    EXPECT_EQ(ColourAt({0, 195}), 0u);
}

TEST_F(PainterTest, SectionOfASpriteIsNotStretched)
{
    Bitmap halves(8, 2, 0xff0000ff);
    for (int x = 4; x < 8; ++x)
        halves.At(x, 0) = halves.At(x, 1) = 0xff00ff00;
    Texture texture(halves);
    const Sprite sprite{.texture = &texture, .size = {8, 2}, .trimmed = {{}, {8, 2}}, .uv = {{}, {1, 1}}};
    m_painter->DrawSection(sprite, {{-400, -50}, {800, 100}}, {{}, {0.75f, 1}});
    EXPECT_EQ(ColourAt({-200, 0}), 0xff0000u);
    EXPECT_EQ(ColourAt({150, 0}), 0x00ff00u);
    EXPECT_EQ(ColourAt({250, 0}), 0u);
}

} // namespace
} // namespace lantern
