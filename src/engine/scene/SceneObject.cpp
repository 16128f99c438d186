#include "engine/scene/SceneObject.h"

#include "engine/async/Scheduler.h"
#include "engine/draw/Painter.h"
#include "engine/scene/Scene.h"

#include <algorithm>
#include <utility>

namespace lantern {

SceneObject::SceneObject(std::string name) : m_name(std::move(name)) {}

SceneObject::~SceneObject()
{
    MarkDestroyed();
}

std::string SceneObject::GetPath() const
{
    if (!m_parent || !m_parent->m_parent)
        return m_name;
    return m_parent->GetPath() + "/" + m_name;
}

// --- tree ---

bool SceneObject::IsWithin(const SceneObject& ancestor) const
{
    return this == &ancestor || (m_parent && m_parent->IsWithin(ancestor));
}

SceneObject& SceneObject::AddChild(std::string name)
{
    return AddChild(std::make_unique<SceneObject>(std::move(name)));
}

SceneObject& SceneObject::AddChild(std::unique_ptr<SceneObject> child)
{
    SceneObject& added = *child;
    added.m_parent = this;
    m_children.push_back(std::move(child));
    added.InvalidateTransform();
    added.UpdateActive();
    return added;
}

void SceneObject::SetParent(SceneObject& parent)
{
    if (auto self = DetachFromParent())
        parent.AddChild(std::move(self));
}

void SceneObject::MoveToSibling(size_t index)
{
    auto& siblings = m_parent->m_children;
    const auto from = std::ranges::find(siblings, this, &std::unique_ptr<SceneObject>::get);
    const auto to = siblings.begin() + static_cast<ptrdiff_t>(std::min(index, siblings.size() - 1));
    if (from < to)
        std::rotate(from, from + 1, to + 1);
    else
        std::rotate(to, from, from + 1);
}

void SceneObject::MoveToFront()
{
    if (m_parent)
        MoveToSibling(m_parent->m_children.size());
}

SceneObject* SceneObject::Find(std::string_view path) const
{
    const size_t slash = path.find('/');
    const std::string_view name = path.substr(0, slash);
    for (const auto& child : m_children) {
        if (child->m_name != name)
            continue;
        if (slash == std::string_view::npos)
            return child.get();
        if (SceneObject* found = child->Find(path.substr(slash + 1)))
            return found;
    }
    return nullptr;
}

void SceneObject::Destroy()
{
    if (m_destroyed)
        return;
    MarkDestroyed();
    if (auto self = DetachFromParent())
        Scene::Get().DeferDelete(std::move(self));
}

std::unique_ptr<SceneObject> SceneObject::DetachFromParent()
{
    if (!m_parent)
        return nullptr;
    auto& siblings = m_parent->m_children;
    const auto found = std::ranges::find(siblings, this, &std::unique_ptr<SceneObject>::get);
    std::unique_ptr<SceneObject> self = std::move(*found);
    siblings.erase(found);
    m_parent = nullptr;
    return self;
}

void SceneObject::MarkDestroyed()
{
    if (m_destroyed)
        return;
    m_destroyed = true;
    m_activeSelf = false;
    UpdateActive();
    for (const auto& child : m_children)
        child->MarkDestroyed();
    for (const auto& component : m_components) {
        if (component->m_created)
            component->OnDestroy();
        Scene::Get().Unregister(*component);
        component->InvalidateRefs();
    }
    Scheduler::Get().Cancel(m_scope);
    InvalidateRefs();
}

// --- shown or hidden ---

void SceneObject::SetActive(bool active)
{
    if (m_activeSelf == active || m_destroyed)
        return;
    m_activeSelf = active;
    UpdateActive();
}

// Callbacks may show, hide, add or destroy other objects: hence the loop by index. Destroyed objects keep their memory
// until the end of the frame.
void SceneObject::UpdateActive()
{
    const bool active = m_activeSelf && m_parent && m_parent->m_active;
    if (active == m_active)
        return;
    m_active = active;
    if (active)
        m_activationId = ++s_lastActivationId;
    else
        Scheduler::Get().Cancel(std::exchange(m_shownScope, {}));
    for (size_t i = 0; i < m_components.size() && m_active == active; ++i) {
        Component& component = *m_components[i];
        if (!component.m_created || !component.m_enabled)
            continue;
        if (active)
            component.OnShow();
        else
            component.OnHide();
    }
    std::vector<SceneObject*> children(m_children.size());
    std::ranges::transform(m_children, children.begin(), &std::unique_ptr<SceneObject>::get);
    for (SceneObject* child : children)
        if (child->m_parent == this)
            child->UpdateActive();
}

// --- transform ---

void SceneObject::SetPosition(const Vec3& position)
{
    if (m_position == position)
        return;
    m_position = position;
    InvalidateTransform();
}

void SceneObject::SetRotation(const Vec3& degrees)
{
    if (m_rotation == degrees)
        return;
    m_rotation = degrees;
    InvalidateTransform();
}

void SceneObject::SetScale(const Vec3& scale)
{
    if (m_scale == scale)
        return;
    m_scale = scale;
    InvalidateTransform();
}

void SceneObject::SetPivot(Vec2 pivot)
{
    m_pivot = pivot;
    InvalidateTransform();
}

void SceneObject::SetAnchors(Vec2 min, Vec2 max)
{
    m_anchorMin = min;
    m_anchorMax = max;
    InvalidateTransform();
}

void SceneObject::SetSizeDelta(Vec2 size)
{
    if (m_sizeDelta == size)
        return;
    m_sizeDelta = size;
    InvalidateTransform();
}

Vec2 SceneObject::GetSize() const
{
    if (!m_parent || m_anchorMin == m_anchorMax)
        return m_sizeDelta;
    return m_parent->GetSize() * (m_anchorMax - m_anchorMin) + m_sizeDelta;
}

Box SceneObject::GetBox() const
{
    const Vec2 size = GetSize();
    return {m_pivot * size * -1, size};
}

// Children depend on it too. Below a dirty object, everything is dirty already.
void SceneObject::InvalidateTransform()
{
    if (m_transformDirty)
        return;
    m_transformDirty = true;
    for (const auto& child : m_children)
        child->InvalidateTransform();
}

const Transform2D& SceneObject::GetTransform() const
{
    if (!m_transformDirty)
        return m_transform;
    Vec2 position{m_position.x, m_position.y};
    if (m_parent) {
        const Box outer = m_parent->GetBox();
        position += outer.corner + outer.size * (m_anchorMin + (m_anchorMax - m_anchorMin) * m_pivot);
    }
    // Seen from the front, a rotation around the y axis only makes it narrower.
    Vec2 scale{m_scale.x, m_scale.y};
    if (m_rotation.y != 0)
        scale.x *= std::cos(m_rotation.y * RadiansPerDegree);
    if (m_rotation.x != 0)
        scale.y *= std::cos(m_rotation.x * RadiansPerDegree);
    Transform2D local{scale.x, 0, 0, scale.y, position.x, position.y};
    if (m_rotation.z != 0)
        local = Transform2D::Translate(position) * Transform2D::Rotate(m_rotation.z) * Transform2D::Scale(scale);
    m_transform = m_parent ? m_parent->GetTransform() * local : local;
    m_transformDirty = false;
    return m_transform;
}

void SceneObject::SetCanvasPosition(Vec2 position)
{
    const Transform2D outer = m_parent ? m_parent->GetTransform() : Transform2D();
    const Vec2 delta = outer.Inverse().Apply(position) - outer.Inverse().Apply(GetCanvasPosition());
    SetPosition(Vec2{m_position.x, m_position.y} + delta);
}

Vec3 SceneObject::GetWorldPosition() const
{
    Vec3 position = m_position;
    for (const SceneObject* outer = m_parent; outer; outer = outer->m_parent)
        position = outer->m_position + outer->m_scale * position;
    return position;
}

// --- components ---

void SceneObject::Attach(std::unique_ptr<Component> component, unsigned callbacks)
{
    Component& added = *component;
    added.m_object = this;
    added.m_callbacks = callbacks;
    m_draws |= (callbacks & Component::Draw) != 0;
    m_components.push_back(std::move(component));
    if (callbacks & ~Component::Draw)
        Scene::Get().Register(added);
    if (!IsBuilding())
        Create(added);
}

bool SceneObject::IsBuilding() const
{
    return m_building || (m_parent && m_parent->IsBuilding());
}

void SceneObject::Create(Component& component)
{
    if (std::exchange(component.m_created, true))
        return;
    component.OnCreate();
    if (component.IsActive())
        component.OnShow();
}

void SceneObject::EndBuild()
{
    m_building = false;
    if (!IsBuilding())
        CreateAll();
}

void SceneObject::CreateAll()
{
    for (size_t i = 0; i < m_children.size(); ++i)
        m_children[i]->CreateAll();
    for (size_t i = 0; i < m_components.size(); ++i)
        Create(*m_components[i]);
}

TaskScope SceneObject::GetTaskScope() const
{
    if (!m_scope) {
        m_scope = TaskScope::Create();
        if (m_destroyed)
            Scheduler::Get().Cancel(m_scope);
    }
    return m_scope;
}

TaskScope SceneObject::GetShownScope() const
{
    if (!m_shownScope) {
        m_shownScope = TaskScope::CreateWithin(GetTaskScope());
        if (!m_active)
            Scheduler::Get().Cancel(m_shownScope);
    }
    return m_shownScope;
}

void SceneObject::Draw(Painter& painter) const
{
    if (!m_active || m_opacity <= 0)
        return;
    if (m_opacity < 1)
        painter.PushOpacity(m_opacity);
    if (m_draws) {
        painter.SetTransform(GetTransform());
        for (const auto& component : m_components)
            if (component->m_enabled && (component->m_callbacks & Component::Draw))
                component->OnDraw(painter);
    }
    if (m_drawsChildren)
        for (const auto& child : m_children)
            child->Draw(painter);
    if (m_draws) {
        painter.SetTransform(GetTransform());
        for (const auto& component : m_components)
            if (component->m_enabled && (component->m_callbacks & Component::Draw))
                component->OnDrawAfter(painter);
    }
    if (m_opacity < 1)
        painter.PopOpacity();
}

} // namespace lantern
