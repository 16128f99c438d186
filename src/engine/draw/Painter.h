// Draws pictures and texts in the order in which they come. Places are those of the current transform; the painter
// joins what it can into batches.
#pragma once

#include "engine/draw/Sprite.h"
#include "engine/draw/TextLayout.h"
#include "engine/scene/Geometry.h"

#include <array>
#include <cstdint>
#include <span>
#include <vector>

struct SDL_Renderer;

namespace lantern {

enum class Blend
{
    Normal,
    Additive
}; // light adds to what is there

class Painter
{
public:
    // --- state ---
    void SetTransform(const Transform2D& transform);
    const Transform2D& GetTransform() const { return m_transform; }
    void PushOpacity(float opacity); // times that of what stands around it
    void PopOpacity();
    // Clips to the box and to all clips below it on the stack. `fade`: distance from the left and the right edge over
    // which drawings fade out; 0 for none.
    void PushClip(const Box& box, Vec2 fade = {});
    void PopClip();
    // Call before drawing something opaque that fills the box: removes all quads so far that lie completely within it.
    void CullBehind(const Box& box);

    // --- things ---
    void DrawSprite(const Sprite& sprite, const Box& box, const Colour& colour = {}, Blend blend = Blend::Normal);
    // Edges keep their size, the middle stretches.
    void DrawSliced(const Sprite& sprite, const Box& box, const Colour& colour = {});
    // Only the part of the picture that is named, 0 to 1 from its lower left corner: for gauges.
    void DrawPart(const Sprite& sprite, const Box& box, const Box& part, const Colour& colour = {});
    void DrawBox(const Box& box, const Colour& colour);
    void DrawGradient(const Box& box, const Colour& top, const Colour& bottom);
    // `corner` is the upper left one.
    void DrawText(const TextLayout& text, Vec2 corner, const Colour& colour = {});

    // Any four-cornered piece of a texture, for what has a shape of its own. Corners go around; places in the texture
    // count from its upper left corner, 0 to 1.
    struct Corner
    {
        Vec2 place;
        Vec2 uv;
        Colour colour;
    };
    void DrawQuad(Texture* texture, const std::array<Corner, 4>& corners, Blend blend = Blend::Normal);

    // --- a frame, for the window ---
    void Begin(const Transform2D& toPixels, const Box& canvas);
    void Submit(SDL_Renderer* renderer); // may be repeated
    size_t GetQuadCount() const { return m_count / 4; }
    size_t GetBatchCount() const { return m_batches.size(); }

private:
    struct Vertex
    {
        Vec2 place;
        uint32_t colour;
        Vec2 pixel;
    };
    struct Bounds
    {
        float left = 0;
        float top = 0;
        float right = 0;
        float bottom = 0;
    };
    struct Sides // towards which things fade
    {
        float left = 0;
        float right = 0;
        Vec2 lengths; // before each of them; 0 where nothing fades
    };
    struct Batch
    {
        Texture* texture; // none for plain colour
        size_t end;       // the vertex after its last one
    };

    uint32_t Premultiply(const Colour& colour, Blend blend = Blend::Normal) const;
    // A piece of a texture from `corner`, its upper left one, to the opposite one.
    void AddBox(Texture* texture, const Box& place, const Box& pixels, uint32_t colour);
    Vertex* AddQuad(Texture* texture);
    Bounds FindClipped(const Box& box) const; // what the clip leaves of it
    static Bounds FindBounds(Vec2 a, Vec2 b, Vec2 c, Vec2 d);
    void ClipQuad(const Bounds& quad); // the last one, into the clip
    void CutQuad();
    void FadeQuads(size_t first);
    void DropQuad();

    Transform2D m_toPixels;
    Transform2D m_transform;
    Transform2D m_full; // from the current transform to pixels
    float m_opacity = 1;
    std::vector<float> m_opacities;
    Bounds m_clip;
    std::vector<Bounds> m_clips;
    Sides m_fade;
    std::vector<Sides> m_fades;
    std::vector<Vertex> m_vertices; // the first m_count are in use
    size_t m_count = 0;
    std::vector<Batch> m_batches;
    std::vector<int> m_indices; // the same for every quad, for as many as the longest batch has
};

} // namespace lantern
