#include "ui/battle/BattleCamera.h"

#include "battle/BattleModeManager.h"
#include "core/GameConstants.h"
#include "core/GameOptions.h"
#include "engine/device/Clock.h"
#include "engine/draw/Window.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>
#include <cmath>

namespace lantern {

namespace {
constexpr float Nearness = 0.89f; // the way to the party, and the party's own, are both a little shorter for it
constexpr float TiltDegrees = 5;
constexpr float UpperPlace = 5; // up the road
constexpr float TouchFieldOfView = 68;
constexpr float TouchRise = -0.7f;
constexpr float Softness = 0.12f; // seconds for most of the way
constexpr float LeanSoftness = 0.5f;
constexpr float LeanShare = 0.75f; // of the way to the others
constexpr float MostLean = 2;

// On the road monsters come from everywhere. Otherwise two sides meet, and both are to be seen.
float FindLean(BattleModeManager& battle)
{
    if (battle.GetBattleType() == BattleType::LOBBY || battle.GetBattleType() == BattleType::TOUCH_DUNGEON)
        return 0;
    const float leader = battle.GetTeam(TeamSide::PLAYER).GetLeader().GetPosition().x;
    float sum = 0;
    int count = 0;
    for (const BattleUnit& unit : battle.GetTeam(TeamSide::ENEMY))
        if (unit.IsFighting()) {
            sum += unit.GetPosition().x - leader;
            ++count;
        }
    return count > 0 ? std::clamp(LeanShare * sum / static_cast<float>(count), -MostLean, MostLean) : 0;
}

float GetShare(double seconds, float softness)
{
    return 1 - std::exp(-static_cast<float>(seconds) / softness);
}

Vec3 FindMiddle(BattleTeam& party)
{
    Vec3 sum;
    float count = 0;
    for (const BattleUnit& unit : party)
        if (unit.IsFighting()) {
            sum += unit.GetPosition();
            ++count;
        }
    return count > 0 ? sum * (1 / count) : sum;
}
} // namespace

void BattleCamera::OnCreate()
{
    m_camera = &GetObject().GetOrAddComponent<Camera>();
}

void BattleCamera::Follow(BattleModeManager& battle, bool bJump)
{
    const Vec2 canvas = Window::Get().GetView().size;
    GameConstants::SetupCameraPositions(static_cast<int>(canvas.x), static_cast<int>(canvas.y));
    const bool bTouch = battle.GetBattleType() == BattleType::TOUCH_DUNGEON; // the party is elsewhere
    Vec3 place = m_bTilted ? GameConstants::CameraOffsetTilted : GameConstants::CameraOffset;
    if (bTouch)
        place.y += TouchRise;
    else if (m_bLookingUp)
        place += FindMiddle(battle.GetTeam(TeamSide::PLAYER)) + Vec3{0, 0, UpperPlace};
    else
        place += battle.GetTeam(TeamSide::PLAYER).GetLeader().GetPosition(battle.GetStepFraction());
    place = place * Nearness;

    const double seconds = Clock::Get().GetDelta();
    m_lean += ((m_bLookingUp ? 0 : FindLean(battle)) - m_lean) * (bJump ? 1 : GetShare(seconds, LeanSoftness));
    place.x += m_lean;

    SceneObject& object = GetObject();
    const float share = bJump ? 1 : GetShare(seconds, Softness);
    object.SetPosition(object.GetPosition() + (place - object.GetPosition()) * share);
    object.SetRotation(GameConstants::CameraTilt + Vec3{m_bTilted ? TiltDegrees : 0, 0, 0});
    m_camera->SetFieldOfView(bTouch ? TouchFieldOfView
                                    : GameConstants::GetCameraFieldOfView(GameOptions::Instance().GetCameraZoom()));
    m_view = m_camera->GetView();
}

} // namespace lantern
