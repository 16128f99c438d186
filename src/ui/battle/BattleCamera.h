// Camera of the battle: follows the party and leans towards its enemies.
#pragma once

#include "engine/scene/Component.h"
#include "engine/world/Camera.h"

#include <algorithm>

namespace lantern {

class BattleModeManager;
class FighterSpacing;

class BattleCamera : public Component
{
public:
    // Each frame. `bJump`: without easing.
    void Follow(BattleModeManager& battle, const FighterSpacing& spacing, bool bJump);

    void SetTilted(bool bTilted) { m_bTilted = bTilted; } // lower, for a screen that covers the lower half
    bool IsTilted() const { return m_bTilted; }
    void SetLookingUp(bool bUp) { m_bLookingUp = bUp; }    // over the party, for what stands above it
    void SetWideView(bool bWide) { m_bSurveying = bWide; } // the whole field, for two parties that face each other
    void Shake(float strength) { m_shake = std::max(m_shake, strength); }
    const CameraView& GetView() const { return m_view; } // of this frame

    void OnCreate() override;

private:
    Vec3 GetOffset() const; // from what it looks at
    Vec3 FollowParty(BattleModeManager& battle, const FighterSpacing& spacing, double seconds);
    Vec3 FrameFight(BattleModeManager& battle, const FighterSpacing& spacing, double seconds);

    Camera* m_camera = nullptr;
    CameraView m_view;
    Vec3 m_lean;         // towards the middle of the fight
    Vec3 m_stage;        // where it looks at a fight that has to be seen whole, and how far it steps back for it
    float m_onStage = 0; // how much of the way it has gone from the party to there, up to 1
    bool m_bTilted = false;
    bool m_bLookingUp = false;
    bool m_bSurveying = false;
    float m_survey = 0;      // how far it has drawn back for that, up to 1
    float m_bossCloseUp = 0; // how much it looks at a boss that appears
    float m_shake = 0;       // dies away soon
    Vec3 m_shaken;           // how far it is off its place for that
};

} // namespace lantern
