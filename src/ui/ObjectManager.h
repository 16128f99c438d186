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
    // The layout of this name with its class, on the layer of popups: from the pool, or a new one. A screen of
    // "UI/Popup" that is open is returned as it is. None, and a note, when there is no such layout or class.
    Component* LoadUI(std::string_view folder, std::string_view name);
    template <class T>
    T* LoadUI(std::string_view folder)
    {
        return dynamic_cast<T*>(LoadUI(folder, ClassName<T>()));
    }
    void UnLoadObject(SceneObject* object); // returns it to the pool and stops its tweens

    void ChangeGameScene();
    void Reset(); // closes all open screens and overlays
    void Clear(); // destroys all of them, open or not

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
