#include "ui/battle/BattleEffects.h"

#include "battle/SkillCast.h"
#include "engine/device/Clock.h"
#include "engine/scene/SceneObject.h"
#include "engine/world/Effect.h"

#include <algorithm>
#include <cmath>

namespace lantern {

namespace {
constexpr float SecondsForUnit = 0.035f; // of the way that something flies
constexpr float FlightHeight = 0.88f;    // at which flying things are drawn
constexpr int MaxSameEffects = 5;        // on units, at a time
constexpr int MaxSameCrowdEffects = 2;
constexpr float OnBoss = 0.6f; // opacity on a boss, which would vanish behind the effects of a whole party
constexpr float OfMany = 0.6f;
} // namespace

// Limits equal effects: one on each unit, and `most` in all.
bool BattleEffects::IsSeenEnough(std::string_view name, const SceneObject& unit, int most) const
{
    int count = 0;
    for (const Entry& entry : m_entries)
        if (entry.effect->GetObject().IsActiveSelf() && entry.name == name) {
            if (entry.unit == &unit)
                return true;
            ++count;
        }
    return count >= most;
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

void BattleEffects::ShowOn(std::string_view name, const SceneObject& unit, bool bRight, bool bOneOfMany)
{
    if (IsSeenEnough(name, unit, bOneOfMany ? MaxSameCrowdEffects : MaxSameEffects))
        return;
    Entry& entry = Play(name);
    entry.unit = &unit;
    SceneObject& object = entry.effect->GetObject();
    object.SetPosition(unit.GetPosition());
    const float size = unit.GetScale().y;              // its width changes while it turns
    object.SetScale(size > 1 ? (1 + size) / 2 : size); // so that effects don't hide a boss
    entry.effect->SetColour({1, 1, 1, size > 1.2f ? OnBoss : bOneOfMany ? OfMany : 1});
    object.SetRotation({0, bRight ? 0.0f : 180.0f, 0});
}

void BattleEffects::ShowOver(std::string_view name, const SkillMarker& area)
{
    Effect& effect = *Play(name).effect;
    effect.GetObject().SetPosition(area.position);
    if (area.bRay)
        effect.SetRay(std::atan2(area.forward.x, area.forward.z) * DegreesPerRadian, area.length);
}

// Things are drawn flying to the right, above the ground on which they are counted: they turn around their own middle.
void BattleEffects::ShowProjectile(std::string_view name, const Vec3& from, const Vec3& to)
{
    Entry& entry = Play(name);
    entry.way = to - from;
    entry.flight = entry.way.Length() * SecondsForUnit;
    const float slope = std::atan2(entry.way.z * GroundForeshortening, std::abs(entry.way.x));
    const float side = entry.way.x < 0 ? -1.0f : 1.0f;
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
        if (entry.flight > 0)
            object.SetPosition(entry.from + entry.way * std::min(1.0f, entry.time / entry.flight));
        if (entry.unit && !entry.unit->IsActive())
            entry.unit = nullptr;
        if (entry.unit)
            object.SetPosition(entry.unit->GetPosition());
        if (entry.flight > 0 ? entry.time >= entry.flight : entry.effect->IsOver())
            object.SetActive(false);
    }
}

} // namespace lantern
