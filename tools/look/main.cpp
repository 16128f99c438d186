// Renders models, animations, effects, maps and sprites with the game's renderer into one PNG, to check them by eye.
//
//     look OUT.png figures [NAME...]          idle models; without names all of them
//     look OUT.png clip CLIP NAME...          eight frames of an animation clip, a row for each model
//     look OUT.png film NAME COUNT CLIP...    COUNT frames of consecutive clips; fewer are larger
//     look OUT.png effects NAME...            five frames of each effect
//     look OUT.png place MAP [NAME...]        a battle map with two teams, every second name on the right; Map_01:3 is
//                                             the map's fourth stretch of road, Map_01:8 the same before another town;
//                                             Wick+Heal:.4 shows that effect on the model, 40 % over
//     look OUT.png sprites ATLAS [PREFIX...]  sprites whose names have one of the prefixes
#include "engine/device/Clock.h"
#include "engine/draw/SpriteAtlas.h"
#include "engine/draw/Texture.h"
#include "engine/draw/Window.h"
#include "engine/scene/Scene.h"
#include "engine/scene3d/AnimatedModel.h"
#include "engine/scene3d/Effect.h"
#include "engine/scene3d/Renderer3D.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "ui/battle/BattleMap.h"
#include "ui/battle/LanternLight.h"

#include <fmt/format.h>
#include <iostream>

namespace lantern {
namespace {

using Arguments = std::span<const std::string>;

constexpr float PixelsPerUnit = 91; // as in a battle
constexpr Vec2 PictureSize{1440, 1920};

// A grid of labelled cells, filled row by row.
class Grid
{
public:
    Grid(int columns, float height) : m_columns(columns), m_cell(PictureSize.x / static_cast<float>(columns), height) {}

    // An object centred in the next cell, `baseline` above its lower edge.
    SceneObject& Add(const std::string& label, float baseline)
    {
        const Vec2 cell =
            m_cell * Vec2{static_cast<float>(m_count % m_columns) + 0.5f, static_cast<float>(m_count / m_columns) + 1};
        ++m_count;
        SceneObject& root = Scene::Get().GetRoot();
        const Vec2 corner{PictureSize.x * -0.5f, PictureSize.y * 0.5f};
        SceneObject& object = root.AddChild(label);
        object.SetPosition(Vec2{corner.x + cell.x, corner.y - cell.y + baseline});
        SceneObject& caption = root.AddChild("Label");
        caption.SetPosition(Vec2{corner.x + cell.x, corner.y - cell.y + 12});
        caption.SetSizeDelta({m_cell.x - 6, 20});
        auto& text = caption.AddComponent<Text>();
        text.SetLook({.style = {.size = 16, .outline = 4, .align = TextAlign::Centre, .parseTags = false}});
        text.SetText(label);
        return object;
    }

