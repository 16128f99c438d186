// Main-thread cost of widgets and layouts.
#include "engine/draw/Window.h"
#include "engine/motion/Tween.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Layouts.h"
#include "engine/ui/Text.h"
#include "GameTables.h"
#include "Limits.h"
#include "tables/TableManager.h"
#include "ui/WidgetSetup.h"

#include <fmt/format.h>

namespace lantern {

namespace {

// A window with one layout, after its first frame, which allocates memory for glyphs.
struct OpenLayout
{
    SceneObject& screen;
    std::vector<SceneObject*> objects;
    std::vector<Text*> texts;

    explicit OpenLayout(std::string_view layout) : screen(Open(layout))
    {
        Collect(screen);
        Frame();
    }
    ~OpenLayout()
    {
        Scene::Get().Clear();
        Window::Get().Close();
    }

    static SceneObject& Open(std::string_view layout)
    {
        Window::Get().Open({.width = 540, .height = 960, .headless = true});
        [[maybe_unused]] static const bool connected = [] {
            LoadTablesOnce();
            SetUpWidgets();
            return true;
        }();
        Scene::Get().GetRoot().SetSizeDelta({1080, 1920});
        return Layouts::Get().Create(layout, Scene::Get().GetRoot());
    }

    void Collect(SceneObject& object)
    {
        objects.push_back(&object);
        if (auto* text = object.GetComponent<Text>())
            texts.push_back(text);
        for (const auto& child : object.GetChildren())
            Collect(*child);
    }

    // One frame without the work of the graphics card.
    void Frame()
    {
        Scene::Get().Update();
        Tween::Update(1.0 / 60);
        Scene::Get().LateUpdate();
        Painter& painter = Window::Get().BeginFrame();
        Scene::Get().Draw(painter);
        benchmark::DoNotOptimize(painter.GetQuadCount());
    }
};

// In each frame a tenth of the objects move, and a tenth of the texts change.
void RealLobbyFrame(benchmark::State& state)
{
    OpenLayout lobby("Main/UILobby");
    size_t frame = 0;
    for (auto _ : state) {
        ++frame;
        for (size_t i = frame % 10; i < lobby.objects.size(); i += 10)
            lobby.objects[i]->SetScale(1 + static_cast<float>(frame % 7) * 0.01f);
        for (size_t i = frame % 10; i < lobby.texts.size(); i += 10)
            lobby.texts[i]->SetText(fmt::format("{}.{}K", frame % 90 + 10, i % 10));
        lobby.Frame();
    }
}
LIMIT(RealLobbyFrame, 1.0, "ms");

// Reopens a pooled screen with new texts, up to its first frame.
void OpenFromPool(benchmark::State& state)
{
    OpenLayout screen("Popup/UIPopupDice");
    size_t time = 0;
    for (auto _ : state) {
        state.PauseTiming();
        screen.screen.SetActive(false);
        ++time;
        state.ResumeTiming();
        screen.screen.SetActive(true);
        for (Text* text : screen.texts)
            text->SetText(fmt::format("{} crystals", time % 1000));
        screen.Frame();
    }
}
LIMIT(OpenFromPool, 0.5, "ms");

// As many damage numbers as the largest battles show, each with a new text in every frame.
void FlyingTexts(benchmark::State& state)
{
    OpenLayout layer("Battle/TextDamage");
    for (int i = 1; i < 512; ++i)
        layer.Collect(Layouts::Get().Clone(layer.screen));
    layer.texts.front()->SetText("0");
    layer.Frame();
    size_t frame = 0;
    for (auto _ : state) {
        ++frame;
        for (size_t i = 0; i < layer.texts.size(); ++i) {
            layer.texts[i]->GetObject().SetPosition(
                Vec2{static_cast<float>(i % 16) * 60 - 480, static_cast<float>(i / 16) * 50 - 800});
            layer.texts[i]->SetText(fmt::format("{}.{}K", (frame + i) % 90 + 10, i % 10));
        }
        layer.Frame();
    }
}
LIMIT(FlyingTexts, 1.0, "ms");

} // namespace

} // namespace lantern
