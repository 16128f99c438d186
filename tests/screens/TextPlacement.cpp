/*
 * Turns a screen into a flat list of its visible texts and images, with boxes in canvas
 * coordinates, then judges each text by its place in that list. The constructor of PlacementCheck
 * fills the list in one recursive walk, which hands clipping window, scrollable frame and opacity
 * down from parent to child. FindFaults only reads the list afterwards, so the screen must stay
 * alive and unchanged in between. Parents come before their children, and the checks take this
 * order for the drawing order: earlier elements can be the background of a text, later ones can
 * hide or cover it.
 */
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

constexpr float Tolerance = 0.1f;         // share of the font size that may stand out or be covered
constexpr float LetterEdge = 0.3f;        // share of the font size that is free above and below the letters
constexpr float MinOpacity = 0.3f;        // of visible elements
constexpr float MinBackgroundWidth = 300; // of pictures that texts have to stay within

// Mostly transparent, or moving.
constexpr std::array Ignored{"pick", "pin", "rays", "shine", "TowerClouds"};

float Right(const Box& box)
{
    return box.corner.x + box.size.x;
}
float Top(const Box& box)
{
    return box.corner.y + box.size.y;
}

// Boxes that don't meet give a size of 0 on that axis, never a negative one, so callers only test
// for sizes above 0. The ranges 0 to 10 and 20 to 30 give corner 20 and size 0.
Box Intersect(const Box& one, const Box& other)
{
    const Vec2 low{std::max(one.corner.x, other.corner.x), std::max(one.corner.y, other.corner.y)};
    return {low,
            {std::max(0.0f, std::min(Right(one), Right(other)) - low.x),
             std::max(0.0f, std::min(Top(one), Top(other)) - low.y)}};
}

// How far a box extends beyond another one, horizontally and vertically.
Vec2 GetOverhang(const Box& box, const Box& room)
{
    // The larger of both sides counts, and a box inside the room gives zero or less: 10 to 50 in a
    // room from 0 to 100 yields max(-10, -50) = -10.
    return {std::max(room.corner.x - box.corner.x, Right(box) - Right(room)),
            std::max(room.corner.y - box.corner.y, Top(box) - Top(room))};
}

// Whether a picture covers some of a box. Pictures count as ellipses.
bool Covers(const Box& picture, const Box& box)
{
    const Vec2 middle = picture.Middle();
    const Vec2 nearest{std::clamp(middle.x, box.corner.x, Right(box)), std::clamp(middle.y, box.corner.y, Top(box))};
    // Dividing by the half axes turns the ellipse into a circle of radius 1. For a picture of 200
    // x 100 and a nearest point 80 right and 40 above its middle, this gives (0.8, 0.8) with
    // length 1.13: not covered, although the bounding boxes overlap. The picture must have a size,
    // which FindFault checks first.
    const Vec2 distance = (nearest - middle) * Vec2{2 / picture.size.x, 2 / picture.size.y};
    return distance.Length() < 1;
}

// The bounding box on the canvas for a box in the coordinates of the object.
Box ToCanvas(const SceneObject& object, const Box& box)
{
    const Transform2D& transform = object.GetTransform();
    const Vec2 middle = transform.Apply(box.Middle());
    // The absolute values keep the size positive for mirrored objects and enclose rotated ones: a
    // quarter turn makes 100 x 20 into 20 x 100.
    const Vec2 half{(std::abs(transform.a * box.size.x) + std::abs(transform.c * box.size.y)) / 2,
                    (std::abs(transform.b * box.size.x) + std::abs(transform.d * box.size.y)) / 2};
    return {middle - half, half * 2};
}

Box FindLetters(const Text& text)
{
    const Box box = text.GetObject().GetBox();
    const Vec2 size = text.GetTextSize();
    // Negative if the text is larger than its box. A text of 140 in a width of 100 has -40 left;
    // with an align of 1 it starts at -20 and stands out by 20 on both sides.
    const Vec2 left = box.size - size;
    const float across = static_cast<float>(text.GetLook().style.align) * 0.5f;
    const float up = 1 - static_cast<float>(text.GetLook().verticalAlign) * 0.5f;
    const float edge = text.GetFittedSize() * LetterEdge;
    return {{box.corner.x + left.x * across, box.corner.y + left.y * up + edge}, {size.x, size.y - 2 * edge}};
}

// An image without its transparent edges.
Box FindVisibleBox(const Image& image)
{
    const Box box = image.GetObject().GetBox();
    const Sprite& sprite = *image.GetSprite();
    // Stretched images fill their box, so scaling the trimmed area in proportion would be wrong
    // for them.
    if (sprite.insets != Sprite::Insets())
        return box;
    const Vec2 scale{box.size.x / sprite.size.x, box.size.y / sprite.size.y};
    return {box.corner + sprite.trimmed.corner * scale, sprite.trimmed.size * scale};
}

// A text or an image.
struct Element
{
    const SceneObject* object;
    const Text* text;    // null for images
    bool isPanel;        // an image with stretched edges
    bool isTransparent;  // a panel that only darkens what is below it
    Box box;             // on the canvas
    Box window;          // clips it
    Box scrollableFrame; // the window, endless in the direction in which it scrolls
};

class PlacementCheck
{
public:
    explicit PlacementCheck(const SceneObject& screen) { Collect(screen, Endless, Endless, 1); }

