#include "engine/world/GroundLight.h"

#include "engine/draw/SpriteAtlas.h"
#include "engine/world/WorldThing.h"

namespace lantern {

namespace {

constexpr float Added = 0.4f;

void DrawPicture(Painter& painter, std::string_view name, Vec2 middle, Vec2 size, float opacity, Blend blend)
{
    const Sprite* sprite = SpriteAtlas::Get("Effects").Find(name);
    if (sprite)
        painter.DrawSprite(*sprite, {middle - size * 0.5f, size}, Colour().WithAlpha(opacity), blend);
}

} // namespace

void DrawShadow(Painter& painter, float size, float opacity)
{
    DrawPicture(painter, "Shadow", {}, Vec2{220, 68 / SeenFromAbove} * size, opacity, Blend::Normal);
}

// Colour alone would turn blue ground grey, so some of it is added. A whole party stands in each other's light.
void DrawLanternLight(Painter& painter, float size, float opacity)
{
    const Vec2 area = Vec2{840, 420 / SeenFromAbove} * size;
    const Vec2 middle{70 * size, 0}; // before the feet
    DrawPicture(painter, "LanternTint", middle, area, opacity, Blend::Normal);
    DrawPicture(painter, "LanternAdd", middle, area, opacity * Added, Blend::Light);
}

} // namespace lantern
