// Screens, overlays and battle texts, which are shown for a while and then put away. What is closed is parked here and
// handed out again the next time. Parked objects that nobody asked for in ten minutes go at the next change of the
// scene.
#pragma once

#include "engine/scene/ClassName.h"
#include "engine/scene/MonoSingleton.h"

#include <string_view>
#include <vector>

namespace lantern {

class ObjectManager : public MonoSingletonT<ObjectManager>
{
public:
    // Driven by the class of its name, on the layer of popups: a parked one, or a new one. A screen of "UI/Popup" that
    // is open is handed out again instead. None, and a note, when there is no such layout or class.
    Component* LoadUI(std::string_view folder, std::string_view name);
    template <class T>
    T* LoadUI(std::string_view folder)
    {
        return dynamic_cast<T*>(LoadUI(folder, ClassName<T>()));
    }
    void UnLoadObject(SceneObject* object); // parks it; its tweens end

    void ChangeGameScene();
    void Reset(); // closes all open screens and overlays
    void Clear(); // destroys all of them, parked or not

private:
    SceneObject* LoadObject(std::string_view folder, std::string_view name);

    struct TimedObjectEntry
    {
        WeakRef<SceneObject> object;
        double handedOut; // when, in real time
    };

    std::vector<TimedObjectEntry> m_pool;
};

} // namespace lantern
