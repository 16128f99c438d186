// A node of the scene tree: it has a name, a transform, children that it owns, and components that give it behaviour
// and appearance. Siblings are drawn in their order; a hidden object keeps its state and hides its whole subtree.
//
// Layout: the position is that of the pivot relative to the anchor, a point in the parent's rectangle (by default its
// centre). If minimum and maximum anchor differ, the object stretches with its parent, and its size delta is added.
#pragma once

#include "engine/async/TaskScope.h"
#include "engine/scene/Component.h"
#include "engine/scene/Geometry.h"
#include "engine/scene/WeakRef.h"

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace lantern {

class SceneObject final : public WeakRefTarget
{
public:
    explicit SceneObject(std::string name);
    ~SceneObject();

    const std::string& GetName() const { return m_name; }
    void SetName(std::string name) { m_name = std::move(name); }
    std::string GetPath() const; // names joined by "/", without the root

    // --- tree ---
    SceneObject* GetParent() const { return m_parent; }
    bool IsWithin(const SceneObject& ancestor) const; // also true for itself
    std::span<const std::unique_ptr<SceneObject>> GetChildren() const { return m_children; }
    SceneObject& AddChild(std::string name); // as the last one
    SceneObject& AddChild(std::unique_ptr<SceneObject> child);
    void SetParent(SceneObject& parent); // as its last child; keeps its local position
    void MoveToSibling(size_t index);
    void MoveToFront(); // drawn above its siblings
    // By names joined by "/", hidden children included. Returns the first match, or null.
    SceneObject* Find(std::string_view path) const;
    // Weak references read as empty at once, and its tasks end. The memory is freed at the end of the frame.
    void Destroy();
    bool IsDestroyed() const { return m_destroyed; }

    // --- shown or hidden ---
    bool IsActiveSelf() const { return m_activeSelf; }
    bool IsActive() const { return m_active; } // with all its ancestors, up to the scene's root
    void SetActive(bool active);
    uint64_t GetActivationId() const { return m_activationId; } // changes each time it becomes active

    // --- transform ---
    const Vec3& GetPosition() const { return m_position; }
    void SetPosition(const Vec3& position);
    void SetPosition(Vec2 position) { SetPosition({position.x, position.y, m_position.z}); }
    void SetX(float x) { SetPosition({x, m_position.y, m_position.z}); }
    void SetY(float y) { SetPosition({m_position.x, y, m_position.z}); }
    const Vec3& GetRotation() const { return m_rotation; } // degrees; 180 around y mirrors it
    void SetRotation(const Vec3& degrees);
    const Vec3& GetScale() const { return m_scale; }
    void SetScale(const Vec3& scale);
    void SetScale(float scale) { SetScale({scale, scale, scale}); }

    void SetPivot(Vec2 pivot);
    Vec2 GetAnchorMin() const { return m_anchorMin; } // in the parent's rectangle, 0 to 1
    Vec2 GetAnchorMax() const { return m_anchorMax; }
    void SetAnchors(Vec2 min, Vec2 max);
    Vec2 GetSizeDelta() const { return m_sizeDelta; } // beyond the anchors
    void SetSizeDelta(Vec2 size);
    Vec2 GetSize() const;
    Box GetBox() const; // in its own coordinates, whose origin is the pivot

    // From its own coordinates to those of the canvas.
    const Transform2D& GetTransform() const;
    Vec2 GetCanvasPosition() const { return GetTransform().Apply({}); }
    void SetCanvasPosition(Vec2 position);
    Vec3 GetWorldPosition() const; // ignores rotation, because no parents in the world are rotated

    float GetOpacity() const { return m_opacity; } // of the whole subtree
    void SetOpacity(float opacity) { m_opacity = opacity; }

    // --- components ---
    template <class T, class... Arguments>
    T& AddComponent(Arguments&&... arguments)
    {
        auto component = std::make_unique<T>(std::forward<Arguments>(arguments)...);
        T& added = *component;
        Attach(std::move(component), Component::FindCallbacks<T>());
        return added;
    }
    template <class T>
    T* GetComponent() const
    {
        for (const auto& component : m_components)
            if (T* found = dynamic_cast<T*>(component.get()))
                return found;
        return nullptr;
    }
    template <class T>
    T& GetOrAddComponent()
    {
        T* found = GetComponent<T>();
        return found ? *found : AddComponent<T>();
    }
    template <class T>
    T* GetComponentInChildren() const
    {
        if (T* found = GetComponent<T>())
            return found;
        for (const auto& child : m_children)
            if (T* found = child->GetComponentInChildren<T>())
                return found;
        return nullptr;
    }
    template <class T>
    T* GetComponentInParent() const
    {
        for (const SceneObject* object = this; object; object = object->m_parent)
            if (T* found = object->GetComponent<T>())
                return found;
        return nullptr;
    }
    std::span<const std::unique_ptr<Component>> GetComponents() const { return m_components; }

    // Call these around building a subtree: OnCreate is deferred until all children exist.
    void BeginBuild() { m_building = true; }
    void EndBuild(); // calls the deferred OnCreate, children first

    TaskScope GetTaskScope() const;  // ends with the object
    TaskScope GetShownScope() const; // ends when the object is hidden

    void Draw(Painter& painter) const;                      // with its subtree
    void DisableChildDrawing() { m_drawsChildren = false; } // a component of this object draws them

private:
    friend class Component;
    friend class Scene;

    void Attach(std::unique_ptr<Component> component, unsigned callbacks);
    void Create(Component& component);
    void CreateAll();
    bool IsBuilding() const;
    void UpdateActive();
    void InvalidateTransform();
    void MarkDestroyed();
    std::unique_ptr<SceneObject> DetachFromParent();

    std::string m_name;
    SceneObject* m_parent = nullptr;
    std::vector<std::unique_ptr<SceneObject>> m_children;
    std::vector<std::unique_ptr<Component>> m_components;

    Vec3 m_position;
    Vec3 m_rotation;
    Vec3 m_scale{1, 1, 1};
    Vec2 m_pivot{0.5f, 0.5f};
    Vec2 m_anchorMin{0.5f, 0.5f};
    Vec2 m_anchorMax{0.5f, 0.5f};
    Vec2 m_sizeDelta;
    float m_opacity = 1;

    bool m_activeSelf = true;
    bool m_active = false;
    uint64_t m_activationId = 0;
    inline static uint64_t s_lastActivationId = 0;
    bool m_draws = false; // has a component that draws
    bool m_drawsChildren = true;
    bool m_building = false;
    bool m_destroyed = false;
    mutable bool m_transformDirty = true; // dirty flag: m_transform is out of date
    mutable Transform2D m_transform;

    mutable TaskScope m_scope;
    mutable TaskScope m_shownScope;
};

} // namespace lantern
