// Puts what the art build has made on one picture, drawn as the game draws it, to be looked at beside a design.
//
//     look OUT.png figures [NAME...]         how they stand; without names all of them
//     look OUT.png clip CLIP NAME...         eight moments of a clip, a row for each figure
//     look OUT.png film NAME COUNT CLIP...   so many frames of clips that follow each other; fewer are larger
//     look OUT.png effects NAME...           five moments of each effect
//     look OUT.png place MAP [NAME...]       a ground with two teams on it, every second name on the right; Map_01:3 is
//                                            its fourth stretch of the road, Map_01:8 the same before another town;
//                                            Wick+Heal:.4 has that effect on it, so far over
//     look OUT.png sprites ATLAS [BEGIN...]  pictures whose names begin like that
#include "engine/device/Clock.h"
#include "engine/draw/SpriteAtlas.h"
#include "engine/draw/Texture.h"
#include "engine/draw/Window.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "engine/world/AnimatedModel.h"
#include "engine/world/BattleMap.h"
#include "engine/world/Effect.h"
#include "engine/world/WorldRenderer.h"

#include <fmt/format.h>
#include <iostream>

namespace lantern {
namespace {

using Words = std::span<const std::string>;

constexpr float UnitOfWorld = 91; // on the canvas, as in a battle
constexpr Vec2 SheetSize{1440, 1920};

// Cells from left to right and from the top down, and what stands in them.
class Sheet
{
public:
    Sheet(int columns, float height) : m_columns(columns), m_cell(SheetSize.x / static_cast<float>(columns), height) {}

    // An object in the middle of the next cell, `foot` above its lower edge.
    SceneObject& Add(const std::string& label, float foot)
    {
        const Vec2 cell =
            m_cell * Vec2{static_cast<float>(m_count % m_columns) + 0.5f, static_cast<float>(m_count / m_columns) + 1};
        ++m_count;
        SceneObject& root = Scene::Get().GetRoot();
        const Vec2 corner{SheetSize.x * -0.5f, SheetSize.y * 0.5f};
        SceneObject& object = root.AddChild(label);
        object.SetPosition(Vec2{corner.x + cell.x, corner.y - cell.y + foot});
        SceneObject& words = root.AddChild("Label");
        words.SetPosition(Vec2{corner.x + cell.x, corner.y - cell.y + 12});
        words.SetSizeDelta({m_cell.x - 6, 20});
        auto& text = words.AddComponent<Text>();
        text.SetLook({.style = {.size = 16, .outline = 4, .align = TextAlign::Centre, .tags = false}});
        text.SetText(label);
        return object;
    }

