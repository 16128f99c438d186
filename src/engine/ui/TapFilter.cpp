#include "engine/ui/TapFilter.h"

#include "engine/scene/Scene.h"
#include "engine/ui/ClipMask.h"
#include "engine/ui/PointerTarget.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <ranges>
#include <utility>

namespace lantern {

namespace {

constexpr double ReactionSeconds = 0.45;  // between seeing a target and tapping it
constexpr double SequencePause = 0.85;    // a longer pause ends a sequence of taps,
constexpr double PageSequencePause = 1.5; // or one through full-screen pages
constexpr double MaxBlindSequence = 2.7;  // after that, rapid taps count as meant for what is visible
constexpr double DoubleClickSeconds = 0.15;
constexpr float SamePositionDistance = 80; // between two taps of one thumb
constexpr float SameTargetDistance = 200;  // between two taps on one button or page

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

bool IsTappable(const SceneObject& object)
{
    return std::ranges::any_of(object.GetComponents(), [](const auto& component) {
        return component->IsEnabled() && dynamic_cast<const PointerTarget*>(component.get()) &&
               !dynamic_cast<const TouchBlock*>(component.get());
    });
}

} // namespace

// --- targets ---

void TapFilter::RecordFrame(double seconds)
{
    m_now += seconds;
    std::vector<Target> targets;
    AddTargets(Scene::Get().GetRoot(), Everywhere, m_targets ? m_now : std::numeric_limits<double>::lowest(), targets);
    const std::vector<Target> lastTargets =
        std::exchange(m_targets, std::move(targets)).value_or(std::vector<Target>());
    std::vector<Box> removed;
    for (const Target& old : lastTargets) {
        const auto target = std::ranges::find(*m_targets, old.activation, &Target::activation);
        const auto covered = [&old](const Box& cover) {
            const Vec2 shared = Overlap(cover, old.box).size;
            return shared.x > 0 && shared.y > 0;
        };
        if (target == m_targets->end())
            removed.push_back(old.box);
        else if (std::ranges::none_of(removed, covered))
            target->since = old.since;
    }
}

void TapFilter::AddTargets(const SceneObject& object, const Box& window, double now, std::vector<Target>& targets)
{
    if (!object.IsActive() || object.GetOpacity() <= 0)
        return;
    const Box inner = object.GetComponent<ClipMask>() ? Overlap(window, FindCanvasBox(object)) : window;
    for (const auto& child : object.GetChildren() | std::views::reverse)
        AddTargets(*child, inner, now, targets);
    if (IsTappable(object))
        targets.push_back({object.GetActivationId(), Overlap(inner, FindCanvasBox(object)), now});
}

bool TapFilter::WasVisible(const SceneObject& target, double time) const
{
    if (!m_targets)
        return true;
    const auto found = std::ranges::find(*m_targets, target.GetActivationId(), &Target::activation);
    return found != m_targets->end() && found->since <= time;
}

void TapFilter::Reset()
{
    m_taps.clear();
    m_targets.reset();
}

// --- taps ---

void TapFilter::BeginTap(const SceneObject* receiver, Vec2 position)
{
    Tap tap = MakeTap(position);
    if (receiver) {
        const bool isPage = receiver->GetComponent<TapToContinue>();
        const Box box = FindCanvasBox(*receiver);
        tap.wasReceived = true;
        tap.target = isPage || box.size.y < SameTargetDistance ? box : Box();
        tap.pause = isPage ? PageSequencePause : tap.pause;
    }
    std::erase_if(m_taps, [this](const Tap& old) { return m_now - old.time > PageSequencePause; });
    m_taps.push_back(tap);
}

void TapFilter::AcceptNewTargets()
{
    m_taps = {{.position = Everywhere.corner, .time = m_now, .wasReceived = true}}; // as after a tap far away
}

// A tap at the current time. The player expects what a tap elsewhere has opened, except while tapping with two thumbs.
TapFilter::Tap TapFilter::MakeTap(Vec2 position) const
{
    Tap tap{.position = position, .time = m_now, .decided = m_now - ReactionSeconds, .pause = SequencePause};
    double next = m_now;
    for (const Tap& last : m_taps | std::views::reverse) {
        if ((last.position - position).Length() <
            (last.target.Contains(position) ? SameTargetDistance : SamePositionDistance)) {
            const double pause = m_now - last.time;
            if (pause < last.pause) {
                const bool isRapid = pause < ReactionSeconds || last.pause > SequencePause;
                const double blind = isRapid ? MaxBlindSequence + pause : 2 * SequencePause;
                tap.target = last.target;
                tap.decided = std::max(last.decided, m_now - blind);
                tap.pause = last.pause;
            }
            break;
        }
        if (last.wasReceived && next - last.time > DoubleClickSeconds) {
            tap.decided = std::clamp(last.time + ReactionSeconds, tap.decided, m_now);
            break;
        }
        next = last.time;
    }
    return tap;
}

bool TapFilter::IsAccidental(const SceneObject& target, Vec2 position) const
{
    if (!IsTappable(target))
        return false;
    if (target.GetComponent<Costly>())
        return !WasVisible(target, MakeTap(position).decided);
    if (m_taps.empty())
        return false;
    const Tap& last = m_taps.back();
    const bool isDoubleClick =
        (last.position - position).Length() < SamePositionDistance && m_now - last.time < DoubleClickSeconds;
    return last.wasReceived && isDoubleClick && !WasVisible(target, last.time);
}

} // namespace lantern
