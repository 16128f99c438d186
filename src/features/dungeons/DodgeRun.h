// The dodge run without a picture: rockets fly at the runner from all sides, more and faster with every second, and
// clovers lie about for as long as the day has any left. The first hit ends it.
#pragma once

#include "core/Random.h"
#include "engine/scene/Geometry.h"

#include <vector>

namespace lantern {

class DodgeRun
{
public:
    static constexpr Vec2 HalfField{470, 750}; // the runner stays inside; its middle is 0, 0

    struct Rocket
    {
        Vec2 place;
        Vec2 velocity; // in a second
        bool bFlying = false;
    };
    struct Clover
    {
        Vec2 place;
        bool bLying = false;
    };

    // `cloversLeft`: how many may still be picked up today.
    explicit DodgeRun(int cloversLeft = 0, Random& random = Random::Get());

    void Move(Vec2 by); // the runner
    void Step(float seconds);

    bool IsOver() const { return m_bOver; }
    float GetSeconds() const { return m_seconds; }
    int GetCloverCount() const { return m_cloverCount; }
    Vec2 GetRunner() const { return m_runner; }
    // Inactive ones are reused.
    const std::vector<Rocket>& GetRockets() const { return m_rockets; }
    const std::vector<Clover>& GetClovers() const { return m_clovers; }

private:
    void LaunchWave(float seconds);
    void Launch(Rocket& rocket);
    void GrowClover(float seconds);
    void PickClovers();

    Random* m_random;
    Vec2 m_runner;
    std::vector<Rocket> m_rockets;
    std::vector<Clover> m_clovers;
    float m_seconds = 0;
    float m_sinceWave = 0;
    float m_waveDelay = 1.4f;
    float m_sinceClover = 0;
    float m_cloverDelay;
    int m_cloversLeft;
    int m_cloverCount = 0;
    bool m_bOver = false;
};

} // namespace lantern
