// 2D renderer: draws sprites and texts in the order of the calls, in batches. Coordinates are in the space of the
// current transform.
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
    Additive // for light
};

class Painter
{
public:
    // --- state ---
    void SetTransform(const Transform2D& transform);
    const Transform2D& GetTransform() const { return m_transform; }
    void PushOpacity(float opacity); // multiplied by the current one
    void PopOpacity();
    // Clips to the box and to all clips below it on the stack. `fade`: widths at the left (x) and the right edge (y)
    // over which everything fades out; 0 for none.
    void PushClip(const Box& box, Vec2 fade = {});
    void PopClip();
    // Call before drawing something opaque that fills the box: removes all quads so far that lie completely within it.
    void CullBehind(const Box& box);

    // --- drawing ---
    void DrawSprite(const Sprite& sprite, const Box& box, const Colour& colour = {}, Blend blend = Blend::Normal);
    // Nine-slice scaling: edges keep their size, the middle stretches.
    void DrawSliced(const Sprite& sprite, const Box& box, const Colour& colour = {});
    // Only this section of the sprite, 0 to 1 from its lower left corner: for gauges.
    void DrawSection(const Sprite& sprite, const Box& box, const Box& section, const Colour& colour = {});
    void DrawBox(const Box& box, const Colour& colour);
    void DrawGradient(const Box& box, const Colour& top, const Colour& bottom);
    // `corner` is the upper left one.
    void DrawText(const TextLayout& text, Vec2 corner, const Colour& colour = {});

    // A textured quadrilateral of any shape. Its corners are in order around it.
    struct Corner
    {
        Vec2 position;
        Vec2 uv; // texture coordinates, 0 to 1, from the upper left corner
        Colour colour;
    };
    void DrawQuad(Texture* texture, const std::array<Corner, 4>& corners, Blend blend = Blend::Normal);

    // --- a frame, for the window ---
    void Begin(const Transform2D& toPixels, const Box& canvas);
    void Submit(SDL_Renderer* renderer); // may be called again for the same frame
    size_t GetQuadCount() const { return m_count / 4; }
    size_t GetBatchCount() const { return m_batches.size(); }

private:
    struct Vertex
    {
        Vec2 position;
        uint32_t colour;
        Vec2 uv;
    };
    struct Bounds
    {
        float left = 0;
        float top = 0;
        float right = 0;
        float bottom = 0;
    };
    struct Fade // towards the sides of a clip
    {
        float left = 0;
        float right = 0;
        Vec2 widths; // at the left (x) and the right side (y); 0 for none
    };
    struct Batch
    {
        Texture* texture; // null: plain colour
        size_t end;       // index after its last vertex
    };

    uint32_t Premultiply(const Colour& colour, Blend blend = Blend::Normal) const;
    void AddBox(Texture* texture, const Box& box, const Box& uv, uint32_t colour);
    Vertex* AddQuad(Texture* texture);
    Bounds IntersectClip(const Box& box) const;
    static Bounds FindBounds(Vec2 a, Vec2 b, Vec2 c, Vec2 d);
    // Cuts, drops or fades the last quad as the clip demands.
    void ClipQuad(const Bounds& quad);
    void CutQuad(); // at the edges of the clip, which may add quads
    void DropQuad();
    void FadeQuads(size_t first); // from this vertex on

    Transform2D m_toPixels;
    Transform2D m_transform;
    Transform2D m_fullTransform; // from the current space to pixels
    float m_opacity = 1;
    std::vector<float> m_opacities;
    Bounds m_clip;
    std::vector<Bounds> m_clips;
    Fade m_fade;
    std::vector<Fade> m_fades;
    std::vector<Vertex> m_vertices; // the first m_count are in use
    size_t m_count = 0;
    std::vector<Batch> m_batches;
    std::vector<int> m_indices; // for as many quads as the longest batch has
};

} // namespace lantern
