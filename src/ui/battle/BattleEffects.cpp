#include "ui/battle/BattleEffects.h"

#include "battle/SkillCast.h"
#include "engine/device/Clock.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene3d/Effect.h"

#include <algorithm>
#include <cmath>

namespace lantern {

namespace {
constexpr float SecondsPerUnit = 0.035f; // of a projectile's flight
constexpr float FlightHeight = 0.88f;    // above the ground
constexpr int MaxSameEffects = 5;        // on units, at a time
constexpr int MaxSameCrowdEffects = 2;
constexpr float BossOpacity = 0.6f; // a boss would be hidden by the effects of a whole party
constexpr float CrowdOpacity = 0.6f;
} // namespace

// Each effect plays only once on a unit, and up to `limit` times in all.
bool BattleEffects::IsLimitReached(std::string_view name, const SceneObject& unit, int limit) const
{
    int count = 0;
    for (const Entry& entry : m_entries)
        if (entry.effect->GetObject().IsActiveSelf() && entry.name == name) {
            if (entry.unit == &unit)
                return true;
            ++count;
        }
    return count >= limit;
}

BattleEffects::Entry& BattleEffects::Play(std::string_view name)
{
    auto free =
        std::ranges::find_if(m_entries, [](const Entry& entry) { return !entry.effect->GetObject().IsActive(); });
    if (free == m_entries.end())
        free = m_entries.insert(free, {.effect = &GetObject().AddChild("Effect").AddComponent<Effect>()});
    SceneObject& object = free->effect->GetObject();
    object.SetActive(true);
    object.SetRotation({});
    object.SetScale(1);
    free->effect->SetColour({1, 1, 1, 1});
    *free = {.effect = free->effect, .name = std::string(name)};
    free->effect->Play(name);
    return *free;
}

void BattleEffects::ShowOnUnit(std::string_view name, const SceneObject& unit, bool bRight, bool bOneOfMany)
{
    if (IsLimitReached(name, unit, bOneOfMany ? MaxSameCrowdEffects : MaxSameEffects))
        return;
    Entry& entry = Play(name);
    entry.unit = &unit;
    SceneObject& object = entry.effect->GetObject();
    object.SetPosition(unit.GetPosition());
    const float size = unit.GetScale().y;              // its width changes while it turns
    object.SetScale(size > 1 ? (1 + size) / 2 : size); // so that effects don't hide a boss
    entry.effect->SetColour({1, 1, 1, size > 1.2f ? BossOpacity : bOneOfMany ? CrowdOpacity : 1});
    object.SetRotation({0, bRight ? 0.0f : 180.0f, 0});
}

void BattleEffects::ShowOnArea(std::string_view name, const SkillMarker& area)
{
    Effect& effect = *Play(name).effect;
    effect.GetObject().SetPosition(area.position);
    if (area.bRay)
        effect.SetRay(std::atan2(area.forward.x, area.forward.z) * DegreesPerRadian, area.length);
}

// Projectiles are drawn flying to the right, at a height above their origin, and rotate around their middle.
void BattleEffects::ShowProjectile(std::string_view name, const Vec3& from, const Vec3& to)
{
    Entry& entry = Play(name);
    entry.delta = to - from;
    entry.flightSeconds = entry.delta.Length() * SecondsPerUnit;
    const float slope = std::atan2(entry.delta.z * GroundForeshortening, std::abs(entry.delta.x));
    const float side = entry.delta.x < 0 ? -1.0f : 1.0f;
    entry.from = from + Vec3{side * std::sin(slope), 1 - std::cos(slope), 0} * FlightHeight;
    SceneObject& object = entry.effect->GetObject();
    object.SetPosition(entry.from);
    object.SetRotation({0, side < 0 ? 180.0f : 0.0f, side * slope * DegreesPerRadian});
}

void BattleEffects::Clear()
{
    for (const Entry& entry : m_entries)
        entry.effect->GetObject().SetActive(false);
}

void BattleEffects::OnLateUpdate()
{
    const auto seconds = static_cast<float>(Clock::Get().GetDelta());
    for (Entry& entry : m_entries) {
        SceneObject& object = entry.effect->GetObject();
        if (!object.IsActiveSelf())
            continue;
        entry.time += seconds;
        if (entry.flightSeconds > 0)
            object.SetPosition(entry.from + entry.delta * std::min(1.0f, entry.time / entry.flightSeconds));
        if (entry.unit && !entry.unit->IsActive())
            entry.unit = nullptr;
        if (entry.unit)
            object.SetPosition(entry.unit->GetPosition());
        if (entry.flightSeconds > 0 ? entry.time >= entry.flightSeconds : entry.effect->IsOver())
            object.SetActive(false);
    }
}

} // namespace lantern
