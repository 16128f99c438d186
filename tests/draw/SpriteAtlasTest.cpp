#include "engine/draw/SpriteAtlas.h"

#include "../core/TempFolder.h"
#include "engine/device/Log.h"
#include "engine/device/Paths.h"
#include "engine/draw/Window.h"

#include <fstream>
#include <gtest/gtest.h>

namespace lantern {
namespace {

namespace fs = std::filesystem;

class SpriteAtlasTest : public testing::Test
{
protected:
    void SetUp() override
    {
        Paths::Get().assets = m_folder.path;
        SetLogSink([this](const std::string& message) { m_messages += message + "\n"; });
    }
    void TearDown() override
    {
        SetLogSink(nullptr);
        Paths::Get().assets = m_assets;
    }

    static void Write(const std::string& kind, const std::string& index)
    {
        for (const char* size : {"full", "half"}) {
            const fs::path folder = Paths::Get().assets / "atlas" / size;
            fs::create_directories(folder);
            std::ofstream(folder / (kind + ".json")) << index;
        }
    }

    const TempFolder m_folder;
    const fs::path m_assets = Paths::Get().assets; // the game's
    std::string m_messages;
};

TEST_F(SpriteAtlasTest, ConvertsToALowerLeftOrigin)
{
    Write("Good", R"({"pages": [{"file": "page.png", "size": [200, 100]}], "sprites": {
        "lamp": {"page": 0, "pixels": [20, 10, 40, 30], "drawn": [5, 8, 80, 60], "size": [100, 100], "slice": [1, 2, 3, 4]}}})");
    const Sprite* lamp = SpriteAtlas::Get("Good").Find("lamp");
    ASSERT_TRUE(lamp);
    EXPECT_EQ(lamp->trimmed, (Box{{5, 32}, {80, 60}}));
    EXPECT_EQ(lamp->insets, (Sprite::Insets{1, 2, 3, 4}));
    EXPECT_FLOAT_EQ(lamp->uv.corner.x, 0.1f);
    EXPECT_FLOAT_EQ(lamp->uv.size.y, 0.3f);
    EXPECT_EQ(SpriteAtlas::Get("Good").Find("moon"), nullptr);
}

TEST_F(SpriteAtlasTest, BrokenFilesAreLoggedAndGetAPlaceholder)
{
    Write("NoIndex", "{");
    Write("NoPage", R"({"pages": [], "sprites": {"lamp": {"page": 3}}})");
    Write("BadPage", R"({"pages": [{"file": "bad.png", "size": [8, 8]}], "sprites": {
        "lamp": {"page": 0, "pixels": [0, 0, 8, 8], "drawn": [0, 0, 8, 8], "size": [8, 8]}}})");
    std::ofstream(Paths::Get().assets / "atlas/half/bad.png") << "no picture";
    EXPECT_EQ(SpriteAtlas::Get("NoIndex").Find("lamp"), nullptr);
    EXPECT_EQ(SpriteAtlas::Get("NoPage").Find("lamp"), nullptr);
    EXPECT_NE(m_messages.find("NoIndex.json"), std::string::npos);
    EXPECT_NE(m_messages.find("NoPage.json"), std::string::npos);

    Window::Get().Open({.width = 108, .height = 192, .headless = true});
    Painter& painter = Window::Get().BeginFrame({1, 1, 1, 1});
    painter.DrawSprite(*SpriteAtlas::Get("BadPage").Find("lamp"), {{-100, -100}, {200, 200}});
    EXPECT_NE(Window::Get().CaptureFrame().At(54, 96), 0xffffffffu); // something to see
    EXPECT_NE(m_messages.find("bad.png"), std::string::npos);
    Window::Get().Close();
}

} // namespace
} // namespace lantern
