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
    m_full = m_toPixels * transform;
}

void Painter::PushOpacity(float opacity)
{
    m_opacities.push_back(m_opacity);
    m_opacity *= opacity;
}

void Painter::PopOpacity()
{
    m_opacity = m_opacities.back();
    m_opacities.pop_back();
}

void Painter::PushClip(const Box& box, Vec2 fade)
{
    m_clips.push_back(m_clip);
    m_clip = FindClipped(box);
    m_fades.push_back(m_fade);
    if (fade != Vec2())
        m_fade = {m_clip.left, m_clip.right, fade * std::abs(m_full.a)};
}

void Painter::PopClip()
{
    m_clip = m_clips.back();
    m_clips.pop_back();
    m_fade = m_fades.back();
    m_fades.pop_back();
}

Painter::Bounds Painter::FindClipped(const Box& box) const
{
    const Vec2 one = m_full.Apply(box.corner);
    const Vec2 other = m_full.Apply(box.corner + box.size);
    return {std::max(m_clip.left, std::min(one.x, other.x)), std::max(m_clip.top, std::min(one.y, other.y)),
            std::min(m_clip.right, std::max(one.x, other.x)), std::min(m_clip.bottom, std::max(one.y, other.y))};
}

void Painter::CullBehind(const Box& box)
{
    if (m_opacity < 1 || m_fade.lengths != Vec2() || m_full.b != 0 || m_full.c != 0)
        return;
    const Bounds hidden = FindClipped(box);
    const auto isHidden = [&](const Vertex& corner) {
        return corner.place.x >= hidden.left && corner.place.x <= hidden.right && corner.place.y >= hidden.top &&
               corner.place.y <= hidden.bottom;
    };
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
    std::erase_if(m_batches, [&](const Batch& batch) { return std::exchange(begin, batch.end) == batch.end; });
}

// --- things ---

namespace {

float Share(float value)
{
    return std::clamp(value, 0.0f, 1.0f);
}

uint32_t ToByte(float value)
{
    return static_cast<uint32_t>(value * 255 + 0.5f);
}

} // namespace

// Multiplied by alpha. Colours above 1 shine more than they cover. Light has no alpha of its own, so it takes nothing
// away from what is there.
uint32_t Painter::Premultiply(const Colour& colour, Blend blend) const
{
    const float alpha = Share(colour.a) * m_opacity;
    return ToByte(Share(colour.r * alpha)) | ToByte(Share(colour.g * alpha)) << 8 |
           ToByte(Share(colour.b * alpha)) << 16 | (blend == Blend::Additive ? 0 : ToByte(alpha) << 24);
}

void Painter::DrawSprite(const Sprite& sprite, const Box& box, const Colour& colour, Blend blend)
{
    const Vec2 scale{box.size.x / sprite.size.x, box.size.y / sprite.size.y};
    AddBox(sprite.texture, {box.corner + sprite.trimmed.corner * scale, sprite.trimmed.size * scale}, sprite.uv,
           Premultiply(colour, blend));
}