    Vec2 GetCell() const { return m_cell; }

private:
    int m_columns;
    Vec2 m_cell;
    int m_count = 0;
};

AnimatedModel& AddModel(SceneObject& object, const std::string& name, float scale)
{
    object.SetScale(PixelsPerUnit * scale);
    auto& model = object.AddComponent<AnimatedModel>();
    model.SetModel(ModelLibrary::Get().Find(name));
    return model;
}

void ShowModels(Arguments names)
{
    const std::vector<std::string> all = ModelLibrary::Get().GetNames();
    if (names.empty())
        names = all;
    const int columns = names.size() > 40 ? 14 : 7;
    Grid grid(columns, 1900.0f / static_cast<float>(columns));
    for (const std::string& name : names)
        AddModel(grid.Add(name, 44), name, 7.0f / static_cast<float>(columns));
}

void ShowClip(const std::string& clip, Arguments names)
{
    constexpr int frames = 8;
    Grid grid(frames, 190);
    for (const std::string& name : names)
        for (int i = 0; i < frames; ++i) {
            AnimatedModel& model = AddModel(grid.Add(i ? "" : name, 40), name, 0.7f);
            model.SampleClip(clip, 0);
            model.SetTime(model.GetLength() * static_cast<float>(i) / (frames - 0.99f));
            Clock::Get().Advance(1); // ends the blending from the previous clip
            model.OnUpdate();
        }
}

// Plays clips one after the other as a battle does, up to the given time.
void PlayClips(AnimatedModel& model, Arguments clips, float time)
{
    constexpr float step = 1 / 60.0f;
    Painter unused; // drawing every frame simulates hair and cloth
    float remaining = 0;
    for (size_t next = 0; time > 0; time -= step, remaining -= step) {
        if (remaining <= 0 && next < clips.size()) {
            model.Play(clips[next], clips[next] == "Idle" || clips[next] == "Run");
            remaining = model.GetLength();
            ++next;
        }
        Clock::Get().Advance(step);
        model.OnUpdate();
        unused.Begin({}, {});
        model.OnDraw(unused);
    }
    Clock::Get().Advance(0);
}

void ShowFilm(const std::string& name, int count, Arguments clips)
{
    const int columns = static_cast<int>(std::ceil(std::sqrt(static_cast<float>(count))));
    Grid grid(columns, PictureSize.y / static_cast<float>(columns));
    const SkeletalModel* skeletal = ModelLibrary::Get().Find(name);
    float length = 0;
    for (const std::string& clip : clips)
        length += skeletal && skeletal->FindClip(clip) ? skeletal->FindClip(clip)->seconds : 0;
    for (int i = 0; i < count; ++i) {
        const float time = length * static_cast<float>(i) / static_cast<float>(count);
        AnimatedModel& model =
            AddModel(grid.Add(fmt::format("{:.2f}", time), 50), name, 6.0f / static_cast<float>(columns));
        PlayClips(model, clips, time);
    }
}

void ShowEffects(Arguments names)
{
    constexpr int frames = 5;
    Grid grid(frames, 240);
    for (const std::string& name : names)
        for (int i = 0; i < frames; ++i) {
            SceneObject& object = grid.Add(i ? "" : name, 50);
            object.SetScale(PixelsPerUnit * 0.7f);
            auto& effect = object.AddComponent<Effect>();
            effect.Play(name);
            const EffectDefinition* definition = EffectDefinition::Find(name);
            const float end = definition ? definition->seconds * (0.1f + 0.2f * static_cast<float>(i)) : 0;
            for (float time = 0; time < end; time += 0.01f) {
                Clock::Get().Advance(0.01);
                effect.OnUpdate();
            }
        }
}

// For example "Heal:.4", an effect that is 40 % over.
void AddEffect(SceneObject& object, const std::string& argument)
{
    const size_t colon = argument.find(':');
    auto& effect = object.AddComponent<Effect>();
    effect.Play(argument.substr(0, colon));
    const float progress = colon == std::string::npos ? 0.4f : std::strtof(argument.c_str() + colon + 1, nullptr);
    const EffectDefinition* definition = EffectDefinition::Find(argument.substr(0, colon));
    Clock::Get().Advance(definition ? definition->seconds * progress : 0);
    effect.OnUpdate();
}

void ShowMap(const std::string& map, Arguments names)
{
    SceneObject& root = Scene::Get().GetRoot();
    SceneObject& camera = root.AddChild("Camera");
    camera.SetPosition({0, 12.5f, -13.4f});
    camera.SetRotation({45, 0, 0});
    SceneObject& world = root.AddChild("World");
    world.AddComponent<Renderer3D>().SetCamera(camera.AddComponent<Camera>());
    const size_t colon = map.find(':');
    const int stretch = colon == std::string::npos ? -1 : std::atoi(map.c_str() + colon + 1);
    BuildBattleMap(world, map.substr(0, colon), {.stretch = stretch, .weatherStretch = stretch, .town = stretch / 5});
    for (size_t i = 0; i < names.size(); ++i) {
        const std::string name = names[i].substr(0, names[i].find('+'));
        SceneObject& object = world.AddChild(name);
        const bool isEnemy = i % 2;
        const auto row = static_cast<float>(i / 2);
        object.SetPosition({(isEnemy ? 1 : -1) * (1.5f + std::fmod(row, 3.0f) * 1.3f), 0, 3 - row * 0.8f});
        object.SetRotation({0, isEnemy ? 180.0f : 0.0f, 0});
        auto& model = object.AddComponent<AnimatedModel>();
        model.SetModel(ModelLibrary::Get().Find(name));
        if (!isEnemy)
            object.AddComponent<LanternLight>(model, LanternLight::Warm);
        if (name != names[i])
            AddEffect(object, names[i].substr(name.size() + 1));
    }
}

void ShowSprites(const std::string& atlas, Arguments prefixes)
{
    Grid grid(12, 140);
    for (const auto& [name, sprite] : SpriteAtlas::Get(atlas).GetSprites()) {
        if (!prefixes.empty() &&
            std::ranges::none_of(prefixes, [&](const auto& prefix) { return name.starts_with(prefix); }))
            continue;
        SceneObject& object = grid.Add(name, 76);
        object.SetSizeDelta(sprite.size * std::min({1.0f, 112 / sprite.size.x, 112 / sprite.size.y}));
        object.AddComponent<Image>().SetSprite(&sprite);
    }
}

bool Show(const std::string& kind, Arguments arguments)
{
    if (kind == "figures")
        ShowModels(arguments);
    else if (kind == "clip" && arguments.size() > 1)
        ShowClip(arguments[0], arguments.subspan(1));
    else if (kind == "film" && arguments.size() > 2)
        ShowFilm(arguments[0], std::atoi(arguments[1].c_str()), arguments.subspan(2));
    else if (kind == "effects")
        ShowEffects(arguments);
    else if (kind == "place" && !arguments.empty())
        ShowMap(arguments[0], arguments.subspan(1));
    else if (kind == "sprites" && !arguments.empty())
        ShowSprites(arguments[0], arguments.subspan(1));
    else
        return false;
    return true;
}

} // namespace
} // namespace lantern

int main(int count, char** values)
{
    using namespace lantern;
    const std::vector<std::string> arguments(values + 1, values + count);
    Texture::SetSynchronousLoading(true);
    Window::Get().Open({.width = 1440, .height = 1920, .headless = true});
    SpriteAtlas::SetScale(1);
    Scene::Get().GetRoot().SetSizeDelta(PictureSize);
    if (arguments.size() < 2 || !Show(arguments[1], Arguments(arguments).subspan(2))) {
        std::cerr << "Usage: look OUT.png figures [NAME...] | clip CLIP NAME... | film NAME COUNT CLIP... | effects "
                     "NAME... | place MAP [NAME...] | sprites ATLAS [PREFIX...]\n";
        return 2;
    }
    Scene::Get().Draw(Window::Get().BeginFrame({0.25f, 0.41f, 0.56f, 1}));
    const bool saved = SaveBitmap(Window::Get().CaptureFrame(), arguments[0]);
    Scene::Get().Clear();
    Window::Get().Close();
    return saved ? 0 : 1;
}
