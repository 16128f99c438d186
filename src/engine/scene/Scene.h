// The scene graph: owns all scene objects, and calls their components in each frame.
#pragma once

#include "engine/scene/SceneObject.h"

#include <memory>
#include <string_view>
#include <vector>

namespace lantern {

class Scene
{
public:
    static Scene& Get();

    SceneObject& GetRoot() { return *m_root; }
    SceneObject* Find(std::string_view path) { return m_root->Find(path); }

    void Update(); // OnStart where it is due, and OnUpdate
    void LateUpdate();
    void Draw(Painter& painter) { m_root->Draw(painter); }
    void EndFrame(); // frees destroyed objects
    void Pause(bool paused);
    void Focus();
    void Quit();

    void Clear(); // destroys all objects

private:
    friend class SceneObject;

    Scene();
    void Register(Component& component) { m_components.push_back(&component); }
    void Unregister(Component& component);
    void DeferDelete(std::unique_ptr<SceneObject> object) { m_deferredDeletes.push_back(std::move(object)); }
    template <class Function>
    void ForEach(unsigned callbacks, Function function);

    std::vector<Component*> m_components; // with per-frame callbacks; null where one was destroyed
    std::vector<std::unique_ptr<SceneObject>> m_deferredDeletes;
    std::unique_ptr<SceneObject> m_root;
};

} // namespace lantern