namespace {

// One stretch of a picture along one axis, and where it goes.
struct Stretch
{
    float from, to;           // in the picture
    float placeFrom, placeTo; // in the box
};

// The three stretches of a sliced picture. Edges shrink when the box is narrower than both together.
std::array<Stretch, 3> Slice(float size, float first, float last, float place)
{
    const float edges = first + last;
    const float shrink = edges > place ? place / edges : 1;
    return {Stretch{0, first, 0, first * shrink}, Stretch{first, size - last, first * shrink, place - last * shrink},
            Stretch{size - last, size, place - last * shrink, place}};
}

// Leaves out what is empty in the picture. False when nothing is left.
bool Trim(Stretch& stretch, float from, float to)
{
    const float length = stretch.to - stretch.from;
    const float scale = length > 0 ? (stretch.placeTo - stretch.placeFrom) / length : 0;
    if (const float beyond = from - stretch.from; beyond > 0) {
        stretch.from = from;
        stretch.placeFrom += beyond * scale;
    }
    if (const float beyond = stretch.to - to; beyond > 0) {
        stretch.to = to;
        stretch.placeTo -= beyond * scale;
    }
    return stretch.to > stretch.from && stretch.placeTo > stretch.placeFrom;
}

// The piece of the texture that shows a piece of the picture.
Box FindPixels(const Sprite& sprite, const Stretch& across, const Stretch& up)
{
    const Vec2 scale{sprite.uv.size.x / sprite.trimmed.size.x, sprite.uv.size.y / sprite.trimmed.size.y};
    const float top = sprite.trimmed.corner.y + sprite.trimmed.size.y;
    return {sprite.uv.corner + Vec2{across.from - sprite.trimmed.corner.x, top - up.to} * scale,
            Vec2{across.to - across.from, up.to - up.from} * scale};
}

Box FindPlace(const Box& box, const Stretch& across, const Stretch& up)
{
    return {box.corner + Vec2{across.placeFrom, up.placeFrom},
            {across.placeTo - across.placeFrom, up.placeTo - up.placeFrom}};
}

} // namespace

void Painter::DrawSliced(const Sprite& sprite, const Box& box, const Colour& colour)
{
    const Box& drawn = sprite.trimmed;
    const uint32_t mixed = Premultiply(colour);
    auto columns = Slice(sprite.size.x, sprite.insets.left, sprite.insets.right, box.size.x);
    for (Stretch up : Slice(sprite.size.y, sprite.insets.bottom, sprite.insets.top, box.size.y)) {
        if (!Trim(up, drawn.corner.y, drawn.corner.y + drawn.size.y))
            continue;
        for (Stretch across : columns)
            if (Trim(across, drawn.corner.x, drawn.corner.x + drawn.size.x))
                AddBox(sprite.texture, FindPlace(box, across, up), FindPixels(sprite, across, up), mixed);
    }
}

void Painter::DrawPart(const Sprite& sprite, const Box& box, const Box& part, const Colour& colour)
{
    const auto cut = [](float size, float place, float from, float length) {
        const float first = Share(from);
        const float last = Share(from + length);
        return Stretch{size * first, size * last, place * first, place * last};
    };
    Stretch across = cut(sprite.size.x, box.size.x, part.corner.x, part.size.x);
    Stretch up = cut(sprite.size.y, box.size.y, part.corner.y, part.size.y);
    const Box& drawn = sprite.trimmed;
    if (Trim(across, drawn.corner.x, drawn.corner.x + drawn.size.x) &&
        Trim(up, drawn.corner.y, drawn.corner.y + drawn.size.y))
        AddBox(sprite.texture, FindPlace(box, across, up), FindPixels(sprite, across, up), Premultiply(colour));
}

void Painter::DrawBox(const Box& box, const Colour& colour)
{
    DrawGradient(box, colour, colour);
}

void Painter::DrawGradient(const Box& box, const Colour& top, const Colour& bottom)
{
    // A small box joins the batch before it where that has a white spot. For a large one, looking up white for every
    // pixel would cost more than a batch of its own.
    constexpr float large = 32 * 32; // pixels
    const Vec2 size = box.size;
    const bool isLarge = std::abs((m_full.a * m_full.d - m_full.b * m_full.c) * size.x * size.y) > large;
    Texture* texture = isLarge || m_batches.empty() ? nullptr : m_batches.back().texture;
    const std::optional<Vec2> white = texture ? texture->GetWhite() : std::nullopt;
    const Vec2 pixel = white.value_or(Vec2());
    DrawQuad(white ? texture : nullptr,
             {Corner{box.corner + Vec2{0, size.y}, pixel, top}, Corner{box.corner + size, pixel, top},
              Corner{box.corner + Vec2{size.x, 0}, pixel, bottom}, Corner{box.corner, pixel, bottom}});
}

