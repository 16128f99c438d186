// Arranges the visible children of an object as a list, a row or a grid. It doesn't change the object's own size: code
// that fills a list sets its length.
#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/Geometry.h"

#include <optional>

namespace lantern {

class ListLayout : public Component
{
public:
    enum class Kind
    {
        Vertical,   // from the top, as a grid if it has several columns
        Horizontal, // from the left
        Upwards     // from the bottom
    };
    struct Arrangement
    {
        Kind kind = Kind::Vertical;
        int columns = 1;
        Vec2 pitch;                 // distance from one child to the next; 0: its size and the gap
        float gap = 0;              // between children of different sizes
        float margin = 0;           // before the first one
        bool centreLastRow = false; // if it is incomplete

        bool operator==(const Arrangement&) const = default;
    };

    const Arrangement& GetArrangement() const { return m_arrangement; }
    void SetArrangement(const Arrangement& arrangement) { m_arrangement = arrangement; }

    // Anchors a child to the beginning of the list. `main` and `cross` are the position of its middle along and across
    // the list; without `cross` it keeps that from its layout.
    static void PositionChild(SceneObject& child, Kind kind, float main, std::optional<float> cross = {});

    void Arrange();
    void OnShow() override { Arrange(); }
    void OnLateUpdate() override { Arrange(); }

private:
    Arrangement m_arrangement;
};

} // namespace lantern
