#include "features/dungeons/DodgeRun.h"

#include <algorithm>
#include <cmath>

namespace lantern {

namespace {

constexpr float TimeLimit = 100;

constexpr float LaunchDistance = 200; // beyond the edge
constexpr float LostDistance = 250;
constexpr float LeastWaveDelay = 0.01f;
constexpr float WaveHaste = 0.1f; // a second
constexpr int FirstWave = 4;
constexpr float WaveGrowth = 0.1f; // rockets a second
constexpr float LeastSpeed = 200;
constexpr float MostSpeed = 300; // at the beginning
constexpr float SpeedGrowth = 15;
constexpr float HitDistance = 80;

constexpr Vec2 CloverCorner{-370, -650}; // they don't lie right at the edge, nor under the score
constexpr Vec2 CloverEnd{370, 600};
constexpr float CloverDistance = 100;
constexpr int CloverWorth = 10;

float NextCloverDelay(Random& random)
{
    return random.NextFloat(0.1f, 0.5f);
}

// One that is out of use, or a new one.
template <class Thing>
Thing& TakeFree(std::vector<Thing>& things, bool Thing::* used)
{
    const auto free = std::ranges::find(things, false, used);
    Thing& thing = free == things.end() ? things.emplace_back() : *free;
    thing.*used = true;
    return thing;
}

} // namespace

DodgeRun::DodgeRun(int cloversLeft, Random& random)
    : m_random(&random),
      m_cloverDelay(NextCloverDelay(random)),
      m_cloversLeft(cloversLeft)
{
}

void DodgeRun::Move(Vec2 by)
{
    if (m_bOver)
        return;
    m_runner.x = std::clamp(m_runner.x + by.x, -HalfField.x, HalfField.x);
    m_runner.y = std::clamp(m_runner.y + by.y, -HalfField.y, HalfField.y);
}

void DodgeRun::Step(float seconds)
{
    if (m_bOver)
        return;
    m_seconds += seconds;
    if (m_seconds >= TimeLimit) {
        m_bOver = true;
        return;
    }
    LaunchWave(seconds);
    GrowClover(seconds);
    for (Rocket& rocket : m_rockets) {
        rocket.place += rocket.velocity * seconds;
        rocket.bFlying &= std::abs(rocket.place.x) <= HalfField.x + LostDistance &&
                          std::abs(rocket.place.y) <= HalfField.y + LostDistance;
    }
    PickClovers(); // also in the moment of the hit
    m_bOver = std::ranges::any_of(m_rockets, [this](const Rocket& rocket) {
        return rocket.bFlying && (rocket.place - m_runner).Length() <= HitDistance;
    });
}

void DodgeRun::LaunchWave(float seconds)
{
    m_sinceWave += seconds;
    if (m_sinceWave < m_waveDelay)
        return;
    m_sinceWave -= m_waveDelay;
    m_waveDelay = std::max(LeastWaveDelay, m_waveDelay - WaveHaste * seconds);
    const int count = FirstWave + static_cast<int>(std::nearbyint(m_seconds * WaveGrowth));
    for (int i = 0; i < count; ++i)
        Launch(TakeFree(m_rockets, &Rocket::bFlying));
}

void DodgeRun::Launch(Rocket& rocket)
{
    const int edge = m_random->NextInt(0, 4);
    const float side = edge % 2 == 0 ? -1.0f : 1.0f;
    if (edge < 2)
        rocket.place = {side * (HalfField.x + LaunchDistance), m_random->NextFloat(-HalfField.y, HalfField.y)};
    else
        rocket.place = {m_random->NextFloat(-HalfField.x, HalfField.x), side * (HalfField.y + LaunchDistance)};
    const Vec2 aim = m_runner - rocket.place; // never 0: the runner can't leave the field
    rocket.velocity = aim * (m_random->NextFloat(LeastSpeed, MostSpeed + SpeedGrowth * m_seconds) / aim.Length());
}

void DodgeRun::GrowClover(float seconds)
{
    if (m_cloversLeft <= 0)
        return;
    m_sinceClover += seconds;
    if (m_sinceClover < m_cloverDelay)
        return;
    m_sinceClover = 0;
    m_cloverDelay = NextCloverDelay(*m_random);
    const float x = m_random->NextFloat(CloverCorner.x, CloverEnd.x);
    TakeFree(m_clovers, &Clover::bLying).place = {x, m_random->NextFloat(CloverCorner.y, CloverEnd.y)};
}

void DodgeRun::PickClovers()
{
    for (Clover& clover : m_clovers) {
        if (!clover.bLying || (clover.place - m_runner).Length() > CloverDistance)
            continue;
        clover.bLying = false;
        m_cloverCount += CloverWorth;
        m_cloversLeft -= CloverWorth;
        if (m_cloversLeft <= 0)
            return m_clovers.clear();
    }
}

} // namespace lantern
