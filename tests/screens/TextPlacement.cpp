#include "TextPlacement.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/ClipMask.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Text.h"

#include <algorithm>
#include <array>
#include <fmt/format.h>

namespace lantern {

namespace {

constexpr float Slack = 0.1f;       // of the size of the letters: so much may stand out, or be covered
constexpr float LetterEdge = 0.3f;  // free above the letters of a line, and below them
constexpr float EnoughToSee = 0.3f; // opacity
constexpr float LargePicture = 300; // texts stand on it, and not at its edge

// Frames and light are transparent, however large they are; a piece on a board moves on.
constexpr std::array Ignored{"pick", "pin", "rays", "shine", "TowerClouds"};

float Right(const Box& box)
{
    return box.corner.x + box.size.x;
}
float Top(const Box& box)
{
    return box.corner.y + box.size.y;
}

Box Cut(const Box& one, const Box& other)
{
    const Vec2 low{std::max(one.corner.x, other.corner.x), std::max(one.corner.y, other.corner.y)};
    return {low,
            {std::max(0.0f, std::min(Right(one), Right(other)) - low.x),
             std::max(0.0f, std::min(Top(one), Top(other)) - low.y)}};
}

// How far a box reaches beyond another one, to the sides and up or down.
Vec2 FindExcess(const Box& box, const Box& room)
{
    return {std::max(room.corner.x - box.corner.x, Right(box) - Right(room)),
            std::max(room.corner.y - box.corner.y, Top(box) - Top(room))};
}

// Pictures are more or less round.
bool LiesOver(const Box& picture, const Box& box)
{
    const Vec2 middle = picture.Middle();
    const Vec2 nearest{std::clamp(middle.x, box.corner.x, Right(box)), std::clamp(middle.y, box.corner.y, Top(box))};
    const Vec2 way = (nearest - middle) * Vec2{2 / picture.size.x, 2 / picture.size.y};
    return way.Length() < 1;
}

// A box of an object's own coordinates, upright on the canvas.
Box ToCanvas(const SceneObject& object, const Box& box)
{
    const Transform2D& way = object.GetTransform();
    const Vec2 middle = way.Apply(box.Middle());
    const Vec2 half{(std::abs(way.a * box.size.x) + std::abs(way.c * box.size.y)) / 2,
                    (std::abs(way.b * box.size.x) + std::abs(way.d * box.size.y)) / 2};
    return {middle - half, half * 2};
}

Box FindLetters(const Text& text)
{
    const Box box = text.GetObject().GetBox();
    const Vec2 size = text.GetTextSize();
    const Vec2 left = box.size - size;
    const float across = static_cast<float>(text.GetLook().style.align) * 0.5f;
    const float up = 1 - static_cast<float>(text.GetLook().verticalAlign) * 0.5f;
    const float edge = text.GetFittedSize() * LetterEdge;
    return {{box.corner.x + left.x * across, box.corner.y + left.y * up + edge}, {size.x, size.y - 2 * edge}};
}

// The part of a picture that isn't empty.
Box FindDrawn(const Image& image)
{
    const Box box = image.GetObject().GetBox();
    const Sprite& sprite = *image.GetSprite();
    if (sprite.insets != Sprite::Insets())
        return box;
    const Vec2 scale{box.size.x / sprite.size.x, box.size.y / sprite.size.y};
    return {box.corner + sprite.trimmed.corner * scale, sprite.trimmed.size * scale};
}

// A text or a picture, in the order in which they are drawn.
struct Thing
{
    const SceneObject* object;
    const Text* text; // none: a picture
    bool isPaper;     // one that stretches
    bool isVeil;      // a paper that darkens what is below it
    Box box;          // on the canvas
    Box window;       // nothing is seen beyond it
    Box frame;        // of a list, the same without an end where it scrolls
};

class Viewer
{
public:
    explicit Viewer(const SceneObject& screen) { Look(screen, Endless, Endless, 1); }

    std::set<std::string> FindFaults() const
    {
        std::set<std::string> faults;
        for (size_t i = 0; i < m_things.size(); ++i)
            if (m_things[i].text && !IsHidden(i))
                if (const std::string fault = FindFault(i); !fault.empty())
                    faults.insert(fmt::format("{} {}", Describe(m_things[i]), fault));
        return faults;
    }

private:
    static constexpr Box Endless{{-1e6f, -1e6f}, {2e6f, 2e6f}};

