// Drawing a full battle: animated models of both teams, their lights, and the map.
#include "engine/device/Clock.h"
#include "engine/draw/Window.h"
#include "engine/scene/Scene.h"
#include "engine/scene3d/AnimatedModel.h"
#include "engine/scene3d/Renderer3D.h"
#include "Limits.h"
#include "ui/battle/BattleMap.h"
#include "ui/battle/LanternLight.h"

#include <SDL.h>

namespace lantern {

static void BattleFrame(benchmark::State& state)
{
    constexpr int models = 36;
    constexpr const char* clips[] = {"Run", "Idle", "Skill01", "Damage"};
    const std::vector<std::string> names = ModelLibrary::Get().GetNames();
    if (names.empty())
        return state.SkipWithError("the art is not built");
    Window::Get().Open({.width = 540, .height = 960, .headless = true});
    SceneObject& root = Scene::Get().GetRoot();
    root.SetSizeDelta(Window::Get().GetView().size);
    SceneObject& camera = root.AddChild("Camera");
    camera.SetPosition({0, 12.5f, -13.4f});
    camera.SetRotation({45, 0, 0});
    SceneObject& world = root.AddChild("World");
    world.AddComponent<Renderer3D>().SetCamera(camera.AddComponent<Camera>());
    BuildBattleMap(world, "Map_01");
    for (int i = 0; i < models; ++i) {
        SceneObject& object = world.AddChild("Model");
        object.SetPosition({static_cast<float>(i % 6) - 3, 0, static_cast<float>(i / 6) - 3});
        auto& model = object.AddComponent<AnimatedModel>();
        model.SetModel(ModelLibrary::Get().Find(names[i * names.size() / models]));
        if (i % 2)
            object.AddComponent<LanternLight>(model, LanternLight::Warm);
        model.Play(clips[i % 4], true);
    }
    const auto draw = [] {
        Clock::Get().Advance(1 / 60.0);
        Scene::Get().Update();
        Painter& painter = Window::Get().BeginFrame();
        Scene::Get().Draw(painter);
        painter.Submit(Window::GetRenderer());
    };
    draw(); // loads the atlas pages
    for (auto _ : state) {
        draw();
        state.PauseTiming();
        SDL_RenderFlush(Window::GetRenderer());
        state.ResumeTiming();
    }
    Scene::Get().Clear();
    Window::Get().Close();
}
LIMIT(BattleFrame, 1.5, "ms");

} // namespace lantern
