// Everything that is shown for a while and then put away: screens, battle texts, effects, figures, maps. What is closed
// is parked here and handed out again the next time. Parked objects that nobody asked for in ten minutes go at the next
// change of the scene.
#pragma once

#include "core/ScreenTypes.h"
#include "engine/scene/MonoSingleton.h"

#include <array>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace lantern {

class ObjectManager : public MonoSingletonT<ObjectManager>
{
public:
    // Makes a new object of a template under `parent`; none when there is no such template.
    using Maker = std::function<SceneObject*(const std::string& path, SceneObject& parent)>;
    void SetMaker(ObjectKind kind, Maker maker) { m_makers[static_cast<size_t>(kind)] = std::move(maker); }

    void Init();

    // A parked object of this template, or a new one. A screen of "UI/Popup" that is open is handed out again instead.
    SceneObject* LoadObject(ObjectKind kind, std::string_view folder, std::string_view name);

    // A screen, overlay or battle text, driven by the class of its name, on the layer of popups.
    Component* LoadUI(std::string_view folder, std::string_view name);
    template <class T>
    T* LoadUI(std::string_view folder)
    {
        return dynamic_cast<T*>(LoadUI(folder, ClassName<T>()));
    }
    SceneObject* LoadEffect(std::string_view name) { return LoadObject(ObjectKind::EFFECT, "Effect", name); }
    SceneObject* LoadChar(std::string_view model) { return LoadObject(ObjectKind::CHAR, "Char", model); }
    SceneObject* LoadMap(int number);

    void UnLoadObject(SceneObject* object); // parks it; its tweens end

    void ChangeGameScene();
    void Reset(); // closes all open screens and overlays

private:
    struct TimedObjectEntry
    {
        Ref<SceneObject> object;
        double handedOut; // when, in real time
    };

    std::array<std::vector<TimedObjectEntry>, static_cast<size_t>(ObjectKind::MAX)> m_pool;
    std::array<Maker, static_cast<size_t>(ObjectKind::MAX)> m_makers;
};

} // namespace lantern
