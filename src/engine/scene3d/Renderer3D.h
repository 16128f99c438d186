// Draws the Drawable3Ds in its object's subtree in perspective: the ground with its decals and shadows, then models
// and props, sorted by distance.
#pragma once

#include "engine/scene/SceneObject.h"
#include "engine/scene/WeakRef.h"
#include "engine/scene3d/Camera.h"
#include "engine/scene3d/Drawable3D.h"

#include <vector>

namespace lantern {

class Renderer3D : public Component
{
public:
    void SetCamera(Camera& camera) { m_camera = camera; }
    Camera* GetCamera() const { return m_camera.Get(); }

    void OnCreate() override;
    void OnLateUpdate() override;
    void OnDraw(Painter& painter) override;

private:
    struct Transform3D
    {
        Vec3 position;
        Vec3 scale{1, 1, 1};
        Transform2D sprite; // scale, mirroring and rotation in the plane of the picture
        float opacity = 1;
    };
    struct Item
    {
        Drawable3D* drawable;
        Layer3D layer;
        float depth;
        size_t transform; // index
    };

    void CollectAll(const CameraView& view);
    void Collect(const SceneObject& object, const Transform3D& parent, const CameraView& view);
    void FadeOccluders(const CameraView& view) const;

    WeakRef<Camera> m_camera;
    std::vector<Transform3D> m_transforms;
    std::vector<Item> m_items;
};

} // namespace lantern
