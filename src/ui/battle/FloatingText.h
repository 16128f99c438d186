// Base of floating combat texts. A text follows its fighter and is removed with it. It starts high enough to cover
// neither faces nor other texts; if there is no room, it isn't shown.
#pragma once

#include "ui/View.h"

namespace lantern {

class BattleUnit;

class FloatingText : public View
{
public:
    void OnLateUpdate() override;

protected:
    // `height`: in world units above the unit's feet. The text is removed after `seconds`.
    void FollowUnit(const BattleUnit& unit, float height, float seconds);
    struct Animation
    {
        Vec2 offset;
        float scale;
        float opacity;
    };
    virtual Animation GetAnimation(float time) const = 0;
    float GetTime() const { return m_time; }
    // Size at a scale of 1. While the fighter is visible, the text is kept clear of the buttons at the screen's sides.
    void SetSize(Vec2 size) { m_size = size; }

private:
    void UpdatePosition();
    void FindFreePosition();
    Box FindBox(float time) const;
    float FindTop() const;
    float FindMissingLift() const;

    const BattleUnit* m_unit = nullptr;
    float m_height = 0;
    float m_time = 0;
    float m_seconds = 0;
    float m_lift = 0; // to clear faces and other texts
    Vec2 m_size;
    Vec2 m_basePosition; // on the canvas, without the animation
};

} // namespace lantern
