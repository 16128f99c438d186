#include "engine/scene/Scene.h"

#include "engine/async/Scheduler.h"

#include <algorithm>
#include <utility>

namespace lantern {

Scene& Scene::Get()
{
    static Scene scene;
    return scene;
}

Scene::Scene()
{
    Scheduler::Get(); // has to outlive the scene, because objects cancel their tasks when they are destroyed
    m_root = std::make_unique<SceneObject>("Scene");
    m_root->m_active = true;
}

void Scene::Clear()
{
    while (!m_root->GetChildren().empty())
        m_root->GetChildren().front()->Destroy();
    EndFrame();
}

// Components that are added during the loop wait for the next frame.
template <class Function>
void Scene::ForEach(unsigned callbacks, Function function)
{
    const size_t count = m_components.size();
    for (size_t i = 0; i < count; ++i)
        if (Component* component = m_components[i]; component && (component->m_callbacks & callbacks))
            function(*component);
}

void Scene::Update()
{
    ForEach(Component::Start | Component::Update, [](Component& component) {
        if (!component.m_created || !component.IsActive())
            return;
        if (!std::exchange(component.m_started, true))
            component.OnStart();
        if (component.m_callbacks & Component::Update)
            component.OnUpdate();
    });
}

void Scene::LateUpdate()
{
    ForEach(Component::LateUpdate, [](Component& component) {
        if (component.m_created && component.IsActive())
            component.OnLateUpdate();
    });
}

void Scene::Pause(bool paused)
{
    ForEach(Component::Pause, [paused](Component& component) { component.OnPause(paused); });
}

void Scene::Focus()
{
    ForEach(Component::Focus, [](Component& component) { component.OnFocus(); });
}

void Scene::Quit()
{
    ForEach(Component::Quit, [](Component& component) { component.OnQuit(); });
}

void Scene::EndFrame()
{
    std::erase(m_components, nullptr);
    const auto deleted = std::exchange(m_deferredDeletes, {}); // destructors may destroy further objects
}

void Scene::Unregister(Component& component)
{
    std::ranges::replace(m_components, &component, static_cast<Component*>(nullptr));
}

} // namespace lantern
