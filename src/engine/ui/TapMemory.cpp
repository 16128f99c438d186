#include "engine/ui/TapMemory.h"

#include "engine/scene/Scene.h"
#include "engine/ui/Clip.h"
#include "engine/ui/PointerTarget.h"

#include <algorithm>
#include <cmath>
#include <ranges>

namespace lantern {

namespace {

constexpr double Seconds = 2;
constexpr Box Everywhere{{-1e6f, -1e6f}, {2e6f, 2e6f}};

Box FindCanvasBox(const SceneObject& object)
{
    const Box box = object.GetBox();
    const Vec2 from = object.GetTransform().Apply(box.corner);
    const Vec2 to = object.GetTransform().Apply(box.corner + box.size);
    return {{std::min(from.x, to.x), std::min(from.y, to.y)}, {std::abs(to.x - from.x), std::abs(to.y - from.y)}};
}

Box Overlap(const Box& a, const Box& b)
{
    const Vec2 low{std::max(a.corner.x, b.corner.x), std::max(a.corner.y, b.corner.y)};
    const Vec2 high{std::min(a.corner.x + a.size.x, b.corner.x + b.size.x),
                    std::min(a.corner.y + a.size.y, b.corner.y + b.size.y)};
    return {low, high - low};
}

} // namespace

bool IsToTap(const SceneObject& object)
{
    return std::ranges::any_of(object.GetComponents(), [](const auto& component) {
        return component->IsEnabled() && dynamic_cast<const PointerTarget*>(component.get()) &&
               !dynamic_cast<const TouchBlock*>(component.get());
    });
}

void TapMemory::Look(double now)
{
    Sight& sight = m_sights.emplace_back(now);
    AddThings(Scene::Get().GetRoot(), Everywhere, sight.things);
    while (now - m_sights.front().time > Seconds)
        m_sights.pop_front();
}

void TapMemory::AddThings(SceneObject& object, const Box& window, std::vector<Thing>& things)
{
    if (!object.IsActive() || object.GetOpacity() <= 0)
        return;
    const Box inner = object.GetComponent<Clip>() ? Overlap(window, FindCanvasBox(object)) : window;
    for (const auto& child : object.GetChildren() | std::views::reverse)
        AddThings(*child, inner, things);
    if (IsToTap(object))
        things.push_back({object, object.GetShowing(), Overlap(inner, FindCanvasBox(object))});
}

bool TapMemory::WasThere(const SceneObject& target, Vec2 place, double time) const
{
    auto sight = std::ranges::find_if(m_sights, [time](const Sight& later) { return later.time > time; });
    if (sight != m_sights.begin())
        --sight;
    return std::all_of(sight, m_sights.end(), [&](const Sight& since) { return since.Offers(target, place); });
}

bool TapMemory::Sight::Offers(const SceneObject& target, Vec2 place) const
{
    const auto found = std::ranges::find(things, target.GetShowing(), &Thing::showing);
    if (found == things.end())
        return false;
    const auto top =
        std::find_if(things.begin(), found, [place](const Thing& thing) { return thing.box.Contains(place); });
    const SceneObject* seen = top->object.Get();
    return seen && ((seen->IsActive() && seen->GetShowing() == top->showing) || seen->GetName() == target.GetName());
}

} // namespace lantern
