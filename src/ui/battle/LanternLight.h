// The light of a hero's lantern on the ground. Its colour shows the side.
#pragma once

#include "engine/scene3d/Drawable3D.h"

namespace lantern {

class AnimatedModel;

class LanternLight : public Drawable3D
{
public:
    enum Kind
    {
        None,
        Warm,
        Red // of opponents
    };

    // The light has the size and opacity of this model.
    LanternLight(const AnimatedModel& model, Kind kind) : m_model(model), m_kind(kind) {}

    void SetKind(Kind kind) { m_kind = kind; }

    unsigned GetLayers() const override;
    void DrawLayer(Painter& painter, Layer3D layer, const CameraView* view) override;

private:
    const AnimatedModel& m_model;
    Kind m_kind;
};

} // namespace lantern
