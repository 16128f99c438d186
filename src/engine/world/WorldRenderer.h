// Draws everything below its object as a world of three dimensions: ground, lights and shadows, then what stands on it,
// sorted by distance.
#pragma once

#include "engine/scene/SceneObject.h"
#include "engine/scene/WeakRef.h"
#include "engine/world/Camera.h"
#include "engine/world/WorldDrawable.h"

#include <vector>

namespace lantern {

class WorldRenderer : public Component
{
public:
    void SetCamera(Camera& camera) { m_camera = camera; }
    Camera* GetCamera() const { return m_camera.Get(); }

    void OnCreate() override;
    void OnLateUpdate() override;
    void OnDraw(Painter& painter) override;

private:
    // Where an object stands, and how it is drawn there.
    struct Place
    {
        Vec3 point;
        Vec3 scale{1, 1, 1};
        Transform2D shape; // size, side and turn
        float opacity = 1;
    };
    struct Item
    {
        WorldDrawable* drawable;
        WorldLayer layer;
        float depth;
        size_t place;
    };

    void CollectAll(const CameraView& view);
    void Collect(const SceneObject& object, const Place& outer, const CameraView& view);
    void FadeCovers(const CameraView& view) const;

    WeakRef<Camera> m_camera;
    std::vector<Place> m_places; // of the last time that they were looked at
    std::vector<Item> m_items;
};

} // namespace lantern