    Vec2 GetCell() const { return m_cell; }

private:
    int m_columns;
    Vec2 m_cell;
    int m_count = 0;
};

AnimatedModel& AddFigure(SceneObject& object, const std::string& name, float scale)
{
    object.SetScale(UnitOfWorld * scale);
    auto& figure = object.AddComponent<AnimatedModel>();
    figure.SetModel(ModelLibrary::Get().Find(name));
    return figure;
}

void ShowFigures(Words names)
{
    const std::vector<std::string> all = ModelLibrary::Get().GetNames();
    if (names.empty())
        names = all;
    const int columns = names.size() > 40 ? 14 : 7;
    Sheet sheet(columns, 1900.0f / static_cast<float>(columns));
    for (const std::string& name : names)
        AddFigure(sheet.Add(name, 44), name, 7.0f / static_cast<float>(columns));
}

void ShowClip(const std::string& clip, Words names)
{
    constexpr int moments = 8;
    Sheet sheet(moments, 190);
    for (const std::string& name : names)
        for (int i = 0; i < moments; ++i) {
            AnimatedModel& figure = AddFigure(sheet.Add(i ? "" : name, 40), name, 0.7f);
            figure.SampleClip(clip, 0);
            figure.SetTime(figure.GetLength() * static_cast<float>(i) / (moments - 0.99f));
            Clock::Get().Advance(1); // movements of the clip before have run out
            figure.OnUpdate();
        }
}

// Lets clips follow each other as in a battle, where a loop goes on until something happens.
void RunClips(AnimatedModel& figure, Words clips, float time)
{
    constexpr float step = 1 / 60.0f;
    Painter rehearsal; // what hangs loosely has to see every frame
    float left = 0;
    for (size_t next = 0; time > 0; time -= step, left -= step) {
        if (left <= 0 && next < clips.size()) {
            figure.Play(clips[next], clips[next] == "Idle" || clips[next] == "Run");
            left = figure.GetLength();
            ++next;
        }
        Clock::Get().Advance(step);
        figure.OnUpdate();
        rehearsal.Begin({}, {});
        figure.OnDraw(rehearsal);
    }
    Clock::Get().Advance(0);
}

void ShowFilm(const std::string& name, int count, Words clips)
{
    const int columns = static_cast<int>(std::ceil(std::sqrt(static_cast<float>(count))));
    Sheet sheet(columns, SheetSize.y / static_cast<float>(columns));
    const SkeletalModel* model = ModelLibrary::Get().Find(name);
    float length = 0;
    for (const std::string& clip : clips)
        length += model && model->FindClip(clip) ? model->FindClip(clip)->seconds : 0;
    for (int i = 0; i < count; ++i) {
        const float time = length * static_cast<float>(i) / static_cast<float>(count);
        AnimatedModel& figure =
            AddFigure(sheet.Add(fmt::format("{:.2f}", time), 50), name, 6.0f / static_cast<float>(columns));
        RunClips(figure, clips, time);
    }
}

void ShowEffects(Words names)
{
    constexpr int moments = 5;
    Sheet sheet(moments, 240);
    for (const std::string& name : names)
        for (int i = 0; i < moments; ++i) {
            SceneObject& object = sheet.Add(i ? "" : name, 50);
            object.SetScale(UnitOfWorld * 0.7f);
            auto& effect = object.AddComponent<Effect>();
            effect.Play(name);
            const EffectDefinition* definition = EffectDefinition::Find(name);
            const float moment = definition ? definition->seconds * (0.1f + 0.2f * static_cast<float>(i)) : 0;
            for (float time = 0; time < moment; time += 0.01f) {
                Clock::Get().Advance(0.01);
                effect.OnUpdate();
            }
        }
}

// "Heal:.4"
void AddEffect(SceneObject& object, const std::string& words)
{
    const size_t colon = words.find(':');
    auto& effect = object.AddComponent<Effect>();
    effect.Play(words.substr(0, colon));
    const float part = colon == std::string::npos ? 0.4f : std::strtof(words.c_str() + colon + 1, nullptr);
    const EffectDefinition* definition = EffectDefinition::Find(words.substr(0, colon));
    Clock::Get().Advance(definition ? definition->seconds * part : 0);
    effect.OnUpdate();
}

void ShowPlace(const std::string& map, Words names)
{
    SceneObject& root = Scene::Get().GetRoot();
    SceneObject& camera = root.AddChild("Camera");
    camera.SetPosition({0, 12.5f, -13.4f});
    camera.SetRotation({45, 0, 0});
    SceneObject& world = root.AddChild("World");
    world.AddComponent<WorldRenderer>().SetCamera(camera.AddComponent<Camera>());
    const size_t colon = map.find(':');
    const int stretch = colon == std::string::npos ? -1 : std::atoi(map.c_str() + colon + 1);
    BuildBattleMap(world, map.substr(0, colon), {.stretch = stretch, .air = stretch, .town = stretch / 5});
    for (size_t i = 0; i < names.size(); ++i) {
        const std::string name = names[i].substr(0, names[i].find('+'));
        SceneObject& object = world.AddChild(name);
        const bool isFoe = i % 2;
        const auto row = static_cast<float>(i / 2);
        object.SetPosition({(isFoe ? 1 : -1) * (1.5f + std::fmod(row, 3.0f) * 1.3f), 0, 3 - row * 0.8f});
        object.SetRotation({0, isFoe ? 180.0f : 0.0f, 0});
        auto& figure = object.AddComponent<AnimatedModel>();
        figure.SetModel(ModelLibrary::Get().Find(name));
        figure.SetLantern(isFoe ? LanternLight::None : LanternLight::Warm);
        if (name != names[i])
            AddEffect(object, names[i].substr(name.size() + 1));
    }
}

void ShowSprites(const std::string& atlas, Words beginnings)
{
    Sheet sheet(12, 140);
    for (const auto& [name, sprite] : SpriteAtlas::Get(atlas).GetSprites()) {
        if (!beginnings.empty() &&
            std::ranges::none_of(beginnings, [&](const auto& word) { return name.starts_with(word); }))
            continue;
        SceneObject& object = sheet.Add(name, 76);
        object.SetSizeDelta(sprite.size * std::min({1.0f, 112 / sprite.size.x, 112 / sprite.size.y}));
        object.AddComponent<Image>().SetSprite(&sprite);
    }
}

bool Show(const std::string& kind, Words words)
{
    if (kind == "figures")
        ShowFigures(words);
    else if (kind == "clip" && words.size() > 1)
        ShowClip(words[0], words.subspan(1));
    else if (kind == "film" && words.size() > 2)
        ShowFilm(words[0], std::atoi(words[1].c_str()), words.subspan(2));
    else if (kind == "effects")
        ShowEffects(words);
    else if (kind == "place" && !words.empty())
        ShowPlace(words[0], words.subspan(1));
    else if (kind == "sprites" && !words.empty())
        ShowSprites(words[0], words.subspan(1));
    else
        return false;
    return true;
}

} // namespace
} // namespace lantern

int main(int count, char** values)
{
    using namespace lantern;
    const std::vector<std::string> words(values + 1, values + count);
    Texture::SetSynchronousLoading(true);
    Window::Get().Open({.width = 1440, .height = 1920, .headless = true});
    SpriteAtlas::SetScale(1);
    Scene::Get().GetRoot().SetSizeDelta(SheetSize);
    if (words.size() < 2 || !Show(words[1], Words(words).subspan(2))) {
        std::cerr << "Usage: look OUT.png figures [NAME...] | clip CLIP NAME... | film NAME COUNT CLIP... | effects "
                     "NAME... | "
                     "place MAP [NAME...] | "
                     "sprites ATLAS [BEGIN...]\n";
        return 2;
    }
    Scene::Get().Draw(Window::Get().BeginFrame({0.25f, 0.41f, 0.56f, 1}));
    const bool saved = SaveBitmap(Window::Get().CaptureFrame(), words[0]);
    Scene::Get().Clear();
    Window::Get().Close();
    return saved ? 0 : 1;
}
