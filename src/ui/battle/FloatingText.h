// Base of floating combat texts. A text follows its fighter and is removed with it. It starts high enough to cross
// neither faces nor other texts; if there is no such place, it isn't shown.
#pragma once

#include "ui/View.h"

namespace lantern {

class BattleUnit;

class FloatingText : public View
{
public:
    void OnLateUpdate() override;

protected:
    // `height` in units of the world above its feet. Once it is over, `seconds` later, it is put away.
    void FollowUnit(const BattleUnit& unit, float height, float seconds);
    struct Moment
    {
        Vec2 offset; // from where it began
        float scale;
        float opacity;
    };
    virtual Moment FindMoment(float time) const = 0;
    float GetTime() const { return m_time; }
    // Of what is to be read, at a scale of 1: it stays on the screen while its fighter is there.
    void SetExtent(Vec2 extent) { m_extent = extent; }

private:
    void Place();
    void FindWay();
    Box FindBox(float time) const;
    float FindTop() const;
    float FindMissingLift() const;

    const BattleUnit* m_unit = nullptr;
    float m_height = 0;
    float m_time = 0;
    float m_seconds = 0;
    float m_lift = 0; // above others
    Vec2 m_extent;
    Vec2 m_place; // where it began, beside the unit as it stands now
};

} // namespace lantern
