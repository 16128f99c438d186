#include "engine/ui/TapRow.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/PointerTarget.h"
#include "engine/ui/TapMemory.h"

#include <algorithm>

namespace lantern {

namespace {

constexpr double AgainSeconds = 0.85;   // a pause that ends a sequence
constexpr double PicturesSeconds = 1.5; // the same after TapThrough pages
constexpr double AimSeconds = 0.15;     // faster taps in different places come from two thumbs
constexpr double DrumSeconds = 2.5;     // after this time, rapid taps reach what has appeared meanwhile
constexpr double Slower = 1.5;          // a pause so many times longer than the others ends a sequence
constexpr double Faster = 3;            // taps so many times faster than before: the player looked before them
constexpr float SamePlace = 80;         // largest distance of taps in one place,
constexpr float SameThing = 200;        // and of taps on one button or on TapThrough pages
constexpr float WholeScreen = 1000;     // objects wider and higher than this only wait to be tapped away

} // namespace

TapRow::TapRow(const SceneObject* target, Vec2 place, double now, double known)
    : m_place(place),
      m_thing(target ? FindCanvasBox(*target) : Box()),
      m_isPicture(target && target->GetComponent<TapThrough>()),
      m_time(now),
      m_decided(std::clamp(known, now - DecisionSeconds, now)),
      m_pictures(m_isPicture)
{
}

void TapRow::Follow(const TapRow& last)
{
    const double pause = m_time - last.m_time;
    if (!last.GoesOn(m_place, pause)) {
        m_pause = pause < AimSeconds ? pause : 0;
        return;
    }
    const bool hasLooked = !last.m_pictures && last.m_pause > std::max(pause * Faster, DecisionSeconds);
    m_decided = hasLooked ? last.m_time - DecisionSeconds : last.m_decided;
    m_pause = last.m_pause > 0 ? (last.m_pause + pause) / 2 : pause;
    m_pictures = m_pictures || last.m_pictures;
    m_isHeard = last.m_isHeard;
}

double TapRow::GetLastDecision() const
{
    return std::max(m_decided, m_time - GetBlindSeconds());
}

// What has been visible for longer can be tapped even within a sequence. The time is shorter while no tap has reached
// anything, and longer after rapid taps or TapThrough pages.
double TapRow::GetBlindSeconds() const
{
    if (m_isPicture)
        return DecisionSeconds;
    const bool isScreen = std::min(m_thing.size.x, m_thing.size.y) > WholeScreen;
    if (isScreen)
        return AgainSeconds;
    if (!m_isHeard && !m_pictures)
        return AgainSeconds + DecisionSeconds;
    return m_pause < DecisionSeconds || m_pictures ? DrumSeconds + m_pause * Slower : AgainSeconds * 2;
}

bool TapRow::GoesOn(Vec2 next, double pause) const
{
    const float way = (next - m_place).Length();
    const bool isOnButton = m_thing.size.y < SameThing && m_thing.Contains(next);
    const bool isOtherThumb = m_pause > 0 && std::max(pause, m_pause) < AimSeconds;
    return way < SamePlace || (way < SameThing && (isOnButton || m_pictures)) || isOtherThumb;
}

bool TapRow::IsOver(double now) const
{
    return now - m_time >= std::max(m_pictures ? PicturesSeconds : AgainSeconds, m_pause * Slower);
}

} // namespace lantern
