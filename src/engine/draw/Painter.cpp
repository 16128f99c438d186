/*
 * Turns draw calls into quads of four vertices, already in pixels and with final colours, and
 * hands them to SDL in batches that share a texture. Begin resets everything, the draw calls
 * append quads, and Submit sends them. Transform, opacity, clip and fade are applied as a quad is
 * added, so changing them later leaves earlier quads alone. Each new quad goes through ClipQuad
 * once its vertices are written, while it is still the last one. A batch stores only its end, as
 * it begins where the one before it ends.
 */
#include "engine/draw/Painter.h"

#include "engine/draw/Texture.h"

#include <algorithm>
#include <SDL.h>
#include <utility>

namespace lantern {

// --- state ---

void Painter::SetTransform(const Transform2D& transform)
{
    m_transform = transform;
    // Kept as a product so that drawing needs one transform for each corner. It depends on
    // m_toPixels too, so Begin sets that first.
    m_fullTransform = m_toPixels * transform;
}

void Painter::PushOpacity(float opacity)
{
    // Saves the product rather than the factor, so that popping needs no division and works after
    // an opacity of 0. Nested 0.5 and 0.5 give 0.25.
    m_opacities.push_back(m_opacity);
    m_opacity *= opacity;
}

void Painter::PopOpacity()
{
    // Needs a matching push, since back() of an empty vector is undefined.
    m_opacity = m_opacities.back();
    m_opacities.pop_back();
}

void Painter::PushClip(const Box& box, Vec2 fade)
{
    m_clips.push_back(m_clip);
    // The clip is in pixels, so later transforms don't move it. A box outside the current clip
    // gives a left above the right, or a top above the bottom, and then nothing drawn remains.
    m_clip = IntersectClip(box);
    m_fades.push_back(m_fade);
    // A new fade replaces the outer one, and without one the outer one goes on. It starts at the
    // clipped edges, not those of the box. A width of 10 at 2 pixels per unit becomes 20 pixels.
    if (fade != Vec2())
        m_fade = {m_clip.left, m_clip.right, fade * std::abs(m_fullTransform.a)};
}

void Painter::PopClip()
{
    m_clip = m_clips.back();
    m_clips.pop_back();
    // PushClip saves the fade even when it gets none, so both stacks have the same length.
    m_fade = m_fades.back();
    m_fades.pop_back();
}

Painter::Bounds Painter::IntersectClip(const Box& box) const
{
    const Vec2 one = m_fullTransform.Apply(box.corner);
    const Vec2 other = m_fullTransform.Apply(box.corner + box.size);
    // Minimum and maximum, because a transform may flip an axis, so that either corner can be the
    // upper or the left one.
    return {std::max(m_clip.left, std::min(one.x, other.x)), std::max(m_clip.top, std::min(one.y, other.y)),
            std::min(m_clip.right, std::max(one.x, other.x)), std::min(m_clip.bottom, std::max(one.y, other.y))};
}

void Painter::CullBehind(const Box& box)
{
    // What is drawn next would not hide everything behind it if it is translucent or fades out,
    // and a rotated box doesn't match the upright bounds used here.
    if (m_opacity < 1 || m_fade.widths != Vec2() || m_fullTransform.b != 0 || m_fullTransform.c != 0)
        return;
    const Bounds hidden = IntersectClip(box);
    // The bounds are convex, so a quad with all four corners inside lies inside completely.
    const auto isHidden = [&](const Vertex& corner) {
        return corner.position.x >= hidden.left && corner.position.x <= hidden.right &&
               corner.position.y >= hidden.top && corner.position.y <= hidden.bottom;
    };
    // Moves the remaining quads forward in place. `kept` never passes `quad`, so nothing is
    // overwritten before it is read. With batches ending at 8 and 12 and the first quad hidden,
    // the ends become 4 and 8.
    size_t kept = 0;
    size_t quad = 0;
    for (Batch& batch : m_batches) {
        for (; quad < batch.end; quad += 4) {
            const auto corners = m_vertices.begin() + static_cast<ptrdiff_t>(quad);
            if (std::all_of(corners, corners + 4, isHidden))
                continue;
            std::copy_n(corners, 4, m_vertices.begin() + static_cast<ptrdiff_t>(kept));
            kept += 4;
        }
        batch.end = kept;
    }
    m_count = kept;
    size_t begin = 0;
    // A batch that ends where the one before it ended is empty. Neighbours that now share a
    // texture stay separate.
    std::erase_if(m_batches, [&](const Batch& batch) { return std::exchange(begin, batch.end) == batch.end; });
}

// --- drawing ---

namespace {

float Clamp01(float value)
{
    return std::clamp(value, 0.0f, 1.0f);
}

uint32_t ToByte(float value)
{
    // Rounds to the nearest step: 0.5 gives 128. The value must be from 0 to 1, or it would spill
    // into the next byte.
    return static_cast<uint32_t>(value * 255 + 0.5f);
}

} // namespace

// Premultiplied alpha. Components above 1 add light. With additive blending alpha is 0, so that nothing behind gets
// darker.
uint32_t Painter::Premultiply(const Colour& colour, Blend blend) const
{
    const float alpha = Clamp01(colour.a) * m_opacity;
    // Clamped only after the multiplication, so a red of 2 at alpha 0.5 still gives 255, with an
    // alpha of 128. Red is in the lowest byte, which comes first in memory on little-endian
    // machines, as SDL_Color expects.
    return ToByte(Clamp01(colour.r * alpha)) | ToByte(Clamp01(colour.g * alpha)) << 8 |
           ToByte(Clamp01(colour.b * alpha)) << 16 | (blend == Blend::Additive ? 0 : ToByte(alpha) << 24);
}

void Painter::DrawSprite(const Sprite& sprite, const Box& box, const Colour& colour, Blend blend)
{
    // Only the trimmed part is drawn, at its place in the whole. If a sprite 100 wide is trimmed
    // to 60 from 20 on, a box 50 wide gets a quad 30 wide from 10 on. The size of the sprite must
    // not be 0.
    const Vec2 scale{box.size.x / sprite.size.x, box.size.y / sprite.size.y};
    AddBox(sprite.texture, {box.corner + sprite.trimmed.corner * scale, sprite.trimmed.size * scale}, sprite.uv,
           Premultiply(colour, blend));
}

namespace {

// One section of a sprite along one axis, and where it is drawn.
struct Section
{
    float from, to;       // in the sprite
    float boxFrom, boxTo; // in the box
};

// The three sections of a nine-slice sprite. Edges shrink if the box is narrower than both together.
std::array<Section, 3> Slice(float size, float first, float last, float boxSize)
{
    const float edges = first + last;
    // Edges of 10 and 10 in a box of 15 shrink by 0.75 to 7.5 each. The middle is then 0 wide, and
    // Trim rejects it.
    const float shrink = edges > boxSize ? boxSize / edges : 1;
    return {Section{0, first, 0, first * shrink}, Section{first, size - last, first * shrink, boxSize - last * shrink},
            Section{size - last, size, boxSize - last * shrink, boxSize}};
}

// Reduces the section to `from` and `to`, outside of which the sprite is empty. False if nothing is left.
bool Trim(Section& section, float from, float to)
{
    const float length = section.to - section.from;
    // The drawn part shrinks in proportion, so that the image isn't stretched. If 0 to 10 is drawn
    // at 0 to 20 and the sprite is empty up to 4, the box part begins at 8.
    const float scale = length > 0 ? (section.boxTo - section.boxFrom) / length : 0;
    if (const float excess = from - section.from; excess > 0) {
        section.from = from;
        section.boxFrom += excess * scale;
    }
    if (const float excess = section.to - to; excess > 0) {
        section.to = to;
        section.boxTo -= excess * scale;
    }
    return section.to > section.from && section.boxTo > section.boxFrom;
}

Box FindUv(const Sprite& sprite, const Section& horizontal, const Section& vertical)
{
    const Vec2 scale{sprite.uv.size.x / sprite.trimmed.size.x, sprite.uv.size.y / sprite.trimmed.size.y};
    // Sections count upwards and texture coordinates downwards, so the offset is measured from the
    // upper edge of the trimmed part. Sections must have been through Trim, or the result would
    // reach into neighbours on the page.
    const float top = sprite.trimmed.corner.y + sprite.trimmed.size.y;
    return {sprite.uv.corner + Vec2{horizontal.from - sprite.trimmed.corner.x, top - vertical.to} * scale,
            Vec2{horizontal.to - horizontal.from, vertical.to - vertical.from} * scale};
}

Box FindBox(const Box& box, const Section& horizontal, const Section& vertical)
{
    return {box.corner + Vec2{horizontal.boxFrom, vertical.boxFrom},
            {horizontal.boxTo - horizontal.boxFrom, vertical.boxTo - vertical.boxFrom}};
}

} // namespace

void Painter::DrawSliced(const Sprite& sprite, const Box& box, const Colour& colour)
{
    const Box& drawn = sprite.trimmed;
    const uint32_t mixed = Premultiply(colour);
    auto columns = Slice(sprite.size.x, sprite.insets.left, sprite.insets.right, box.size.x);
    for (Section vertical : Slice(sprite.size.y, sprite.insets.bottom, sprite.insets.top, box.size.y)) {
        if (!Trim(vertical, drawn.corner.y, drawn.corner.y + drawn.size.y))
            continue;
        // A copy, because Trim changes it and the next row needs the whole column again.
        for (Section horizontal : columns)
            if (Trim(horizontal, drawn.corner.x, drawn.corner.x + drawn.size.x))
                AddBox(sprite.texture, FindBox(box, horizontal, vertical), FindUv(sprite, horizontal, vertical), mixed);
    }
}

void Painter::DrawSection(const Sprite& sprite, const Box& box, const Box& section, const Colour& colour)
{
    // Clamps both ends separately, so that a gauge above 1 is simply full. A quarter of a sprite
    // 200 wide in a box of 100 is 0 to 50 in the sprite and 0 to 25 in the box. An empty section
    // is rejected by Trim.
    const auto cut = [](float size, float boxSize, float from, float length) {
        const float first = Clamp01(from);
        const float last = Clamp01(from + length);
        return Section{size * first, size * last, boxSize * first, boxSize * last};
    };
    Section horizontal = cut(sprite.size.x, box.size.x, section.corner.x, section.size.x);
    Section vertical = cut(sprite.size.y, box.size.y, section.corner.y, section.size.y);
    const Box& drawn = sprite.trimmed;
    if (Trim(horizontal, drawn.corner.x, drawn.corner.x + drawn.size.x) &&
        Trim(vertical, drawn.corner.y, drawn.corner.y + drawn.size.y))
        AddBox(sprite.texture, FindBox(box, horizontal, vertical), FindUv(sprite, horizontal, vertical),
               Premultiply(colour));
}

void Painter::DrawBox(const Box& box, const Colour& colour)
{
    DrawGradient(box, colour, colour);
}

void Painter::DrawGradient(const Box& box, const Colour& top, const Colour& bottom)
{
    // A small box joins the last batch if its texture has a white texel. For a large one, texture lookups would cost
    // more than another batch.
    constexpr float large = 32 * 32; // pixels
    const Vec2 size = box.size;
    // The determinant is the factor by which the transform scales areas. At 2 pixels per unit, a
    // box of 10 by 10 covers 400 pixels and counts as small.
    const bool isLarge = std::abs((m_fullTransform.a * m_fullTransform.d - m_fullTransform.b * m_fullTransform.c) *
                                  size.x * size.y) > large;
    Texture* texture = isLarge || m_batches.empty() ? nullptr : m_batches.back().texture;
    const std::optional<Vec2> white = texture ? texture->GetWhiteTexel() : std::nullopt;
    // All corners get the same point, so the whole box reads the white texel and shows just its
    // colours.
    const Vec2 uv = white.value_or(Vec2());
    DrawQuad(white ? texture : nullptr,
             {Corner{box.corner + Vec2{0, size.y}, uv, top}, Corner{box.corner + size, uv, top},
              Corner{box.corner + Vec2{size.x, 0}, uv, bottom}, Corner{box.corner, uv, bottom}});
}

void Painter::DrawText(const TextLayout& text, Vec2 corner, const Colour& colour)
{
    // Glyphs are sharp only at whole pixels.
    const Transform2D exact = m_fullTransform;
    // Only for text that is neither scaled nor rotated relative to the canvas, as otherwise one
    // shift can't put the glyphs on the pixel grid.
    if (m_fullTransform.a == m_toPixels.a && m_fullTransform.d == m_toPixels.d && m_fullTransform.b == 0 &&
        m_fullTransform.c == 0) {
        const Vec2 pixel = m_fullTransform.Apply(corner);
        // Moves the whole text by the same part of a pixel, which keeps the distances between
        // glyphs. A corner at 10.3 moves by -0.3.
        m_fullTransform.x0 += std::round(pixel.x) - pixel.x;
        m_fullTransform.y0 += std::round(pixel.y) - pixel.y;
    }
    // Glyphs that keep their own colour take only the alpha of the text.
    const Colour fade = Colour().WithAlpha(colour.a);
    for (const TextLayout::Glyph& glyph : text.glyphs)
        AddBox(glyph.texture, {corner + glyph.box.corner, glyph.box.size}, glyph.uv,
               Premultiply(glyph.colour * (glyph.keepsColour ? fade : colour)));
    m_fullTransform = exact;
}

void Painter::DrawQuad(Texture* texture, const std::array<Corner, 4>& corners, Blend blend)
{
    Vertex* vertex = AddQuad(texture);
    for (size_t i = 0; i < corners.size(); ++i)
        vertex[i] = {m_fullTransform.Apply(corners[i].position), Premultiply(corners[i].colour, blend), corners[i].uv};
    // The last use of `vertex`: clipping may drop the quad or add others, which can move the
    // vertices in memory.
    ClipQuad(FindBounds(vertex[0].position, vertex[1].position, vertex[2].position, vertex[3].position));
}

// --- batches ---

Painter::Bounds Painter::FindBounds(Vec2 a, Vec2 b, Vec2 c, Vec2 d)
{
    return {std::min(std::min(a.x, b.x), std::min(c.x, d.x)), std::min(std::min(a.y, b.y), std::min(c.y, d.y)),
            std::max(std::max(a.x, b.x), std::max(c.x, d.x)), std::max(std::max(a.y, b.y), std::max(c.y, d.y))};
}

void Painter::AddBox(Texture* texture, const Box& box, const Box& uv, uint32_t colour)
{
    const Transform2D& t = m_fullTransform;
    const Vec2 near = t.Apply(box.corner);
    const Vec2 far = t.Apply(box.corner + box.size);
    const float left = uv.corner.x;
    const float top = uv.corner.y;
    const float right = left + uv.size.x;
    const float bottom = top + uv.size.y;
    Vertex* vertex = AddQuad(texture);
    if (t.b == 0 && t.c == 0) { // not rotated, as nearly everything in a screen
        // The upper edge of the image belongs to the far corner, since y goes up in a box and down
        // in a texture. The order around the quad must fit the triangles in Submit.
        vertex[0] = {{near.x, far.y}, colour, {left, top}};
        vertex[1] = {{far.x, far.y}, colour, {right, top}};
        vertex[2] = {{far.x, near.y}, colour, {right, bottom}};
        vertex[3] = {{near.x, near.y}, colour, {left, bottom}};
        ClipQuad({std::min(near.x, far.x), std::min(near.y, far.y), std::max(near.x, far.x), std::max(near.y, far.y)});
        return;
    }
    // The height of the box after the transform. Added to one known corner and subtracted from the
    // other, it gives the remaining two without transforming them as well.
    const Vec2 up{t.c * box.size.y, t.d * box.size.y};
    const Vec2 first = near + up;
    const Vec2 third = far - up;
    vertex[0] = {first, colour, {left, top}};
    vertex[1] = {far, colour, {right, top}};
    vertex[2] = {third, colour, {right, bottom}};
    vertex[3] = {near, colour, {left, bottom}};
    ClipQuad(FindBounds(first, far, third, near));
}

Painter::Vertex* Painter::AddQuad(Texture* texture)
{
    // Growing may move the vertices, so a returned pointer holds only until the next call. The new
    // quad still has old contents, and the caller must fill all four vertices before ClipQuad.
    if (m_count + 4 > m_vertices.size())
        m_vertices.resize(std::max<size_t>(4096, m_vertices.size() * 2));
    // Only the last batch can be joined, because going back to an earlier one would change the
    // drawing order.
    if (m_batches.empty() || m_batches.back().texture != texture)
        m_batches.push_back({texture, m_count});
    Vertex* quad = &m_vertices[m_count];
    m_count += 4;
    m_batches.back().end = m_count;
    return quad;
}

// Cuts the quad at the clip, or removes it if it is completely outside.
inline void Painter::ClipQuad(const Bounds& quad)
{
    // Taken before cutting, which can turn one quad into several from the same index on. All of
    // them must fade.
    const size_t first = m_count - 4;
    // Most work is skipped for a quad completely inside. One that merely touches the clip from
    // outside is dropped.
    if (quad.left < m_clip.left || quad.right > m_clip.right || quad.top < m_clip.top || quad.bottom > m_clip.bottom) {
        if (quad.left >= m_clip.right || quad.right <= m_clip.left || quad.top >= m_clip.bottom ||
            quad.bottom <= m_clip.top)
            return DropQuad();
        CutQuad();
    }
    if (m_fade.widths != Vec2())
        FadeQuads(first);
}

void Painter::FadeQuads(size_t first)
{
    const auto share = [](float distance, float width) { return width > 0 ? Clamp01(distance / width) : 1; };
    for (size_t i = first; i < m_count; ++i) {
        const float x = m_vertices[i].position.x;
        // Found at each vertex and interpolated between them by the renderer. With a width of 20,
        // a vertex 5 pixels from the edge gets 0.25.
        const float strength = share(x - m_fade.left, m_fade.widths.x) * share(m_fade.right - x, m_fade.widths.y);
        uint32_t faded = 0;
        // Colours are premultiplied, so all four bytes must fade. With alpha alone, the quad would
        // turn into added light.
        for (int shift = 0; shift < 32; shift += 8)
            faded |= ToByte(static_cast<float>(m_vertices[i].colour >> shift & 255) / 255 * strength) << shift;
        m_vertices[i].colour = faded;
    }
}

void Painter::DropQuad()
{
    m_batches.back().end = m_count -= 4;
    const size_t before = m_batches.size() > 1 ? m_batches[m_batches.size() - 2].end : 0;
    // Removes a batch that became empty, so that each remaining one has at least one quad.
    if (before == m_count)
        m_batches.pop_back();
}

void Painter::CutQuad()
{
    struct Shape
    {
        std::array<Vertex, 8> corners; // each side of the clip can add one
        size_t count = 0;
        void Add(const Vertex& corner)
        {
            if (count < corners.size())
                corners[count++] = corner;
        }
    };
    const auto between = [](const Vertex& from, const Vertex& to, float share) {
        uint32_t colour = from.colour;
        // Mixing byte by byte is needed only where the colours differ.
        if (to.colour != from.colour) {
            colour = 0;
            for (int shift = 0; shift < 32; shift += 8) {
                const auto low = static_cast<float>(from.colour >> shift & 255);
                const auto high = static_cast<float>(to.colour >> shift & 255);
                colour |= static_cast<uint32_t>(low + (high - low) * share + 0.5f) << shift;
            }
        }
        return Vertex{from.position + (to.position - from.position) * share, colour,
                      from.uv + (to.uv - from.uv) * share};
    };
    // Sutherland-Hodgman clipping: keeps what has a positive distance from a side.
    const auto cut = [&](const Shape& shape, auto distance) {
        Shape result;
        for (size_t i = 0; i < shape.count; ++i) {
            const Vertex& from = shape.corners[i];
            // Wraps around, so that the side from the last corner to the first is cut too.
            const Vertex& to = shape.corners[(i + 1) % shape.count];
            const float inside = distance(from.position);
            const float next = distance(to.position);
            if (inside >= 0)
                result.Add(from);
            if ((inside >= 0) != (next >= 0))
                result.Add(between(from, to, inside / (inside - next)));
        }
        return result;
    };
    // Read before DropQuad, which may remove the batch. The corners are copied first as well,
    // since the new quads overwrite them.
    Texture* texture = m_batches.back().texture;
    Shape shape{.count = 4};
    std::copy_n(&m_vertices[m_count - 4], 4, shape.corners.begin());
    DropQuad();
    shape = cut(shape, [&](Vec2 point) { return point.x - m_clip.left; });
    shape = cut(shape, [&](Vec2 point) { return m_clip.right - point.x; });
    shape = cut(shape, [&](Vec2 point) { return point.y - m_clip.top; });
    shape = cut(shape, [&](Vec2 point) { return m_clip.bottom - point.y; });
    // A fan around corner 0, with two triangles in each quad. Five corners give 0 1 2 3 and 0 3 4
    // 4, where the repeated corner makes the last triangle empty. Fewer than three corners give
    // nothing.
    for (size_t i = 1; i + 1 < shape.count; i += 2) {
        Vertex* quad = AddQuad(texture);
        quad[0] = shape.corners[0];
        quad[1] = shape.corners[i];
        quad[2] = shape.corners[i + 1];
        quad[3] = shape.corners[std::min(i + 2, shape.count - 1)];
    }
}

// --- a frame ---

void Painter::Begin(const Transform2D& toPixels, const Box& canvas)
{
    m_toPixels = toPixels;
    m_opacity = 1;
    m_opacities.clear();
    m_clips.clear();
    m_fade = {};
    m_fades.clear();
    m_batches.clear();
    // The vertices stay allocated for the next frame, as only the count tells which are in use.
    m_count = 0;
    // Must come after m_toPixels and before the clip, which is found with the resulting transform.
    SetTransform({});
    const Vec2 one = m_fullTransform.Apply(canvas.corner);
    const Vec2 other = m_fullTransform.Apply(canvas.corner + canvas.size);
    m_clip = {std::min(one.x, other.x), std::min(one.y, other.y), std::max(one.x, other.x), std::max(one.y, other.y)};
}

void Painter::Submit(SDL_Renderer* renderer)
{
    size_t longest = 0;
    size_t begin = 0;
    for (const Batch& batch : m_batches)
        longest = std::max(longest, (batch.end - std::exchange(begin, batch.end)) / 4);
    // The list only grows, and continues after the quads it already has. Quad 1 gets 4 5 6 and 4 6
    // 7. Indices count from the start of a batch, so one list serves them all.
    for (size_t quad = m_indices.size() / 6; quad < longest; ++quad)
        for (int corner : {0, 1, 2, 0, 2, 3})
            m_indices.push_back(static_cast<int>(quad * 4) + corner);

    begin = 0;
    for (const Batch& batch : m_batches) {
        const Vertex* first = &m_vertices[begin];
        // Moves `begin` on even for a batch that is skipped below, or the next one would start too
        // early.
        const auto count = static_cast<int>(batch.end - std::exchange(begin, batch.end));
        SDL_Texture* texture = batch.texture ? batch.texture->Use() : nullptr;
        // A batch whose texture gives nothing to draw with is left out, as a null texture would
        // show it as plain boxes.
        if (count == 0 || (batch.texture && !texture))
            continue;
        SDL_RenderGeometryRaw(renderer, texture, &first->position.x, sizeof(Vertex),
                              reinterpret_cast<const SDL_Color*>(&first->colour), sizeof(Vertex), &first->uv.x,
                              sizeof(Vertex), count, m_indices.data(), count / 4 * 6, sizeof(int));
    }
}

} // namespace lantern