    void Look(const SceneObject& object, Box window, Box frame, float opacity)
    {
        opacity *= object.GetOpacity();
        if (!object.IsActiveSelf() || opacity < EnoughToSee)
            return;
        const auto isSeen = [&](const Graphic& graphic) { return opacity * graphic.GetColour().a >= EnoughToSee; };
        if (const auto* image = object.GetComponent<Image>(); image && image->GetSprite() && isSeen(*image)) {
            const Sprite& sprite = *image->GetSprite();
            if (std::ranges::any_of(Ignored, [&](const char* name) { return sprite.name.starts_with(name); }))
                return;
            m_things.push_back({&object, nullptr, sprite.insets != Sprite::Insets(), sprite.name == "cover",
                                ToCanvas(object, FindDrawn(*image)), window, frame});
        }
        if (const auto* text = object.GetComponent<Text>(); text && !text->GetText().empty() && isSeen(*text))
            m_things.push_back({&object, text, false, false, ToCanvas(object, FindLetters(*text)), window, frame});
        if (object.GetComponent<ClipMask>()) {
            Box own = ToCanvas(object, object.GetBox());
            window = Cut(window, own);
            if (const auto* list = object.GetParent()->GetComponent<ScrollView>())
                own = list->IsHorizontal() ? Box{{Endless.corner.x, own.corner.y}, {Endless.size.x, own.size.y}}
                                           : Box{{own.corner.x, Endless.corner.y}, {own.size.x, Endless.size.y}};
            frame = Cut(frame, own);
        }
        for (const auto& child : object.GetChildren())
            Look(*child, window, frame, opacity);
    }

    // Beyond its window, or below a paper that lies over all of it: what is closed is covered, and a button that can't
    // be used now has a twin.
    bool IsHidden(size_t index) const
    {
        const Thing& text = m_things[index];
        const Vec2 seen = Cut(text.box, text.window).size;
        return seen.x <= 0 || seen.y <= 0 ||
               std::any_of(m_things.begin() + index, m_things.end(), [&](const Thing& thing) {
                   const Vec2 excess = FindExcess(text.box, Cut(thing.box, thing.window));
                   return thing.isPaper && excess.x <= 0 && excess.y <= 0;
               });
    }

    std::string FindFault(size_t index) const
    {
        const Thing& text = m_things[index];
        const float slack = text.text->GetFittedSize() * std::abs(text.object->GetTransform().d) * Slack;
        const auto isBeyond = [&](const Box& room) {
            const Vec2 excess = FindExcess(text.box, room);
            return excess.x > 1 || excess.y > slack;
        };
        Box room = ToCanvas(*text.object, text.object->GetBox());
        if (room.size.y == 0) // as many lines as it takes
            room = {{room.corner.x, Endless.corner.y}, {room.size.x, Endless.size.y}};
        if (room.size.x > 0 && isBeyond(room))
            return "leaves its box";
        if (isBeyond(text.frame))
            return "is cut off";
        const Thing* paper = nullptr;
        for (size_t i = 0; i < index; ++i)
            if ((m_things[i].isPaper || (!m_things[i].text && m_things[i].box.size.x > LargePicture)) &&
                m_things[i].box.Contains(text.box.Middle()))
                paper = &m_things[i];
        if (paper && isBeyond(paper->box))
            return "leaves " + Describe(*paper);
        const Box letters{text.box.corner + Vec2{slack, slack}, text.box.size - Vec2{slack, slack} * 2};
        for (size_t i = index + 1; i < m_things.size(); ++i) {
            const Thing& thing = m_things[i];
            const Box seen = Cut(Cut(thing.box, thing.window), Cut(letters, text.window));
            if (seen.size.x > 0 && seen.size.y > 0 && !thing.isVeil &&
                (thing.text || thing.isPaper || LiesOver(thing.box, letters)))
                return "lies below " + Describe(thing);
        }
        return {};
    }

    static std::string Describe(const Thing& thing)
    {
        return thing.object->GetPath() + (thing.text ? " \"" + thing.text->GetText() + "\"" : "");
    }

    std::vector<Thing> m_things;
};

} // namespace

std::set<std::string> FindMisplacedTexts(const SceneObject& screen)
{
    return Viewer(screen).FindFaults();
}

} // namespace lantern
