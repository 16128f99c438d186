// Remembers for PointerInput what can be tapped, and since when.
#pragma once

#include "engine/scene/Geometry.h"

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace lantern {

class SceneObject;

Box FindCanvasBox(const SceneObject& object);
// Whether the object reacts to taps. A TouchBlock only keeps them from others.
bool IsToTap(const SceneObject& object);

class TapMemory
{
public:
    // `oldest` is the earliest time that WasThere is asked for from now on.
    void Look(double now, double oldest);
    void Forget() { m_things.reset(); } // what is there next counts as seen

    // Whether a tap at this place would have reached the target at that time, and ever since. Covers that have only
    // moved away don't count, nor those that vanished together with one of the target's name: two screens of a kind
    // over each other are closed with two taps.
    bool WasThere(const SceneObject& target, Vec2 place, double time) const;

private:
    struct Uncovering
    {
        Box box;
        double time;
    };
    struct Thing
    {
        uint64_t showing; // see SceneObject::GetActivationId
        std::string name;
        Box box;
        double since;
        std::vector<Uncovering> uncoverings;
    };

    static void AddThings(const SceneObject& object, const Box& window, double now, std::vector<Thing>& things);

    std::optional<std::vector<Thing>> m_things; // from the top down
};

} // namespace lantern
