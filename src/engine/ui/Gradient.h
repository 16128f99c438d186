// A vertical gradient of one colour's opacity. It makes texts readable in front of a picture.
#pragma once

#include "engine/ui/Graphic.h"

#include <vector>

namespace lantern {

class Gradient : public Graphic
{
public:
    struct Stop
    {
        float position; // 0 at the top, 1 at the bottom
        float alpha;
        bool operator==(const Stop&) const = default;
    };
    void SetStops(std::vector<Stop> stops) { m_stops = std::move(stops); }

    void OnDraw(Painter& painter) override;

private:
    std::vector<Stop> m_stops;
};

} // namespace lantern
