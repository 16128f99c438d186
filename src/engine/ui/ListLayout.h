// Puts the shown children of an object in order: a list, a strip, a grid. Hidden ones take no place. The size of the
// object itself is not touched: the code that fills a list sets its length.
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
        Rows,   // from the top downwards, `columns` side by side
        Strip,  // from left to right
        Upwards // from the bottom, the first one lowest
    };
    struct Arrangement
    {
        Kind kind = Kind::Rows;
        int columns = 1;
        Vec2 pitch;           // from one to the next; 0: as large as the child and the gap
        float gap = 0;        // between children that have their own size
        float margin = 0;     // before the first one
        bool bMiddle = false; // a last row that isn't full stands in the middle

        bool operator==(const Arrangement&) const = default;
    };

    const Arrangement& GetOrder() const { return m_arrangement; }
    void SetOrder(const Arrangement& arrangement) { m_arrangement = arrangement; }

    // Hangs a child where the list begins, with its middle `along` the way.
    static void Place(SceneObject& child, Kind kind, float along, std::optional<float> across = {});

    void Arrange();
    void OnShow() override { Arrange(); }
    void OnLateUpdate() override { Arrange(); }

private:
    Arrangement m_arrangement;
};

} // namespace lantern
