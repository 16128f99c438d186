// Base of what floats over a fighter on the screen: it goes along with it, and is put away when the fighter has left.
#pragma once

#include "ui/View.h"

namespace lantern {

class BattleUnit;

class UnitFloat : public View
{
public:
    void OnLateUpdate() override;

protected:
    void FollowUnit(const BattleUnit& unit, float height); // in units of the world above its feet
    // How it moves away from there, each frame. False: it is over.
    virtual bool Move(float /*time*/) { return true; }
    float GetTime() const { return m_time; }
    void SetOffset(Vec2 offset) { m_offset = offset; }
    // Of what is to be read: it stays on the screen while its fighter is there, and begins above what is read already.
    void SetExtent(Vec2 extent) { m_extent = extent; }

private:
    void Place();
    void RiseAboveOthers();
    float FindMissingLift() const;

    const BattleUnit* m_unit = nullptr;
    float m_height = 0;
    float m_time = 0;
    float m_lift = 0; // above others
    Vec2 m_extent;
    Vec2 m_place; // where it began, beside the unit as it stands now
    Vec2 m_offset;
};

} // namespace lantern
