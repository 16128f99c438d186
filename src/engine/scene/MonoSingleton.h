// Singleton component: found in the scene, or created on an object of its own when first used.
#pragma once

#include "engine/scene/ClassName.h"
#include "engine/scene/Scene.h"

#include <string>

namespace lantern {

template <class T>
class MonoSingletonT : public Component
{
public:
    static T& Instance()
    {
        if (!s_instance)
            s_instance = Scene::Get().GetRoot().GetComponentInChildren<T>();
        if (!s_instance) {
            SceneObject& object = Scene::Get().GetRoot().AddChild(std::string(ClassName<T>()));
            s_instance = object.AddComponent<T>();
        }
        return *s_instance;
    }
    static bool HasInstance() { return static_cast<bool>(s_instance); }

private:
    static inline WeakRef<T> s_instance;
};

} // namespace lantern
