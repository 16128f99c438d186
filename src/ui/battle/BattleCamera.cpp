#include "ui/battle/BattleCamera.h"

#include "battle/BattleModeManager.h"
#include "core/GameConstants.h"
#include "core/GameOptions.h"
#include "engine/device/Clock.h"
#include "engine/draw/Window.h"
#include "engine/scene/SceneObject.h"
#include "ui/battle/ElbowRoom.h"

#include <algorithm>
#include <cmath>

namespace lantern {

namespace {
constexpr float Nearness = 0.89f; // the way to the party, and the party's own, are both a little shorter for it
constexpr float TiltDegrees = 5;
constexpr float UpperPlace = 5; // up the road
constexpr float TouchFieldOfView = 68;
constexpr float TouchRise = -0.7f;
constexpr float Softness = 0.16f; // seconds for most of the way
constexpr float LeanSoftness = 0.8f;
constexpr Vec3 MostLean{2.2f, 0, 1}; // else a large party leaves the screen on the other side
constexpr float SurveyFieldOfView = 80;
constexpr float SurveySoftness = 0.07f;
constexpr float FarthestLeader = 4;

float GetShare(double seconds, float softness)
{
    return 1 - std::exp(-static_cast<float>(seconds) / softness);
}

// The middle of the party, as long as its leader doesn't leave the screen.
Vec3 FindParty(const Vec3& leader, const Vec3& middle)
{
    const Vec3 way = middle - leader;
    return leader + way * std::min(1.0f, FarthestLeader / std::max(way.Length(), 0.001f));
}
} // namespace

void BattleCamera::OnCreate()
{
    m_camera = &GetObject().GetOrAddComponent<Camera>();
}

void BattleCamera::Follow(BattleModeManager& battle, const ElbowRoom& room, bool bJump)
{
    const Vec2 canvas = Window::Get().GetView().size;
    GameConstants::SetupCameraPositions(static_cast<int>(canvas.x), static_cast<int>(canvas.y));
    const bool bTouch = battle.GetBattleType() == BattleType::TOUCH_DUNGEON; // the party is elsewhere
    const Vec3 leader = battle.GetTeam(TeamSide::PLAYER).GetLeader().GetPosition(battle.GetStepFraction());
    Vec3 place = m_bTilted ? GameConstants::CameraOffsetTilted : GameConstants::CameraOffset;
    Vec3 lean;
    if (bTouch) {
        place.y += TouchRise;
    } else if (m_bLookingUp) {
        place += room.GetPartyMiddle() + Vec3{0, 0, UpperPlace};
    } else {
        place += FindParty(leader, room.GetPartyMiddle());
        lean = room.GetFightMiddle() - room.GetPartyMiddle();
        lean = {std::clamp(lean.x, -MostLean.x, MostLean.x), 0, std::clamp(lean.z, -MostLean.z, MostLean.z)};
    }
    const double seconds = Clock::Get().GetDelta();
    m_lean += (lean - m_lean) * (bJump ? 1 : GetShare(seconds, LeanSoftness));
    place = place * Nearness + m_lean;
    m_survey += ((m_bSurveying ? 1.0f : 0.0f) - m_survey) * GetShare(seconds, SurveySoftness);
    place.x *= 1 - m_survey;

    SceneObject& object = GetObject();
    const float share = bJump ? 1 : GetShare(seconds, Softness);
    object.SetPosition(object.GetPosition() + (place - object.GetPosition()) * share);
    object.SetRotation(GameConstants::CameraTilt + Vec3{m_bTilted ? TiltDegrees : 0, 0, 0});
    const float fieldOfView =
        bTouch ? TouchFieldOfView : GameConstants::GetCameraFieldOfView(GameOptions::Instance().GetCameraZoom());
    m_camera->SetFieldOfView(fieldOfView + (SurveyFieldOfView - fieldOfView) * m_survey);
    m_view = m_camera->GetView();
}

} // namespace lantern
