#include "ui/ObjectManager.h"

#include "core/constants/Assets.h"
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
#include <utility>

namespace lantern {

namespace {

constexpr double MaxIdleSeconds = 600;
constexpr Vec3 ParkingPosition{10000, 0, 0};
constexpr std::string_view LayoutFolder = "UI/";

} // namespace

SceneObject* ObjectManager::LoadObject(std::string_view folder, std::string_view name)
{
    const auto find = [&](bool active) {
        return std::ranges::find_if(m_pool, [&](const TimedObjectEntry& entry) {
            return entry.object && entry.object->IsActiveSelf() == active && entry.object->GetName() == name;
        });
    };
    auto found = m_pool.end();
    if (folder == GameConstants::ResPathUIPopup)
        found = find(true);
    if (found == m_pool.end())
        found = find(false);
    const double now = Clock::Get().GetRealTime();
    if (found != m_pool.end()) {
        found->lastUsed = now;
        SceneObject& object = *found->object;
        object.SetActive(true);
        return &object;
    }
    const std::string layout = fmt::format("{}/{}", folder.substr(LayoutFolder.size()), name);
    if (!Layouts::Get().Find(layout))
        return nullptr;
    SceneObject& created = Layouts::Get().Create(layout, GetObject());
    created.SetName(std::string(name));
    m_pool.push_back({created, now});
    return &created;
}

Component* ObjectManager::LoadUI(std::string_view folder, std::string_view name)
{
    const ScreenClass* screen = FindScreenClass(name);
    SceneObject* object = screen ? LoadObject(folder, name) : nullptr;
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

void ObjectManager::UnLoadObject(SceneObject* object)
{
    if (!object || object->IsDestroyed())
        return;
    Tween::StopAll(*object);
    object->SetActive(false);
    object->SetParent(GetObject());
    object->SetPosition(ParkingPosition);
}

void ObjectManager::ChangeGameScene()
{
    const double now = Clock::Get().GetRealTime();
    std::erase_if(m_pool, [now](TimedObjectEntry& entry) {
        if (!entry.object)
            return true;
        if (entry.object->IsActiveSelf()) {
            entry.lastUsed = now;
            return false;
        }
        if (now - entry.lastUsed < MaxIdleSeconds)
            return false;
        entry.object->Destroy();
        return true;
    });
    SoundService::Instance().StopAllSounds();
}

void ObjectManager::Clear()
{
    for (const TimedObjectEntry& entry : std::exchange(m_pool, {}))
        if (entry.object)
            entry.object->Destroy();
}

} // namespace lantern
