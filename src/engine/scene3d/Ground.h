// Sprites that lie on the ground: the battlefield, decals on it, and shadows.
#pragma once

#include "engine/scene3d/Camera.h"
#include "engine/scene3d/Drawable3D.h"

namespace lantern {

struct GroundSprite
{
    const Sprite* sprite = nullptr;
    Vec3 middle;
    Vec2 size;          // along x and z
    float rotation = 0; // degrees, seen from above
    Colour colour;
};

// In perspective. The sprite is divided into tiles, because textures are interpolated without perspective.
void DrawOnGround(Painter& painter, const CameraView& view, const GroundSprite& sprite);

// Around the origin, where the model's feet are. `scale`: world units per unit of its drawings.
void DrawShadow(Painter& painter, float scale, float opacity);

// Marks the area that a skill will hit. Its size is the object's scale along x and z.
class GroundDecal : public Drawable3D
{
public:
    void SetSprite(const Sprite* sprite) { m_sprite = sprite; }
    const Colour& GetColour() const { return m_colour; }
    void SetColour(const Colour& colour) { m_colour = colour; }

    unsigned GetLayers() const override { return m_colour.a > 0 ? Bit(Layer3D::Decal) : 0; }
    void DrawLayer(Painter& painter, Layer3D layer, const CameraView* view) override;

private:
    const Sprite* m_sprite = nullptr;
    Colour m_colour;
};

// The battlefield, and the dark area around it.
class Ground : public Drawable3D
{
public:
    // `size` in world units; a negative width mirrors it. `night`: colour around the field, and behind it if
    // `light` is translucent.
    Ground(const Sprite* sprite, Vec2 size, const Colour& night, const Colour& light = {})
        : m_sprite(sprite),
          m_size(size),
          m_night(night),
          m_light(light)
    {
    }

    unsigned GetLayers() const override { return Bit(Layer3D::Ground); }
    void DrawLayer(Painter& painter, Layer3D layer, const CameraView* view) override;

private:
    const Sprite* m_sprite;
    Vec2 m_size;
    Colour m_night;
    Colour m_light;
};

} // namespace lantern
