// What there was to tap within the last two seconds, for PointerInput. What has been there for longer has been seen.
#pragma once

#include "engine/scene/Geometry.h"
#include "engine/scene/Ref.h"

#include <cstdint>
#include <deque>
#include <vector>

namespace lantern {

class SceneObject;

// What only keeps taps from others is nothing to tap.
bool IsToTap(const SceneObject& object);

class TapMemory
{
public:
    void Look(double now);
    void Forget() { m_sights.clear(); }

    // Whether a tap at this place would have reached the target at that time, and ever since. What lay above it and has
    // only moved away doesn't count, nor what had the same name: two screens over each other are closed with two taps.
    bool WasThere(const SceneObject& target, Vec2 place, double time) const;

private:
    struct Thing
    {
        Ref<SceneObject> object;
        uint64_t showing; // it may have gone and come again
        Box box;
    };
    struct Sight
    {
        double time;
        std::vector<Thing> things; // from the top down

        bool Offers(const SceneObject& target, Vec2 place) const;
    };

    static void AddThings(SceneObject& object, const Box& window, std::vector<Thing>& things);

    std::deque<Sight> m_sights;
};

} // namespace lantern
