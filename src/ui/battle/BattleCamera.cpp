#include "ui/battle/BattleCamera.h"

#include "battle/BattleModeManager.h"
#include "battle/BattleTypeInfo.h"
#include "core/constants/Camera.h"
#include "core/GameOptions.h"
#include "engine/device/Clock.h"
#include "engine/draw/Window.h"
#include "engine/scene/SceneObject.h"
#include "ui/battle/ElbowRoom.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace lantern {

namespace {
constexpr float Nearness = 0.89f; // the way to the party, and the party's own, are both a little shorter for it
constexpr float TiltDegrees = 5;
constexpr float UpperPlace = 5; // up the road
constexpr float TouchFieldOfView = 68;
constexpr float TouchRise = -0.7f;
constexpr float Softness = 0.16f; // seconds for most of the way
constexpr float LeanSoftness = 0.8f;
constexpr float StageSoftness = 0.35f;
constexpr Vec3 MostLean{2.2f, 0, 1}; // else a large party leaves the screen on the other side
constexpr float SurveyFieldOfView = 80;
constexpr float SurveySoftness = 0.07f;
constexpr float FarthestLeader = 4;
constexpr float GreetFieldOfView = 45;
constexpr float GreetRise = 2; // to the face
constexpr float ShakeWidth = 0.22f;
constexpr float ShakeSoftness = 0.12f;
constexpr double ShakeBeats = 28; // turns back so often in a second

// What panels and buttons leave free of the canvas, for fights that have to be seen whole.
constexpr Vec2 FreeField{770, 800};
constexpr float DuelWidth = 980;     // no buttons at the sides
constexpr Vec3 StageDrop{0, 0, -1};  // it lies a little above the middle
constexpr float FarthestBack = 5.5f; // further than on the road

float GetShare(double seconds, float softness)
{
    return 1 - std::exp(-static_cast<float>(seconds) / softness);
}

// From which something so large fits into the free field.
float FindDistance(Vec2 canvas, Vec2 size, float fieldOfView, bool bDuel)
{
    const float unit = std::min((bDuel ? DuelWidth : FreeField.x) / size.x, FreeField.y / std::max(size.y, 1.0f));
    return canvas.y / 2 / (unit * std::tan(fieldOfView / 2 / DegreesPerRadian));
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
    float back = 0;
    const float zoom = GameConstants::GetCameraFieldOfView(GameOptions::Instance().GetCameraZoom());
    if (bTouch) {
        place.y += TouchRise;
    } else if (m_bLookingUp) {
        place += room.GetPartyMiddle() + Vec3{0, 0, UpperPlace};
    } else {
        const float distance = place.Length() * Nearness;
        const Vec3 party = FindParty(leader, room.GetPartyMiddle());
        place += party;
        lean = room.GetFightMiddle() - room.GetPartyMiddle();
        lean = {std::clamp(lean.x, -MostLean.x, MostLean.x), 0, std::clamp(lean.z, -MostLean.z, MostLean.z)};
        if (const Vec2 stage = room.GetStage(); stage.x > 0) {
            lean = room.GetFightMiddle() - party * Nearness + StageDrop;
            const bool bDuel = GetBattleTypeInfo(battle.GetBattleType()).IsDuel();
            back = std::clamp(FindDistance(canvas, stage, zoom, bDuel) - distance, 0.0f, FarthestBack);
        }
    }
    const double seconds = Clock::Get().GetDelta();
    const float leanShare = bJump ? 1 : GetShare(seconds, room.GetStage().x > 0 ? StageSoftness : LeanSoftness);
    m_lean += (lean - m_lean) * leanShare;
    m_back += (back - m_back) * leanShare;
    place = place * Nearness + m_lean + Vec3{0, 1, -1} * (m_back / std::numbers::sqrt2_v<float>);
    m_survey += ((m_bSurveying ? 1.0f : 0.0f) - m_survey) * GetShare(seconds, SurveySoftness);
    place.x *= 1 - m_survey;

    const bool bGreeting = battle.IsOpening() && !GetBattleTypeInfo(battle.GetBattleType()).IsDuel();
    m_greet = bGreeting ? 1 : m_greet * (1 - GetShare(seconds, SurveySoftness));
    const Vec3 boss = battle.GetTeam(TeamSide::ENEMY).GetUnit(0).GetPosition();
    place += (GameConstants::CameraOffset * Nearness + boss + Vec3{0, GreetRise, 0} - place) * m_greet;

    SceneObject& object = GetObject();
    const float share = bJump ? 1 : GetShare(seconds, Softness);
    const Vec3 steady = object.GetPosition() - m_shaken;
    m_shake *= 1 - GetShare(seconds, ShakeSoftness);
    const auto beat = static_cast<float>(std::fmod(Clock::Get().GetTime() * ShakeBeats, 2)) * std::numbers::pi_v<float>;
    m_shaken = Vec3{0.4f * std::cos(beat), std::sin(beat), 0} * (m_shake * ShakeWidth);
    object.SetPosition(steady + (place - steady) * share + m_shaken);
    object.SetRotation(GameConstants::CameraTilt + Vec3{m_bTilted ? TiltDegrees : 0, 0, 0});
    const float fieldOfView = bTouch ? TouchFieldOfView : zoom;
    m_camera->SetFieldOfView(fieldOfView + (SurveyFieldOfView - fieldOfView) * m_survey +
                             (GreetFieldOfView - fieldOfView) * m_greet);
    m_view = m_camera->GetView();
}

} // namespace lantern