    std::set<std::string> FindFaults() const
    {
        std::set<std::string> faults;
        for (size_t i = 0; i < m_elements.size(); ++i)
            if (m_elements[i].text && !IsHidden(i))
                if (const std::string fault = FindFault(i); !fault.empty())
                    faults.insert(fmt::format("{} {}", Describe(m_elements[i]), fault));
        return faults;
    }

private:
    // Finite, because Right and Top would get NaN from adding infinities of opposite sign.
    static constexpr Box Endless{{-1e6f, -1e6f}, {2e6f, 2e6f}};

    void Collect(const SceneObject& object, Box window, Box frame, float opacity)
    {
        opacity *= object.GetOpacity();
        if (!object.IsActiveSelf() || opacity < MinOpacity)
            return;
        const auto isSeen = [&](const Graphic& graphic) { return opacity * graphic.GetColour().a >= MinOpacity; };
        if (const auto* image = object.GetComponent<Image>(); image && image->GetSprite() && isSeen(*image)) {
            const Sprite& sprite = *image->GetSprite();
            // Leaving here also drops the children of the picture and a text on the same object.
            if (std::ranges::any_of(Ignored, [&](const char* name) { return sprite.name.starts_with(name); }))
                return;
            m_elements.push_back({&object, nullptr, sprite.insets != Sprite::Insets(), sprite.name == "cover",
                                  ToCanvas(object, FindVisibleBox(*image)), window, frame});
        }
        if (const auto* text = object.GetComponent<Text>(); text && !text->GetText().empty() && isSeen(*text))
            m_elements.push_back({&object, text, false, false, ToCanvas(object, FindLetters(*text)), window, frame});
        // Comes after the object's own image and text were added, so a mask clips its children but
        // not itself.
        if (object.GetComponent<ClipMask>()) {
            Box own = ToCanvas(object, object.GetBox());
            window = Intersect(window, own);
            // Rows that a list cuts off can be scrolled into view. A vertical list therefore
            // limits the frame only in width, while the window keeps the real height and tells
            // what is visible now.
            if (const auto* list = object.GetParent()->GetComponent<ScrollView>())
                own = list->IsHorizontal() ? Box{{Endless.corner.x, own.corner.y}, {Endless.size.x, own.size.y}}
                                           : Box{{own.corner.x, Endless.corner.y}, {own.size.x, Endless.size.y}};
            frame = Intersect(frame, own);
        }
        for (const auto& child : object.GetChildren())
            Collect(*child, window, frame, opacity);
    }

    // Whether a text is outside of its window, or completely covered by a panel.
    bool IsHidden(size_t index) const
    {
        const Element& text = m_elements[index];
        const Vec2 seen = Intersect(text.box, text.window).size;
        // Hidden texts are skipped, not reported. A panel has to enclose the whole text with its
        // own visible part; one that covers only a piece is left to FindFault.
        return seen.x <= 0 || seen.y <= 0 ||
               std::any_of(m_elements.begin() + index, m_elements.end(), [&](const Element& element) {
                   const Vec2 overhang = GetOverhang(text.box, Intersect(element.box, element.window));
                   return element.isPanel && overhang.x <= 0 && overhang.y <= 0;
               });
    }

    std::string FindFault(size_t index) const
    {
        const Element& text = m_elements[index];
        // Applies to the height only, in canvas units: a font size of 40 at scale 1 allows 4. In
        // width, 1 unit is the limit.
        const float tolerance = text.text->GetFittedSize() * std::abs(text.object->GetTransform().d) * Tolerance;
        const auto exceeds = [&](const Box& room) {
            const Vec2 overhang = GetOverhang(text.box, room);
            return overhang.x > 1 || overhang.y > tolerance;
        };
        Box room = ToCanvas(*text.object, text.object->GetBox());
        if (room.size.y == 0) // grows with its text
            room = {{room.corner.x, Endless.corner.y}, {room.size.x, Endless.size.y}};
        if (room.size.x > 0 && exceeds(room))
            return "leaves its box";
        if (exceeds(text.scrollableFrame))
            return "is cut off";
        const Element* panel = nullptr;
        // The last match wins, as it lies directly behind the text. Small pictures such as icons
        // don't count as a background.
        for (size_t i = 0; i < index; ++i)
            if ((m_elements[i].isPanel || (!m_elements[i].text && m_elements[i].box.size.x > MinBackgroundWidth)) &&
                m_elements[i].box.Contains(text.box.Middle()))
                panel = &m_elements[i];
        if (panel && exceeds(panel->box))
            return "leaves " + Describe(*panel);
        // Smaller by the tolerance on each side, so that neighbours which merely touch the letters
        // aren't reported.
        const Box letters{text.box.corner + Vec2{tolerance, tolerance}, text.box.size - Vec2{tolerance, tolerance} * 2};
        for (size_t i = index + 1; i < m_elements.size(); ++i) {
            const Element& element = m_elements[i];
            // Only overlaps that remain after clipping both sides matter; rows scrolled out of a
            // list cover nothing.
            const Box seen = Intersect(Intersect(element.box, element.window), Intersect(letters, text.window));
            if (seen.size.x > 0 && seen.size.y > 0 && !element.isTransparent &&
                (element.text || element.isPanel || Covers(element.box, letters)))
                return "lies below " + Describe(element);
        }
        return {};
    }

    static std::string Describe(const Element& element)
    {
        return element.object->GetPath() + (element.text ? " \"" + element.text->GetText() + "\"" : "");
    }

    std::vector<Element> m_elements;
};

} // namespace

std::set<std::string> FindMisplacedTexts(const SceneObject& screen)
{
    return PlacementCheck(screen).FindFaults();
}

} // namespace lantern
