// Main-thread cost of drawing, from the scene to SDL's command queue, without the work of the graphics card.
#include "engine/draw/TextLayout.h"
#include "engine/draw/Texture.h"
#include "engine/draw/Window.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "Limits.h"

#include <fmt/format.h>
#include <SDL.h>

namespace lantern {

namespace {

// Submits a frame, and excludes the work of the graphics card from the measurement.
void Submit(benchmark::State& state, Painter& painter)
{
    painter.Submit(Window::GetRenderer());
    state.PauseTiming();
    SDL_RenderFlush(Window::GetRenderer());
    state.ResumeTiming();
}

Sprite MakeSprite(Texture& texture, int number)
{
    return {.texture = &texture,
            .size = {40, 40},
            .trimmed = {{}, {40, 40}},
            .uv = {{static_cast<float>(number % 16) / 16, static_cast<float>(number / 16 % 16) / 16},
                   {1 / 16.0f, 1 / 16.0f}},
            .insets = {}};
}

// As many panels, icons and texts as the lobby has.
struct Lobby
{
    static constexpr int Rows = 100;

    Texture texture{Bitmap(512, 512, 0xff808080)};
    std::vector<Sprite> sprites;
    std::vector<SceneObject*> moving;
    std::vector<Text*> counters;

    Lobby()
    {
        Window::Get().Open({.width = 540, .height = 960, .headless = true});
        for (int i = 0; i < 256; ++i)
            sprites.push_back(MakeSprite(texture, i));
        sprites[0].insets = {12, 12, 12, 12};
        SceneObject& root = Scene::Get().GetRoot();
        root.SetSizeDelta({1080, 1920});
        for (int i = 0; i < Rows; ++i) {
            SceneObject& row = root.AddChild("Row");
            row.SetPosition(Vec2{static_cast<float>(i % 5 - 2) * 200, static_cast<float>(i / 5 - 10) * 90});
            row.SetSizeDelta({190, 80});
            row.AddComponent<Image>().SetSprite(&sprites[0]);
            for (int k = 0; k < 2; ++k) {
                SceneObject& icon = row.AddChild("Icon");
                icon.SetPosition(Vec2{-60 + static_cast<float>(k) * 40, 0});
                icon.SetSizeDelta({40, 40});
                icon.AddComponent<Image>().SetSprite(&sprites[(i * 2 + k) % 255 + 1]);
                moving.push_back(&icon);
            }
            for (int k = 0; k < 2; ++k) {
                SceneObject& text = row.AddChild("Text");
                text.SetPosition(Vec2{40, 15 - static_cast<float>(k) * 30});
                text.SetSizeDelta({100, 30});
                text.AddComponent<Text>().SetText(k ? "12.4K" : "Lantern");
                if (k)
                    counters.push_back(text.GetComponent<Text>());
            }
        }
        Frame(0); // allocates memory for glyphs
    }
    ~Lobby()
    {
        Scene::Get().Clear();
        Window::Get().Close();
    }

    Painter& Frame(int frame)
    {
        for (int i = 0; i < 25; ++i) {
            moving[(frame + i * 7) % moving.size()]->SetX(static_cast<float>(frame % 50));
            counters[(frame + i * 3) % counters.size()]->SetText(fmt::format("{}.{}K", frame % 90 + 10, i % 10));
        }
        Scene::Get().Update();
        Scene::Get().LateUpdate();
        Painter& painter = Window::Get().BeginFrame();
        Scene::Get().Draw(painter);
        return painter;
    }
};

void LobbyFrame(benchmark::State& state)
{
    Lobby lobby;
    int frame = 0;
    for (auto _ : state)
        Submit(state, lobby.Frame(++frame));
}
LIMIT(LobbyFrame, 1.0, "ms");

void FloatingNumbers(benchmark::State& state)
{
    Window::Get().Open({.width = 540, .height = 960, .headless = true});
    const TextStyle style{.size = 51, .outline = 7, .heavy = true};
    TextLayout layout;
    unsigned frame = 0;
    const auto draw = [&]() -> Painter& {
        Painter& painter = Window::Get().BeginFrame();
        ++frame;
        for (unsigned i = 0; i < 512; ++i) {
            char text[16];
            *fmt::format_to(text, "{}.{}K", (frame + i) % 90 + 10, i % 10) = 0;
            LayoutText(text, style, layout);
            painter.DrawText(layout, {static_cast<float>(i % 16) * 60 - 480, static_cast<float>(i / 16) * 50 - 800});
        }
        return painter;
    };
    draw(); // allocates memory for glyphs
    for (auto _ : state)
        Submit(state, draw());
    Window::Get().Close();
}
LIMIT(FloatingNumbers, 1.0, "ms");

constexpr int Quads = 2000;

void PainterQuads(benchmark::State& state)
{
    Window::Get().Open({.width = 540, .height = 960, .headless = true});
    Texture texture(Bitmap(512, 512, 0xff808080));
    std::vector<Sprite> sprites;
    for (int i = 0; i < 256; ++i)
        sprites.push_back(MakeSprite(texture, i));
    for (auto _ : state) {
        Painter& painter = Window::Get().BeginFrame();
        for (int i = 0; i < Quads; ++i)
            painter.DrawSprite(
                sprites[i % 256],
                {{static_cast<float>(i % 50) * 20 - 500, static_cast<float>(i / 50) * 40 - 800}, {40, 40}});
        Submit(state, painter);
    }
    Window::Get().Close();
}

// The same quads drawn with SDL alone, as the baseline.
void BareQuads(benchmark::State& state)
{
    Window::Get().Open({.width = 540, .height = 960, .headless = true});
    SDL_Renderer* renderer = Window::GetRenderer();
    Texture texture(Bitmap(512, 512, 0xff808080));
    std::vector<SDL_Vertex> vertices(Quads * 4);
    std::vector<int> indices;
    for (int i = 0; i < Quads; ++i)
        for (const int corner : {0, 1, 2, 0, 2, 3})
            indices.push_back(i * 4 + corner);
    for (auto _ : state) {
        for (int i = 0; i < Quads; ++i) {
            const float x = static_cast<float>(i % 50) * 10 + 20;
            const float y = static_cast<float>(40 - i / 50) * 20 + 60;
            const float u = static_cast<float>(i % 16) / 16;
            const float v = static_cast<float>(i / 16 % 16) / 16;
            const SDL_Color white{255, 255, 255, 255};
            SDL_Vertex* vertex = &vertices[i * 4];
            vertex[0] = {{x, y}, white, {u, v}};
            vertex[1] = {{x + 20, y}, white, {u + 1 / 16.0f, v}};
            vertex[2] = {{x + 20, y + 20}, white, {u + 1 / 16.0f, v + 1 / 16.0f}};
            vertex[3] = {{x, y + 20}, white, {u, v + 1 / 16.0f}};
        }
        SDL_RenderGeometry(renderer, texture.Use(), vertices.data(), Quads * 4, indices.data(), Quads * 6);
        state.PauseTiming();
        SDL_RenderFlush(renderer);
        state.ResumeTiming();
    }
    Window::Get().Close();
}
LIMIT_RATIO(PainterQuads, BareQuads, 1.5);

} // namespace

} // namespace lantern
