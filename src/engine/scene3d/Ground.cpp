#include "engine/scene3d/Ground.h"

#include "engine/draw/SpriteAtlas.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>
#include <cmath>

namespace lantern {

namespace {
constexpr float TileSize = 2.5f; // world units; the error is up to 3 pixels
constexpr int MaxTiles = 16;
} // namespace

void DrawOnGround(Painter& painter, const CameraView& view, const GroundSprite& ground)
{
    const Sprite& sprite = *ground.sprite;
    const auto count = [](float size) {
        return std::clamp(static_cast<int>(std::ceil(std::abs(size) / TileSize)), 1, MaxTiles);
    };
    const int columns = count(ground.size.x);
    const int rows = count(ground.size.y);
    const Transform2D rotation = Transform2D::Rotate(-ground.rotation);
    const Vec2 share{1.0f / static_cast<float>(columns), 1.0f / static_cast<float>(rows)};
    const Vec2 unit{ground.size.x / sprite.size.x, ground.size.y / sprite.size.y};

    // Corners of the tiles, row by row from the near edge.
    std::array<CameraView::Point, (MaxTiles + 1) * (MaxTiles + 1)> points;
    std::array<Vec2, (MaxTiles + 1) * (MaxTiles + 1)> uvs;
    for (int row = 0; row <= rows; ++row)
        for (int column = 0; column <= columns; ++column) {
            const Vec2 position = Vec2{static_cast<float>(column), static_cast<float>(row)} * share;
            const Vec2 drawn = sprite.trimmed.corner + sprite.trimmed.size * position;
            const Vec2 offset = rotation.Apply((drawn - sprite.size * 0.5f) * unit);
            const int i = row * (columns + 1) + column;
            points[i] = view.Project(ground.middle + Vec3{offset.x, 0, offset.y});
            uvs[i] = sprite.uv.corner + sprite.uv.size * Vec2{position.x, 1 - position.y};
        }

    const Transform2D transform = painter.GetTransform();
    painter.SetTransform({});
    for (int row = 0; row < rows; ++row)
        for (int column = 0; column < columns; ++column) {
            const int near = row * (columns + 1) + column;
            const int far = near + columns + 1;
            std::array<Painter::Corner, 4> corners;
            bool isSeen = true;
            for (size_t corner = 0; const int i : {far, far + 1, near + 1, near}) {
                isSeen &= points[i].scale > 0;
                corners[corner++] = {points[i].position, uvs[i], ground.colour};
            }
            if (isSeen)
                painter.DrawQuad(sprite.texture, corners);
        }
    painter.SetTransform(transform);
}

void DrawShadow(Painter& painter, float scale, float opacity)
{
    const Vec2 area = Vec2{220, 68 / GroundForeshortening} * scale;
    if (const Sprite* sprite = SpriteAtlas::Get("Effects").Find("Shadow"))
        painter.DrawSprite(*sprite, {area * -0.5f, area}, Colour().WithAlpha(opacity));
}

void GroundDecal::DrawLayer(Painter& painter, Layer3D, const CameraView* view)
{
    const SceneObject& object = GetObject();
    if (view && m_sprite)
        DrawOnGround(painter, *view,
                     {.sprite = m_sprite,
                      .middle = object.GetWorldPosition(),
                      .size = {object.GetScale().x, object.GetScale().z},
                      .rotation = object.GetRotation().y,
                      .colour = m_colour});
}

void Ground::DrawLayer(Painter& painter, Layer3D, const CameraView* view)
{
    if (view) {
        painter.SetTransform({});
        painter.DrawBox(view->GetArea(), m_night);
        DrawOnGround(painter, *view,
                     {.sprite = m_sprite, .middle = GetObject().GetWorldPosition(), .size = m_size, .colour = m_light});
    } else {
        painter.DrawSprite(*m_sprite, {m_size * -0.5f, m_size});
    }
}

} // namespace lantern
