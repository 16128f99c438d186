#include "ui/ObjectManager.h"

#include "core/LogUtil.h"
#include "engine/device/Clock.h"
#include "engine/motion/Tween.h"
#include "engine/ui/Layouts.h"
#include "ui/ScreenClasses.h"
#include "ui/SoundService.h"
#include "ui/UIManager.h"
#include "ui/UIPopupBase.h"

#include <algorithm>
#include <fmt/format.h>

namespace lantern {

namespace {

constexpr double KeepSeconds = 600;
constexpr Vec3 ParkingPlace{10000, 0, 0};
constexpr std::string_view LayoutFolder = "UI/";

// Layouts stand in folders like "Popup", templates are asked for by "UI/Popup".
SceneObject* MakeLayout(const std::string& path, SceneObject& parent)
{
    const std::string_view name = std::string_view(path).substr(LayoutFolder.size());
    return Layouts::Get().Find(name) ? &Layouts::Get().Create(name, parent) : nullptr;
}

} // namespace

void ObjectManager::Init()
{
    SetMaker(ObjectKind::UI, MakeLayout);
}

SceneObject* ObjectManager::LoadObject(ObjectKind kind, std::string_view folder, std::string_view name)
{
    auto& entries = m_pool[static_cast<size_t>(kind)];
    const auto find = [&](bool active) {
        return std::ranges::find_if(entries, [&](const TimedObjectEntry& entry) {
            return entry.object && entry.object->IsActiveSelf() == active && entry.object->GetName() == name;
        });
    };
    auto found = entries.end();
    if (folder == "UI/Popup")
        found = find(true);
    if (found == entries.end())
        found = find(false);
    const double now = Clock::Get().GetRealTime();
    if (found != entries.end()) {
        found->handedOut = now;
        SceneObject& object = *found->object;
        object.SetActive(true);
        return &object;
    }
    const std::string path = fmt::format("{}/{}", folder, name);
    const Maker& maker = m_makers[static_cast<size_t>(kind)];
    SceneObject* made = maker ? maker(path, GetObject()) : nullptr;
    if (!made) {
        LogUtil::Log("There is no template {}.", path);
        return nullptr;
    }
    made->SetName(std::string(name));
    entries.push_back({made, now});
    return made;
}

Component* ObjectManager::LoadUI(std::string_view folder, std::string_view name)
{
    const ScreenClass* screen = FindScreenClass(name);
    SceneObject* object = screen ? LoadObject(ObjectKind::UI, folder, name) : nullptr;
    if (!object) {
        LogUtil::Log("LoadUI Error: {}", name);
        return nullptr;
    }
    Component& component = screen->attach(*object);
    if (auto* popup = dynamic_cast<UIPopupBase*>(&component))
        if (SceneObject* close = object->Find("Esc"))
            close->GetOrAddComponent<Button>().SetOnClick([popup] { popup->OnClickEsc(); });
    UIManager::Instance().SetPopupParent(*object);
    return &component;
}

SceneObject* ObjectManager::LoadMap(int number)
{
    return LoadObject(ObjectKind::MAP, "Map", fmt::format("Map_{:02}", number));
}

void ObjectManager::UnLoadObject(SceneObject* object)
{
    if (!object || object->IsDestroyed())
        return;
    Tween::StopAll(*object);
    object->SetActive(false);
    object->SetParent(GetObject());
    object->SetPosition(ParkingPlace);
}

void ObjectManager::ChangeGameScene()
{
    const double now = Clock::Get().GetRealTime();
    for (auto& entries : m_pool)
        std::erase_if(entries, [now](TimedObjectEntry& entry) {
            if (!entry.object)
                return true;
            if (entry.object->IsActiveSelf()) {
                entry.handedOut = now;
                return false;
            }
            if (now - entry.handedOut < KeepSeconds)
                return false;
            entry.object->Destroy();
            return true;
        });
    SoundService::Instance().StopAllSounds();
}

void ObjectManager::Reset()
{
    // Closing one may open another: the list is walked by index, from the newest.
    auto& entries = m_pool[static_cast<size_t>(ObjectKind::UI)];
    for (size_t i = entries.size(); i-- > 0;)
        if (SceneObject* object = entries[i].object.Get(); object && object->IsActiveSelf())
            UnLoadObject(object);
}

} // namespace lantern
