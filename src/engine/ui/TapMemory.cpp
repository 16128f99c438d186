#include "engine/ui/TapMemory.h"

#include "engine/scene/Scene.h"
#include "engine/ui/Clip.h"
#include "engine/ui/PointerTarget.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <ranges>
#include <utility>

namespace lantern {

namespace {

constexpr Box Everywhere{{-1e6f, -1e6f}, {2e6f, 2e6f}};

Box Overlap(const Box& a, const Box& b)
{
    const Vec2 low{std::max(a.corner.x, b.corner.x), std::max(a.corner.y, b.corner.y)};
    const Vec2 high{std::min(a.corner.x + a.size.x, b.corner.x + b.size.x),
                    std::min(a.corner.y + a.size.y, b.corner.y + b.size.y)};
    return {low, high - low};
}

} // namespace

Box FindCanvasBox(const SceneObject& object)
{
    const Box box = object.GetBox();
    const Vec2 from = object.GetTransform().Apply(box.corner);
    const Vec2 to = object.GetTransform().Apply(box.corner + box.size);
    return {{std::min(from.x, to.x), std::min(from.y, to.y)}, {std::abs(to.x - from.x), std::abs(to.y - from.y)}};
}

bool IsToTap(const SceneObject& object)
{
    return std::ranges::any_of(object.GetComponents(), [](const auto& component) {
        return component->IsEnabled() && dynamic_cast<const PointerTarget*>(component.get()) &&
               !dynamic_cast<const TouchBlock*>(component.get());
    });
}

void TapMemory::Look(double now, double oldest)
{
    std::vector<Thing> things;
    AddThings(Scene::Get().GetRoot(), Everywhere, m_things ? now : std::numeric_limits<double>::lowest(), things);
    std::vector<Thing> before = std::exchange(m_things, std::move(things)).value_or(std::vector<Thing>());
    std::vector<const Thing*> gone;
    for (Thing& old : before) {
        const auto thing = std::ranges::find(*m_things, old.showing, &Thing::showing);
        if (thing == m_things->end()) {
            gone.push_back(&old);
            continue;
        }
        thing->since = old.since;
        thing->uncoverings = std::move(old.uncoverings);
        std::erase_if(thing->uncoverings, [oldest](const Uncovering& each) { return each.time <= oldest; });
        const bool isNext = std::ranges::any_of(gone, [&thing](const Thing* cover) {
            const Vec2 shared = Overlap(cover->box, thing->box).size;
            return cover->name == thing->name && shared.x > 0 && shared.y > 0;
        });
        if (isNext) {
            thing->uncoverings.clear();
            continue;
        }
        for (const Thing* cover : gone)
            thing->uncoverings.push_back({cover->box, now});
    }
}

void TapMemory::AddThings(const SceneObject& object, const Box& window, double now, std::vector<Thing>& things)
{
    if (!object.IsActive() || object.GetOpacity() <= 0)
        return;
    const Box inner = object.GetComponent<Clip>() ? Overlap(window, FindCanvasBox(object)) : window;
    for (const auto& child : object.GetChildren() | std::views::reverse)
        AddThings(*child, inner, now, things);
    if (IsToTap(object))
        things.push_back({object.GetActivationId(), object.GetName(), Overlap(inner, FindCanvasBox(object)), now, {}});
}

bool TapMemory::WasThere(const SceneObject& target, Vec2 place, double time) const
{
    if (!m_things)
        return true;
    const auto thing = std::ranges::find(*m_things, target.GetActivationId(), &Thing::showing);
    return thing != m_things->end() && thing->since <= time &&
           std::ranges::none_of(thing->uncoverings, [place, time](const Uncovering& each) {
               return each.time > time && each.box.Contains(place);
           });
}

} // namespace lantern
