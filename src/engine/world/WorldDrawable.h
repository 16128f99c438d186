// What stands or lies in the world: figures, props, effects, marks on the ground. The same things can stand in a
// screen, between its panels; there the scale of their object says how large a unit of the world is.
#pragma once

#include "engine/draw/Painter.h"
#include "engine/scene/Component.h"
#include "engine/scene/Geometry.h"

namespace lantern {

class CameraView;

// The world is drawn layer by layer. What lies flat comes first, then the auras, so that no wing hides a neighbour's
// face; the last three are drawn together, from far to near.
enum class WorldLayer
{
    Ground,
    Decal,
    Light,
    Shadow,
    Aura,
    Behind, // a body
    Body,
    InFront // a body
};

constexpr bool LiesFlat(WorldLayer layer)
{
    return layer <= WorldLayer::Shadow;
}

// Height of what lies flat, as the camera of the battles sees it.
constexpr float GroundForeshortening = 0.71f;

class WorldDrawable : public Component
{
public:
    // The layers it has something in, each as a bit.
    virtual unsigned GetLayers() const = 0;
    static constexpr unsigned Bit(WorldLayer layer) { return 1u << static_cast<unsigned>(layer); }

    // The painter measures in units of the world from where the thing is; y goes upwards, or away from the viewer in
    // layers that lie flat. That is exact enough for what is small; larger things ask the view. A screen has none.
    virtual void DrawLayer(Painter& painter, WorldLayer layer, const CameraView* view) = 0;

    // The area in which it hides figures behind it, relative to its place; empty if it hides none.
    virtual Box GetOcclusionBox() const { return {}; }
    virtual void SetOccluding(bool) {}
    virtual bool FadesOccluders() const { return false; }

    void OnDraw(Painter& painter) final;
};

} // namespace lantern
