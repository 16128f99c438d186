#include "engine/ui/TapRow.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/PointerTarget.h"
#include "engine/ui/TapMemory.h"

#include <algorithm>

namespace lantern {

namespace {

constexpr double AgainSeconds = 0.85;   // so long looks at least who taps a place again,
constexpr double PicturesSeconds = 1.5; // and who has tapped through pictures
constexpr double AimSeconds = 0.15;     // who taps elsewhere again and again so soon drums with both thumbs
constexpr double DrumSeconds = 2.5;     // so long drums at most who hasn't seen what has come
constexpr double Slower = 1.5;          // so many times longer than the others is a pause that ends a row,
constexpr double Faster = 3;            // and one after which he drums on what he has seen meanwhile
constexpr float SamePlace = 80;         // so far apart are two taps of a thumb that means one place,
constexpr float SameThing = 200;        // one button, or just the next picture
constexpr float WholeScreen = 1000;     // what is wider and higher is only there to be tapped away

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

// What has been there for longer he has seen, however often he has tapped. Sooner when nothing has heard him yet, since
// then he can't mean anything else; later when he drums, or has tapped through pictures.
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
