// Draws pictures and texts in the order in which they come. Places are those of the current transform; the painter
// joins what it can into batches.
#pragma once

#include "engine/draw/Sprite.h"
#include "engine/draw/TextLayout.h"
#include "engine/scene/Geometry.h"

#include <span>
#include <vector>

namespace lantern {

enum class Blend
{
    Normal,
    Light
}; // light adds to what is there

class Painter
{
public:
    // --- state ---
    void SetTransform(const Transform2D& transform) { m_transform = transform; }
    const Transform2D& GetTransform() const { return m_transform; }
    void PushOpacity(float opacity); // times that of what stands around it
    void PopOpacity();
    void PushClip(const Box& box); // nothing is drawn outside, nor outside the clips around it
    void PopClip();

    // --- things ---
    void DrawSprite(const Sprite& sprite, const Box& box, const Colour& colour = {}, Blend blend = Blend::Normal);
    // Edges keep their size, the middle stretches.
    void DrawSliced(const Sprite& sprite, const Box& box, const Colour& colour = {});
    // Only the part of the picture that is named, 0 to 1 from its lower left corner: for gauges.
    void DrawPart(const Sprite& sprite, const Box& box, const Box& part, const Colour& colour = {});
    void DrawBox(const Box& box, const Colour& colour);
    // `corner` is the upper left one.
    void DrawText(const TextLayout& text, Vec2 corner, const Colour& colour = {});

private:
    Transform2D m_transform;
    std::vector<float> m_opacities;
    std::vector<Box> m_clips;
};

} // namespace lantern
