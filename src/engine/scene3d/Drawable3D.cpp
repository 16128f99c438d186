#include "engine/scene3d/Drawable3D.h"

#include "engine/scene/SceneObject.h"

namespace lantern {

void Drawable3D::OnDraw(Painter& painter)
{
    const Transform2D upright = painter.GetTransform();
    const Transform2D ground = upright * Transform2D::Scale({1, GroundForeshortening});
    const unsigned layers = GetLayers();
    for (Layer3D layer = Layer3D::Ground; layer <= Layer3D::InFront;
         layer = static_cast<Layer3D>(static_cast<int>(layer) + 1)) {
        if (!(layers & Bit(layer)))
            continue;
        painter.SetTransform(IsOnGround(layer) ? ground : upright);
        DrawLayer(painter, layer, nullptr);
    }
    painter.SetTransform(upright);
}

} // namespace lantern