void Painter::DrawText(const TextLayout& text, Vec2 corner, const Colour& colour)
{
    // Letters are as sharp as they were made when they stand on whole pixels.
    const Transform2D exact = m_full;
    if (m_full.a == m_toPixels.a && m_full.d == m_toPixels.d && m_full.b == 0 && m_full.c == 0) {
        const Vec2 pixel = m_full.Apply(corner);
        m_full.x0 += std::round(pixel.x) - pixel.x;
        m_full.y0 += std::round(pixel.y) - pixel.y;
    }
    const Colour fade = Colour().WithAlpha(colour.a);
    for (const TextLayout::Glyph& glyph : text.glyphs)
        AddBox(glyph.texture, {corner + glyph.place.corner, glyph.place.size}, glyph.uv,
               Premultiply(glyph.colour * (glyph.keepsColour ? fade : colour)));
    m_full = exact;
}

void Painter::DrawQuad(Texture* texture, const std::array<Corner, 4>& corners, Blend blend)
{
    Vertex* vertex = AddQuad(texture);
    for (size_t i = 0; i < corners.size(); ++i)
        vertex[i] = {m_full.Apply(corners[i].place), Premultiply(corners[i].colour, blend), corners[i].uv};
    ClipQuad(FindBounds(vertex[0].place, vertex[1].place, vertex[2].place, vertex[3].place));
}

// --- batches ---

Painter::Bounds Painter::FindBounds(Vec2 a, Vec2 b, Vec2 c, Vec2 d)
{
    return {std::min(std::min(a.x, b.x), std::min(c.x, d.x)), std::min(std::min(a.y, b.y), std::min(c.y, d.y)),
            std::max(std::max(a.x, b.x), std::max(c.x, d.x)), std::max(std::max(a.y, b.y), std::max(c.y, d.y))};
}

void Painter::AddBox(Texture* texture, const Box& place, const Box& pixels, uint32_t colour)
{
    const Transform2D& t = m_full;
    const Vec2 near = t.Apply(place.corner);
    const Vec2 far = t.Apply(place.corner + place.size);
    const float left = pixels.corner.x;
    const float top = pixels.corner.y;
    const float right = left + pixels.size.x;
    const float bottom = top + pixels.size.y;
    Vertex* vertex = AddQuad(texture);
    if (t.b == 0 && t.c == 0) { // upright, as nearly everything in a screen is
        vertex[0] = {{near.x, far.y}, colour, {left, top}};
        vertex[1] = {{far.x, far.y}, colour, {right, top}};
        vertex[2] = {{far.x, near.y}, colour, {right, bottom}};
        vertex[3] = {{near.x, near.y}, colour, {left, bottom}};
        ClipQuad({std::min(near.x, far.x), std::min(near.y, far.y), std::max(near.x, far.x), std::max(near.y, far.y)});
        return;
    }
    const Vec2 up{t.c * place.size.y, t.d * place.size.y};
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
    if (m_count + 4 > m_vertices.size())
        m_vertices.resize(std::max<size_t>(4096, m_vertices.size() * 2));
    if (m_batches.empty() || m_batches.back().texture != texture)
        m_batches.push_back({texture, m_count});
    Vertex* quad = &m_vertices[m_count];
    m_count += 4;
    m_batches.back().end = m_count;
    return quad;
}

// What reaches beyond the clip is cut, what lies outside is taken back.
inline void Painter::ClipQuad(const Bounds& quad)
{
    const size_t first = m_count - 4;
    if (quad.left < m_clip.left || quad.right > m_clip.right || quad.top < m_clip.top || quad.bottom > m_clip.bottom) {
        if (quad.left >= m_clip.right || quad.right <= m_clip.left || quad.top >= m_clip.bottom ||
            quad.bottom <= m_clip.top)
            return DropQuad();
        CutQuad();
    }
    if (m_fade.lengths != Vec2())
        FadeQuads(first);
}

