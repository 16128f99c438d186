// All scene objects, and the callbacks of their components frame by frame.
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

    void Update(); // first frames, then the per-frame callbacks
    void LateUpdate();
    void Draw(Painter& painter) { m_root->Draw(painter); }
    void EndFrame(); // frees what was destroyed
    void Pause(bool paused);
    void Focus();
    void Quit();

    void Clear(); // destroys everything, so that the next run begins with an empty scene

private:
    friend class SceneObject;

    Scene();
    void Register(Component& component) { m_components.push_back(&component); }
    void Unregister(Component& component);
    void DeferDelete(std::unique_ptr<SceneObject> object) { m_deferredDeletes.push_back(std::move(object)); }
    template <class Function>
    void ForEach(unsigned callbacks, Function function);

    std::vector<Component*> m_components; // those with callbacks; null where one has gone
    std::vector<std::unique_ptr<SceneObject>> m_deferredDeletes;
    std::unique_ptr<SceneObject> m_root;
};

} // namespace lantern
