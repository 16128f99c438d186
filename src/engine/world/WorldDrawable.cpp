#include "engine/world/WorldDrawable.h"

#include "engine/scene/SceneObject.h"

namespace lantern {

void WorldDrawable::OnDraw(Painter& painter)
{
    const Transform2D upright = painter.GetTransform();
    const Transform2D ground = upright * Transform2D::Scale({1, GroundForeshortening});
    const unsigned layers = GetLayers();
    for (WorldLayer layer = WorldLayer::Ground; layer <= WorldLayer::InFront;
         layer = static_cast<WorldLayer>(static_cast<int>(layer) + 1)) {
        if (!(layers & Bit(layer)))
            continue;
        painter.SetTransform(IsOnGround(layer) ? ground : upright);
        DrawLayer(painter, layer, nullptr);
    }
    painter.SetTransform(upright);
}

} // namespace lantern
