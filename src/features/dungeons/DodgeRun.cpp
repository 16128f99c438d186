/*
 * Advances the minigame in steps of the given length. Each Step adds the time, spawns rockets and
 * clovers, moves the rockets, collects clovers and tests for a hit, in that order. Once m_bOver is
 * set, Step and MoveRunner change nothing, so the final state can still be read.
 */
#include "features/dungeons/DodgeRun.h"

#include <algorithm>
#include <cmath>

namespace lantern {

namespace {

constexpr float TimeLimit = 100;

// Must stay below DespawnDistance, or a rocket would be removed as soon as it is launched: it
// starts at 470 + 200 = 670 sideways and is dropped beyond 720.
constexpr float SpawnDistance = 200; // beyond the edge of the field
constexpr float DespawnDistance = 250;
constexpr float MinWaveDelay = 0.01f;
constexpr float WaveDelayDecrease = 0.1f; // per second
constexpr int FirstWaveSize = 4;
constexpr float WaveSizeGrowth = 0.1f; // rockets per second
constexpr float MinSpeed = 200;
constexpr float MaxSpeed = 300;   // at the start
constexpr float SpeedGrowth = 15; // per second
constexpr float HitRadius = 80;

constexpr Vec2 CloverMin{-370, -650}; // away from the edges and the score
constexpr Vec2 CloverMax{370, 600};
constexpr float PickupRadius = 100;
constexpr int CloversPerPickup = 10;

float NextCloverDelay(Random& random)
{
    return random.NextFloat(0.1f, 0.5f);
}

// Reuses an inactive object of the pool, or adds one.
template <class Object>
Object& Activate(std::vector<Object>& pool)
{
    // Adding an object can move the whole pool in memory, so a reference from an earlier call must
    // not be kept. A reused object still has its old position until the caller sets a new one.
    const auto inactive = std::ranges::find(pool, false, &Object::bActive);
    Object& object = inactive == pool.end() ? pool.emplace_back() : *inactive;
    object.bActive = true;
    return object;
}

} // namespace

// Only a pointer to the random source is kept, so it has to outlive the run.
DodgeRun::DodgeRun(int cloversLeft, Random& random)
    : m_random(&random),
      m_cloverDelay(NextCloverDelay(random)),
      m_cloversLeft(cloversLeft)
{
}

void DodgeRun::MoveRunner(Vec2 delta)
{
    if (m_bOver)
        return;
    // Each axis is limited on its own, so the runner can slide along an edge: from x 460 a move by
    // 30 ends at 470, while y still changes.
    m_runner.x = std::clamp(m_runner.x + delta.x, -HalfField.x, HalfField.x);
    m_runner.y = std::clamp(m_runner.y + delta.y, -HalfField.y, HalfField.y);
}

void DodgeRun::Step(float seconds)
{
    if (m_bOver)
        return;
    m_seconds += seconds;
    // The time limit ends the run before anything moves, so this last step brings neither a pickup
    // nor a hit.
    if (m_seconds >= TimeLimit) {
        m_bOver = true;
        return;
    }
    SpawnWave(seconds);
    SpawnClover(seconds);
    for (Rocket& rocket : m_rockets) {
        rocket.position += rocket.velocity * seconds;
        // The &= can only switch a rocket off. An unused one stays off even if its position is
        // inside the limits.
        rocket.bActive &= std::abs(rocket.position.x) <= HalfField.x + DespawnDistance &&
                          std::abs(rocket.position.y) <= HalfField.y + DespawnDistance;
    }
    CollectClovers(); // also in the frame of the hit
    m_bOver = std::ranges::any_of(m_rockets, [this](const Rocket& rocket) {
        return rocket.bActive && (rocket.position - m_runner).Length() <= HitRadius;
    });
}

void DodgeRun::SpawnWave(float seconds)
{
    m_sinceWave += seconds;
    if (m_sinceWave < m_waveDelay)
        return;
    // The time beyond the delay is kept for the next wave: 1.45 seconds at a delay of 1.4 leave
    // 0.05.
    m_sinceWave -= m_waveDelay;
    m_waveDelay = std::max(MinWaveDelay, m_waveDelay - WaveDelayDecrease * seconds);
    // After 34 seconds the growth of 3.4 is rounded to 3, which makes 7 rockets.
    const int count = FirstWaveSize + static_cast<int>(std::nearbyint(m_seconds * WaveSizeGrowth));
    for (int i = 0; i < count; ++i)
        Launch(Activate(m_rockets));
}

void DodgeRun::Launch(Rocket& rocket)
{
    const int edge = m_random->NextInt(0, 4);
    // Edges 0 and 1 lie at negative and positive x, 2 and 3 at negative and positive y; the other
    // coordinate is random.
    const float side = edge % 2 == 0 ? -1.0f : 1.0f;
    if (edge < 2)
        rocket.position = {side * (HalfField.x + SpawnDistance), m_random->NextFloat(-HalfField.y, HalfField.y)};
    else
        rocket.position = {m_random->NextFloat(-HalfField.x, HalfField.x), side * (HalfField.y + SpawnDistance)};
    const Vec2 aim = m_runner - rocket.position; // never 0: the runner can't leave the field
    // Dividing by the length turns the aim into a direction. Only the upper speed limit grows:
    // after 40 seconds it is 300 + 15 * 40 = 900, while slow rockets of 200 still occur.
    rocket.velocity = aim * (m_random->NextFloat(MinSpeed, MaxSpeed + SpeedGrowth * m_seconds) / aim.Length());
}

void DodgeRun::SpawnClover(float seconds)
{
    if (m_cloversLeft <= 0)
        return;
    m_sinceClover += seconds;
    if (m_sinceClover < m_cloverDelay)
        return;
    m_sinceClover = 0;
    m_cloverDelay = NextCloverDelay(*m_random);
    const float x = m_random->NextFloat(CloverMin.x, CloverMax.x);
    Activate(m_clovers).position = {x, m_random->NextFloat(CloverMin.y, CloverMax.y)};
}

void DodgeRun::CollectClovers()
{
    for (Clover& clover : m_clovers) {
        if (!clover.bActive || (clover.position - m_runner).Length() > PickupRadius)
            continue;
        clover.bActive = false;
        m_cloverCount += CloversPerPickup;
        m_cloversLeft -= CloversPerPickup;
        // With the limit used up, the remaining clovers vanish and SpawnClover adds no more. The
        // return is needed, because clear ends the validity of the loop's iterators.
        if (m_cloversLeft <= 0)
            return m_clovers.clear();
    }
}

} // namespace lantern