void Painter::FadeQuads(size_t first)
{
    const auto share = [](float distance, float length) { return length > 0 ? Share(distance / length) : 1; };
    for (size_t i = first; i < m_count; ++i) {
        const float x = m_vertices[i].place.x;
        const float strength = share(x - m_fade.left, m_fade.lengths.x) * share(m_fade.right - x, m_fade.lengths.y);
        uint32_t faded = 0;
        for (int shift = 0; shift < 32; shift += 8)
            faded |= ToByte(static_cast<float>(m_vertices[i].colour >> shift & 255) / 255 * strength) << shift;
        m_vertices[i].colour = faded;
    }
}

void Painter::DropQuad()
{
    m_batches.back().end = m_count -= 4;
    const size_t before = m_batches.size() > 1 ? m_batches[m_batches.size() - 2].end : 0;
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
        if (to.colour != from.colour) {
            colour = 0;
            for (int shift = 0; shift < 32; shift += 8) {
                const auto low = static_cast<float>(from.colour >> shift & 255);
                const auto high = static_cast<float>(to.colour >> shift & 255);
                colour |= static_cast<uint32_t>(low + (high - low) * share + 0.5f) << shift;
            }
        }
        return Vertex{from.place + (to.place - from.place) * share, colour,
                      from.pixel + (to.pixel - from.pixel) * share};
    };
    // Keeps what has a positive distance from a side.
    const auto cut = [&](const Shape& shape, auto distance) {
        Shape result;
        for (size_t i = 0; i < shape.count; ++i) {
            const Vertex& from = shape.corners[i];
            const Vertex& to = shape.corners[(i + 1) % shape.count];
            const float inside = distance(from.place);
            const float next = distance(to.place);
            if (inside >= 0)
                result.Add(from);
            if ((inside >= 0) != (next >= 0))
                result.Add(between(from, to, inside / (inside - next)));
        }
        return result;
    };
    Texture* texture = m_batches.back().texture;
    Shape shape{.count = 4};
    std::copy_n(&m_vertices[m_count - 4], 4, shape.corners.begin());
    DropQuad();
    shape = cut(shape, [&](Vec2 place) { return place.x - m_clip.left; });
    shape = cut(shape, [&](Vec2 place) { return m_clip.right - place.x; });
    shape = cut(shape, [&](Vec2 place) { return place.y - m_clip.top; });
    shape = cut(shape, [&](Vec2 place) { return m_clip.bottom - place.y; });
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
    m_count = 0;
    SetTransform({});
    const Vec2 one = m_full.Apply(canvas.corner);
    const Vec2 other = m_full.Apply(canvas.corner + canvas.size);
    m_clip = {std::min(one.x, other.x), std::min(one.y, other.y), std::max(one.x, other.x), std::max(one.y, other.y)};
}

void Painter::Submit(SDL_Renderer* renderer)
{
    size_t longest = 0;
    size_t begin = 0;
    for (const Batch& batch : m_batches)
        longest = std::max(longest, (batch.end - std::exchange(begin, batch.end)) / 4);
    for (size_t quad = m_indices.size() / 6; quad < longest; ++quad)
        for (int corner : {0, 1, 2, 0, 2, 3})
            m_indices.push_back(static_cast<int>(quad * 4) + corner);

    begin = 0;
    for (const Batch& batch : m_batches) {
        const Vertex* first = &m_vertices[begin];
        const auto count = static_cast<int>(batch.end - std::exchange(begin, batch.end));
        SDL_Texture* texture = batch.texture ? batch.texture->Use() : nullptr;
        if (count == 0 || (batch.texture && !texture))
            continue;
        SDL_RenderGeometryRaw(renderer, texture, &first->place.x, sizeof(Vertex),
                              reinterpret_cast<const SDL_Color*>(&first->colour), sizeof(Vertex), &first->pixel.x,
                              sizeof(Vertex), count, m_indices.data(), count / 4 * 6, sizeof(int));
    }
}

} // namespace lantern
