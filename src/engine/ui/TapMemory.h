// What there is to tap, and since when, for PointerInput.
#pragma once

#include "engine/scene/Geometry.h"

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace lantern {

class SceneObject;

Box FindCanvasBox(const SceneObject& object);
// What only keeps taps from others is nothing to tap.
bool IsToTap(const SceneObject& object);

class TapMemory
{
public:
    // `oldest` is the earliest time that somebody will ask for from now on.
    void Look(double now, double oldest);
    void Forget() { m_things.reset(); } // what is there next counts as seen

    // Whether a tap at this place would have reached the target at that time, and ever since. What lay above it and has
    // only moved away doesn't count, nor what went together with a thing of the same name: two screens over each other
    // are closed with two taps.
    bool WasThere(const SceneObject& target, Vec2 place, double time) const;

private:
    struct Uncovering
    {
        Box box;
        double time;
    };
    struct Thing
    {
        uint64_t showing; // it may go and come again
        std::string name;
        Box box;
        double since;
        std::vector<Uncovering> uncoverings;
    };

    static void AddThings(const SceneObject& object, const Box& window, double now, std::vector<Thing>& things);

    std::optional<std::vector<Thing>> m_things; // from the top down
};

} // namespace lantern
