// A text widget. Depending on its look, the text is wrapped, or shrunk to the width of its object.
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
        TextStyle style; // without its width and shrinkToFit, which depend on the object
        VerticalAlign verticalAlign = VerticalAlign::Middle;
        bool wrap = false;
        bool fit = false; // shrinks wrapped lines to the object's height

        bool operator==(const Look&) const = default;
    };

    const std::string& GetText() const { return m_text; }
    void SetText(std::string text);
    const Look& GetLook() const { return m_look; }
    void SetLook(const Look& look);
    void SetSize(int size); // font size; an integer, because the glyphs of each size are cached

    Vec2 GetTextSize() const { return GetLayout().size; }
    float GetTextHeight() const { return GetLayout().size.y; }
    float GetFittedSize() const { return GetLayout().fontSize; } // font size after shrinking

    // The cursor in front of this byte, in the object's coordinates.
    Box FindCursor(size_t byte) const;

    void OnDraw(Painter& painter) override;

private:
    void InvalidateLayout() { m_layout.generation = 0; }
    const TextLayout& GetLayout() const;
    TextStyle FindStyle() const;                     // for the current size of the object
    Vec2 FindCorner(const TextLayout& layout) const; // upper left

    std::string m_text;
    Look m_look;
    mutable TextLayout m_layout;
    mutable Vec2 m_layoutSize; // size of the object for which the layout was made
};

} // namespace lantern
