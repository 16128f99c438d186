// Camera of the battle: follows the party, leans towards its enemies, and steps back to show a whole fight.
#pragma once

#include "engine/scene/Component.h"
#include "engine/scene3d/Camera.h"

#include <algorithm>

namespace lantern {

class BattleModeManager;
class FightBounds;

class BattleCamera : public Component
{
public:
    // Each frame. `bJump`: without easing.
    void Follow(BattleModeManager& battle, const FightBounds& bounds, bool bJump);

    void SetTilted(bool bTilted) { m_bTilted = bTilted; } // lower, for a screen that covers the lower half
    bool IsTilted() const { return m_bTilted; }
    void SetLookingUp(bool bUp) { m_bLookingUp = bUp; }   // shows the party at the lower edge, below a result
    void SetWideView(bool bWide) { m_bWideView = bWide; } // wider, and centred on the road: before an arena fight
    void Shake(float strength) { m_shake = std::max(m_shake, strength); }
    const CameraView& GetView() const { return m_view; } // of this frame

    void OnCreate() override;

private:
    Vec3 GetOffset() const; // from the point that it looks at
    Vec3 FollowParty(BattleModeManager& battle, const FightBounds& bounds, double seconds);
    Vec3 FrameFight(BattleModeManager& battle, const FightBounds& bounds, double seconds);

    Camera* m_camera = nullptr;
    CameraView m_view;
    Vec3 m_lean;             // towards the middle of the fight
    Vec3 m_frame;            // position that shows the whole fight, without GetOffset
    float m_framing = 0;     // progress from following the party to that position, up to 1
    float m_wideView = 0;    // progress to the wide view, up to 1
    float m_bossCloseUp = 0; // of a boss that appears, up to 1
    float m_shake = 0;       // strength, fades quickly
    Vec3 m_shakeOffset;
    bool m_bTilted = false;
    bool m_bLookingUp = false;
    bool m_bWideView = false;
};

} // namespace lantern
