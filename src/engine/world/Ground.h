// Pictures that lie on the ground: the field itself, and marks on it.
#pragma once

#include "engine/world/Camera.h"
#include "engine/world/WorldDrawable.h"

namespace lantern {

struct GroundPicture
{
    const Sprite* sprite = nullptr;
    Vec3 middle;
    Vec2 size;      // across, and away from the viewer
    float turn = 0; // degrees, seen from above
    Colour colour;
};

// Exact for pictures of any size: they are divided, since a texture alone would bend.
void DrawOnGround(Painter& painter, const CameraView& view, const GroundPicture& picture);

// Shows where a skill will hit. One unit wide and long; its object stretches it by the scale along x and z, and turns
// it around y.
class GroundDecal : public WorldDrawable
{
public:
    void SetSprite(const Sprite* sprite) { m_sprite = sprite; }
    const Colour& GetColour() const { return m_colour; }
    void SetColour(const Colour& colour) { m_colour = colour; }

    unsigned GetLayers() const override { return m_colour.a > 0 ? Bit(WorldLayer::Decal) : 0; }
    void DrawLayer(Painter& painter, WorldLayer layer, const CameraView* view) override;

private:
    const Sprite* m_sprite = nullptr;
    Colour m_colour;
};

// The field that a battle is fought on, and the night around it.
class Ground : public WorldDrawable
{
public:
    // `size` in units of the world; less than 0 across mirrors it. What the light doesn't leave of the ground has the
    // colour of the night.
    Ground(const Sprite* sprite, Vec2 size, const Colour& night, const Colour& light = {})
        : m_sprite(sprite),
          m_size(size),
          m_night(night),
          m_light(light)
    {
    }

    unsigned GetLayers() const override { return Bit(WorldLayer::Ground); }
    void DrawLayer(Painter& painter, WorldLayer layer, const CameraView* view) override;

private:
    const Sprite* m_sprite;
    Vec2 m_size;
    Colour m_night;
    Colour m_light;
};

} // namespace lantern
