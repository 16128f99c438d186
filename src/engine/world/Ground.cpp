#include "engine/world/Ground.h"

#include "engine/scene/SceneObject.h"

#include <algorithm>
#include <cmath>

namespace lantern {

namespace {
constexpr float PieceSize = 2.5f; // in units of the world; seen from the camera of the battles it bends by 3 pixels
constexpr int MostPieces = 16;
} // namespace

void DrawOnGround(Painter& painter, const CameraView& view, const GroundPicture& picture)
{
    const Sprite& sprite = *picture.sprite;
    const auto count = [](float size) {
        return std::clamp(static_cast<int>(std::ceil(std::abs(size) / PieceSize)), 1, MostPieces);
    };
    const int columns = count(picture.size.x);
    const int rows = count(picture.size.y);
    const Transform2D turn = Transform2D::Rotate(-picture.turn);
    const Vec2 share{1.0f / static_cast<float>(columns), 1.0f / static_cast<float>(rows)};
    const Vec2 unit{picture.size.x / sprite.size.x, picture.size.y / sprite.size.y};

    // The corners of the pieces, row by row from the near edge to the far one.
    std::array<CameraView::Point, (MostPieces + 1) * (MostPieces + 1)> places;
    std::array<Vec2, (MostPieces + 1) * (MostPieces + 1)> pixels;
    for (int row = 0; row <= rows; ++row)
        for (int column = 0; column <= columns; ++column) {
            const Vec2 part = Vec2{static_cast<float>(column), static_cast<float>(row)} * share;
            const Vec2 drawn = sprite.trimmed.corner + sprite.trimmed.size * part;
            const Vec2 way = turn.Apply((drawn - sprite.size * 0.5f) * unit);
            const int i = row * (columns + 1) + column;
            places[i] = view.Project(picture.middle + Vec3{way.x, 0, way.y});
            pixels[i] = sprite.uv.corner + sprite.uv.size * Vec2{part.x, 1 - part.y};
        }

    const Transform2D before = painter.GetTransform();
    painter.SetTransform({});
    for (int row = 0; row < rows; ++row)
        for (int column = 0; column < columns; ++column) {
            const int near = row * (columns + 1) + column;
            const int far = near + columns + 1;
            std::array<Painter::Corner, 4> corners;
            bool isSeen = true;
            for (size_t corner = 0; const int i : {far, far + 1, near + 1, near}) {
                isSeen &= places[i].scale > 0;
                corners[corner++] = {places[i].place, pixels[i], picture.colour};
            }
            if (isSeen)
                painter.DrawQuad(sprite.texture, corners);
        }
    painter.SetTransform(before);
}

void GroundDecal::DrawLayer(Painter& painter, WorldLayer, const CameraView* view)
{
    const SceneObject& object = GetObject();
    if (view && m_sprite)
        DrawOnGround(painter, *view,
                     {.sprite = m_sprite,
                      .middle = object.GetWorldPosition(),
                      .size = {object.GetScale().x, object.GetScale().z},
                      .turn = object.GetRotation().y,
                      .colour = m_colour});
}

void Ground::DrawLayer(Painter& painter, WorldLayer, const CameraView* view)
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
