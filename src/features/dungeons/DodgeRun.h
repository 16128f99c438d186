// Simulation of the dodge run, a minigame: rockets fly at the runner from all sides, faster and more of them with every
// second, and clovers can be collected up to the daily limit. The run ends with the first hit, or after 100 seconds.
// Drawing is up to the screen.
#pragma once

#include "core/Random.h"
#include "engine/scene/Geometry.h"

#include <vector>

namespace lantern {

class DodgeRun
{
public:
    static constexpr Vec2 HalfField{470, 750}; // the runner stays inside; the centre is 0, 0

    struct Rocket
    {
        Vec2 position;
        Vec2 velocity; // per second
        bool bActive = false;
    };
    struct Clover
    {
        Vec2 position;
        bool bActive = false;
    };

    // `cloversLeft`: how many can still be collected today.
    explicit DodgeRun(int cloversLeft = 0, Random& random = Random::Get());

    void MoveRunner(Vec2 delta);
    void Step(float seconds);

    bool IsOver() const { return m_bOver; }
    float GetSeconds() const { return m_seconds; }
    int GetCloverCount() const { return m_cloverCount; }
    Vec2 GetRunner() const { return m_runner; }
    // Object pools: inactive ones are reused.
    const std::vector<Rocket>& GetRockets() const { return m_rockets; }
    const std::vector<Clover>& GetClovers() const { return m_clovers; }

private:
    void SpawnWave(float seconds);
    void Launch(Rocket& rocket); // from a random edge towards the runner
    void SpawnClover(float seconds);
    void CollectClovers();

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
