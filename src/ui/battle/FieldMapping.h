// Maps positions of the battle to where they are drawn, so that the whole fight fits on the screen. In dungeons,
// positions are stretched in depth and, if needed, compressed in width. While the party hunts scattered monsters,
// distant units are drawn closer.
#pragma once

#include "engine/scene/Geometry.h"

namespace lantern {

class BattleModeManager;

class FieldMapping
{
public:
    // During a hunt, nothing is drawn further than this from the middle.
    static constexpr Vec2 HuntLimit{5, 5.6f};

    void Reset() { *this = {}; } // everything is drawn where it is
    // Each frame. `bJump`: without easing.
    void Update(BattleModeManager& battle, float seconds, bool bJump);

    Vec3 Map(const Vec3& position) const;
    // Between two parties, at a boss, or of a party that hunts.
    const Vec3& GetMiddle() const { return m_middle; }
    float GetHunt() const { return m_hunt; } // 1 during a hunt, 0 otherwise, with easing between the two
    // In a duel, until the other party has been loaded.
    bool IsWaitingForOpponents() const { return m_bWaiting; }

private:
    Vec3 m_middle;
    Vec3 m_scale{1, 1, 1}; // around the middle
    float m_hunt = 0;
    bool m_bWaiting = false;
};

} // namespace lantern
