#include "app/Gallery.h"

#include "app/WidgetTour.h"
#include "engine/async/Task.h"
#include "engine/device/Paths.h"
#include "engine/draw/SpriteAtlas.h"
#include "engine/motion/SkeletalModel.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene3d/AnimatedModel.h"
#include "engine/scene3d/Effect.h"
#include "engine/scene3d/EffectDefinition.h"
#include "engine/scene3d/Renderer3D.h"
#include "engine/sound/Mixer.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "ui/battle/BattleMap.h"
#include "ui/battle/LanternLight.h"
#include "ui/shared/TextPalette.h"

#include <algorithm>
#include <array>
#include <fmt/format.h>

namespace lantern {

namespace {

constexpr float WorldUnit = 91; // on the canvas, as in a battle
constexpr Vec2 PageSize{1080, 1560};
constexpr float PageMiddle = 40;
constexpr Colour Backdrop{0.25f, 0.39f, 0.55f, 1}; // background, on which figures and effects stand out
constexpr std::array Clips{"Idle", "Run", "Damage", "Win", "Die", "Skill01", "Skill02", "Skill03"};

SceneObject& AddText(SceneObject& parent, const std::string& name, const std::string& content, Vec2 position, Vec2 size,
                     float fontSize)
{
    SceneObject& object = parent.AddChild(name);
    object.SetPosition(position);
    object.SetSizeDelta(size);
    auto& text = object.AddComponent<Text>();
    text.SetLook({.style = {.size = fontSize, .outline = fontSize / 12, .align = TextAlign::Centre}});
    text.SetColour(TextPalette::Cream);
    text.SetText(content);
    return object;
}

void AddButton(SceneObject& parent, const std::string& name, Vec2 position, Vec2 size, std::function<void()> click)
{
    SceneObject& object = parent.AddChild(name);
    object.SetPosition(position);
    object.SetSizeDelta(size);
    object.AddComponent<Image>().SetSprite(SpriteAtlas::Get("Lobby").Find("small_unlit"));
    object.AddComponent<Button>().SetOnClick(std::move(click));
    AddText(object, "Text", name, {}, size, 26);
}

AnimatedModel& AddModel(SceneObject& cell, const std::string& name, const std::string& clip, float height, float scale)
{
    SceneObject& object = cell.AddChild(clip);
    object.SetPosition(Vec2{0, height});
    object.SetScale(scale);
    auto& model = object.AddComponent<AnimatedModel>();
    model.SetModel(ModelLibrary::Get().Find(name));
    model.Play(clip, true);
    return model;
}

// --- categories ---

std::vector<std::string> FindSprites(std::string_view atlas, bool large)
{
    constexpr float MaxIconSize = 200;
    std::vector<std::string> names;
    for (const auto& [name, sprite] : SpriteAtlas::Get(atlas).GetSprites())
        if ((std::max(sprite.size.x, sprite.size.y) > MaxIconSize) == large)
            names.push_back(name);
    return names;
}

void ShowSprite(SceneObject& cell, const Sprite& sprite)
{
    const Vec2 room = cell.GetSize() - Vec2{16, 40};
    const float scale = std::min({1.0f, room.x / sprite.size.x, room.y / sprite.size.y});
    SceneObject& object = cell.AddChild("Picture");
    object.SetPosition(Vec2{0, 12});
    object.SetSizeDelta(sprite.size);
    object.SetScale(scale);
    object.AddComponent<Image>().SetSprite(&sprite);
}

Gallery::Category MakeSpriteCategory(std::string name, std::string atlas, bool large, int columns, int rows)
{
    return {
        std::move(name), columns, rows, FindSprites(atlas, large),
        [atlas](SceneObject& cell, const std::string& item) { ShowSprite(cell, *SpriteAtlas::Get(atlas).Find(item)); }};
}

Gallery::Category MakeModelCategory()
{
    return {"Figures", 4, 5, ModelLibrary::Get().GetNames(),
            [](SceneObject& cell, const std::string& item) { AddModel(cell, item, "Idle", -110, WorldUnit); }};
}

// One model on each page: large, and in all its clips.
Gallery::Category MakeClipCategory()
{
    return {"Clips", 1, 1, ModelLibrary::Get().GetNames(), [](SceneObject& cell, const std::string& item) {
                AddModel(cell, item, "Idle", 60, 3 * WorldUnit);
                for (size_t i = 0; i < Clips.size(); ++i) {
                    SceneObject& slot = cell.AddChild(Clips[i]);
                    slot.SetPosition(Vec2{-390 + static_cast<float>(i % 4) * 260, i < 4 ? -330.0f : -650.0f});
                    AddModel(slot, item, Clips[i], 0, WorldUnit).SetShadow(true);
                    AddText(slot, "Name", Clips[i], {0, -40}, {240, 30}, 22);
                }
            }};
}

Gallery::Category MakeEffectCategory()
{
    std::vector<std::string> names;
    for (const auto& [name, definition] : EffectDefinition::GetAll())
        names.push_back(name);
    return {"Effects", 3, 4, std::move(names), [](SceneObject& cell, const std::string& item) {
                const AnimatedModel& model = AddModel(cell, "Wick", "Idle", -110, WorldUnit * 0.8f);
                auto& effect = model.GetObject().AddComponent<Effect>();
                effect.Play(item);
                StartRoutine(cell.GetTaskScope(), [&effect, item]() -> Task<> {
                    for (;; co_await NextFrame())
                        if (effect.IsOver())
                            effect.Play(item);
                });
            }};
}

Gallery::Category MakeGroundCategory()
{
    std::vector<std::string> names;
    for (int i = 1; i <= 7; ++i)
        names.push_back(fmt::format("Map_{:02}", i));
    return {"Grounds", 1, 1, std::move(names), [](SceneObject& cell, const std::string& item) {
                SceneObject& camera = cell.AddChild("Camera");
                camera.SetPosition({0, 12.5f, -13.4f});
                camera.SetRotation({45, 0, 0});
                SceneObject& world = cell.AddChild("World");
                world.AddComponent<Renderer3D>().SetCamera(camera.AddComponent<Camera>());
                BuildBattleMap(world, item);
                const auto names = ModelLibrary::Get().GetNames();
                for (size_t i = 0; i < 16; ++i) {
                    SceneObject& unit = world.AddChild("Unit");
                    const bool isEnemy = i % 2;
                    unit.SetPosition({(isEnemy ? 2.0f : -4.0f) + static_cast<float>(i / 2 % 2) * 2, 0,
                                      static_cast<float>(i / 4) * 1.8f - 3});
                    unit.SetRotation({0, isEnemy ? 180.0f : 0.0f, 0});
                    auto& model = unit.AddComponent<AnimatedModel>();
                    model.SetModel(ModelLibrary::Get().Find(names[i * 37 % names.size()]));
                    if (!isEnemy)
                        unit.AddComponent<LanternLight>(model, LanternLight::Warm);
                    model.Play(i % 3 ? "Idle" : "Run", true);
                }
            }};
}

Gallery::Category MakeSoundCategory()
{
    namespace fs = std::filesystem;
    const fs::path folder = Paths::Get().assets / "sound";
    std::vector<std::string> names;
    std::error_code error;
    for (const auto& file : fs::recursive_directory_iterator(folder, error))
        if (file.is_regular_file())
            names.push_back(fs::relative(file.path(), folder).replace_extension().string());
    std::ranges::sort(names);
    return {"Sounds", 3, 14, std::move(names), [](SceneObject& cell, const std::string& item) {
                AddButton(cell, "Play", {0, 20}, {300, 56}, [item] {
                    Mixer::Get().StopEffects();
                    if (item.starts_with("BGM")) {
                        Mixer::Get().StopMusic(); // so that it begins anew
                        Mixer::Get().PlayMusic(item);
                    } else {
                        Mixer::Get().PlayEffect(item);
                    }
                });
            }};
}

} // namespace

void Gallery::OnCreate()
{
    m_categories.push_back(MakeModelCategory());
    m_categories.push_back(MakeClipCategory());
    m_categories.push_back(MakeSpriteCategory("Icons", "Lobby", false, 6, 8));
    m_categories.push_back(MakeSpriteCategory("Pictures", "Lobby", true, 2, 4));
    m_categories.push_back(MakeSpriteCategory("Faces", "Emoticon", false, 4, 5));
    m_categories.push_back(MakeGroundCategory());
    m_categories.push_back(MakeEffectCategory());
    m_categories.push_back(MakeSoundCategory());

    SceneObject& object = GetObject();
    object.SetAnchors({0, 0}, {1, 1});
    auto& ground = object.AddComponent<Image>();
    ground.SetPlain();
    ground.SetColour(Backdrop);
    m_cells = object.AddChild("Page");
    m_cells->SetPosition(Vec2{0, PageMiddle});
    m_cells->SetSizeDelta(PageSize);

    for (size_t i = 0; i < m_categories.size(); ++i) {
        const auto column = static_cast<float>(i % 8);
        AddButton(object, m_categories[i].name, {-462 + column * 132, -890}, {128, 60}, [this, i] { Open(i, 0); });
    }
    AddButton(object, "Widgets", {0, 890}, {300, 64}, &WidgetTour::Open);
    AddButton(object, "Back", {-440, -810}, {160, 64}, [this] { TurnPage(-1); });
    AddButton(object, "Next", {440, -810}, {160, 64}, [this] { TurnPage(1); });
    m_title = AddText(object, "Title", "", {0, -810}, {640, 60}, 34);
    Open(0, 0);
}

size_t Gallery::GetPageCount() const
{
    const Category& category = m_categories[m_category];
    const auto perPage = static_cast<size_t>(category.columns * category.rows);
    return std::max<size_t>(1, (category.items.size() + perPage - 1) / perPage);
}

void Gallery::TurnPage(int pages)
{
    const size_t count = GetPageCount();
    Open(m_category, (m_page + count + static_cast<size_t>(pages)) % count);
}

void Gallery::Open(size_t index, size_t page)
{
    m_category = index;
    m_page = page;
    const Category& category = m_categories[index];
    while (!m_cells->GetChildren().empty())
        m_cells->GetChildren().back()->Destroy();
    const Vec2 size{PageSize.x / static_cast<float>(category.columns), PageSize.y / static_cast<float>(category.rows)};
    const auto perPage = static_cast<size_t>(category.columns * category.rows);
    for (size_t i = 0; i < perPage && page * perPage + i < category.items.size(); ++i) {
        const std::string& item = category.items[page * perPage + i];
        const auto column = static_cast<float>(i % category.columns);
        const auto row = static_cast<float>(i / category.columns);
        SceneObject& cell = m_cells->AddChild(item);
        cell.SetSizeDelta(size);
        cell.SetPosition(Vec2{(column + 0.5f) * size.x - PageSize.x / 2, PageSize.y / 2 - (row + 0.5f) * size.y});
        category.show(cell, item);
        AddText(cell, "Name", item, {0, 14 - size.y / 2}, {size.x - 8, 26}, 20);
    }
    m_title->GetComponent<Text>()->SetText(fmt::format("{} {} of {}", category.name, page + 1, GetPageCount()));
}

} // namespace lantern
