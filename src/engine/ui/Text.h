// Words in a screen. They break into lines when asked to, and otherwise get smaller until they fit into the width of
// their object.
#pragma once

#include "engine/draw/TextLayout.h"
#include "engine/ui/Graphic.h"

#include <string>

namespace lantern {

class Text : public Graphic
{
public:
    enum class VerticalAlign
    {
        Top,
        Middle,
        Bottom
    };
    struct Look
    {
        TextStyle style;                             // its width and room are those of the object
        VerticalAlign place = VerticalAlign::Middle; // of the lines in the height of the object
        bool wrap = false;
        bool fit = false; // wrapped lines get smaller until they fit into the height, too

        bool operator==(const Look&) const = default;
    };

    const std::string& GetText() const { return m_text; }
    void SetText(std::string text);
    const Look& GetLook() const { return m_look; }
    void SetLook(const Look& look);
    void SetSize(int size); // of the letters, at most; whole, since every size has letters of its own

    // As it is laid out now.
    Vec2 GetTextSize() const { return GetLayout().size; }
    float GetTextHeight() const { return GetLayout().size.y; }
    float GetFittedSize() const { return GetLayout().fontSize; } // of the letters

    // Where a cursor before this byte stands, in the object's own coordinates.
    Box FindCursor(size_t byte) const;

    void OnDraw(Painter& painter) override;

private:
    void InvalidateLayout() { m_layout.generation = 0; } // the layout: another one is made when it is needed
    const TextLayout& GetLayout() const;
    TextStyle FindStyle() const;                     // for the object as large as it is now
    Vec2 FindCorner(const TextLayout& layout) const; // the upper left one of the lines

    std::string m_text;
    Look m_look;
    mutable TextLayout m_layout;
    mutable Vec2 m_laidOutFor; // the size of the object then
};

} // namespace lantern
