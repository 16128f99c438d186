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
    enum class Place
    {
        Top,
        Middle,
        Bottom
    };
    struct Look
    {
        TextStyle style;             // its width is that of the object
        Place place = Place::Middle; // of the lines in the height of the object
        bool wrap = false;
        bool fit = false; // wrapped lines get smaller until they fit into the height, too

        bool operator==(const Look&) const = default;
    };

    const std::string& GetText() const { return m_text; }
    void SetText(std::string text);
    const Look& GetLook() const { return m_look; }
    void SetLook(const Look& look);
    void SetSize(float size); // of the letters, at most

    // As it is laid out now.
    Vec2 GetTextSize() const { return GetLayout().size; }
    float GetTextHeight() const { return GetLayout().size.y; }
    float GetFittedSize() const { return GetLayout(), m_fitted.size; } // of the letters

    // Where a cursor before this byte stands, in the object's own coordinates.
    Box FindCursor(size_t byte) const;

    void OnDraw(Painter& painter) override;

private:
    const TextLayout& GetLayout() const;
    Vec2 FindCorner(const TextLayout& layout) const; // the upper left one of the lines

    std::string m_text;
    Look m_look;
    mutable TextLayout m_layout;
    mutable TextStyle m_fitted;       // the style that it has been laid out in
    mutable float m_layoutWidth = -1; // of the object when it was laid out; less than 0 asks for a new one
};

} // namespace lantern
