#include "app/GameWindow.h"

#include "engine/draw/Window.h"
#include "ui/SpriteAtlasCache.h"

namespace lantern {

namespace {

constexpr Colour Night{0.12f, 0.09f, 0.21f, 1}; // above and below the canvas of a very tall window
constexpr Colour Dimmed{0.7f, 0.7f, 0.7f, 1};   // so that the game stands out

// Fills both sides with the same picture, mirrored each time so that hills and roads continue.
void DrawLetterbox(Painter& painter, const Box& window)
{
    painter.DrawBox(window, Night);
    const Sprite* night = GetSprite("Beside");
    const Vec2 canvas = Window::Get().GetView().size;
    if (!night || window.size.x <= canvas.x)
        return;
    const Vec2 size = night->size * (canvas.y / night->size.y);
    for (const float side : {-1.0f, 1.0f}) {
        float mirror = side;
        for (float x = canvas.x / 2; x < window.size.x / 2; x += size.x, mirror = -mirror) {
            painter.SetTransform({mirror, 0, 0, 1, side * (x + size.x / 2), 0});
            painter.DrawSprite(*night, {size * -0.5f, size}, Dimmed);
        }
    }
    painter.SetTransform({});
}

} // namespace

void SetUpWindow()
{
    if (const Sprite* icon = GetSprite("GameIcon"))
        Window::Get().SetIcon(*icon);
    Window::Get().SetLetterbox(DrawLetterbox);
}

} // namespace lantern
