// Object pool for screens, overlays and battle texts: closed ones are kept and reused. Those that haven't been used for
// ten minutes are destroyed at the next change of the scene.
#pragma once

#include "engine/scene/ClassName.h"
#include "engine/scene/MonoSingleton.h"

#include <string_view>
#include <vector>

namespace lantern {

class ObjectManager : public MonoSingletonT<ObjectManager>
{
public:
    // Takes the screen with this layout and class from the pool, or creates it, and shows it above all others. An open
    // screen of "UI/Popup" is reused. Logs and returns null if there is no such layout or class.
    Component* LoadUI(std::string_view folder, std::string_view name);
    template <class T>
    T* LoadUI(std::string_view folder)
    {
        return dynamic_cast<T*>(LoadUI(folder, ClassName<T>()));
    }
    void UnLoadObject(SceneObject* object); // returns it to the pool and stops its tweens

    void ChangeGameScene();
    void Clear(); // destroys all screens and overlays, open or not

private:
    SceneObject* LoadObject(std::string_view folder, std::string_view name);

    struct TimedObjectEntry
    {
        WeakRef<SceneObject> object;
        double lastUsed; // real time
    };

    std::vector<TimedObjectEntry> m_pool;
};

} // namespace lantern
