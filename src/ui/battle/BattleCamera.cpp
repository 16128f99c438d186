#include "ui/battle/BattleCamera.h"

#include "battle/BattleModeManager.h"
#include "battle/BattleTypeInfo.h"
#include "core/constants/Camera.h"
#include "core/GameOptions.h"
#include "engine/device/Clock.h"
#include "engine/draw/Window.h"
#include "engine/scene/SceneObject.h"
#include "ui/battle/FighterSpacing.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace lantern {

namespace {
constexpr float DistanceScale = 0.89f; // the way to the party, and the party's own, are both a little shorter for it
constexpr float TiltDegrees = 5;
constexpr float UpperPlace = 5; // up the road
constexpr float TouchFieldOfView = 68;
constexpr float TouchRise = -0.7f;
constexpr float Softness = 0.16f; // seconds for most of the way
constexpr float LeanSoftness = 0.8f;
constexpr Vec3 MostLean{2.2f, 0, 1};
constexpr float RoadWidth = 780; // of the canvas, between the buttons: the party stays there when the camera leans
constexpr float SurveyFieldOfView = 80;
constexpr float SurveySoftness = 0.07f;
constexpr float GreetFieldOfView = 45;
constexpr float GreetRise = 2; // to the face
constexpr float ShakeWidth = 0.22f;
constexpr float ShakeSoftness = 0.12f;
constexpr double ShakeBeats = 28; // changes of direction a second

// The part of the canvas without panels and buttons, for fights that have to be seen whole.
struct FreeField
{
    Vec2 size;
    float drop; // moves the view up the road, because the free part isn't in the middle of the canvas
};
constexpr FreeField RoadField{{770, 800}, -1};
constexpr FreeField DungeonField{{860, 950}, 0.3f}; // no buttons at the sides, and no menu below
constexpr float FarthestBack = 5.5f;                // further than on the road
constexpr float NearestBack = -3.5f;                // or nearer, where nothing stands at the sides
constexpr float StageSoftness = 0.35f;

constexpr double AtOnce = 1000; // seconds after which every easing has ended

bool IsTouchGame(BattleModeManager& battle)
{
    return battle.GetBattleType() == BattleType::TOUCH_DUNGEON;
}

float GetZoom()
{
    return GameConstants::GetCameraFieldOfView(GameOptions::Instance().GetCameraZoom());
}

float GetShare(double seconds, float softness)
{
    return 1 - std::exp(-static_cast<float>(seconds) / softness);
}

// Canvas units that a unit of the world takes at a distance of 1.
float FindFocus(float fieldOfView)
{
    return Window::Get().GetView().size.y / 2 / std::tan(fieldOfView / 2 / DegreesPerRadian);
}

// Distance from which something of this size fits into the free field.
float FindDistance(Vec2 size, float fieldOfView, const FreeField& field)
{
    const float unit = std::min(field.size.x / size.x, field.size.y / std::max(size.y, 1.0f));
    return FindFocus(fieldOfView) / unit;
}
} // namespace

void BattleCamera::OnCreate()
{
    m_camera = &GetObject().GetOrAddComponent<Camera>();
}

void BattleCamera::Follow(BattleModeManager& battle, const FighterSpacing& spacing, bool bJump)
{
    const Vec2 canvas = Window::Get().GetView().size;
    GameConstants::SetupCameraPositions(static_cast<int>(canvas.x), static_cast<int>(canvas.y));
    const double seconds = Clock::Get().GetDelta();
    const double softly = bJump ? AtOnce : seconds;
    Vec3 place = FollowParty(battle, spacing, softly);
    const Vec3 stage = FrameFight(battle, spacing, softly);
    place += (stage - place) * m_onStage;
    m_survey += ((m_bSurveying ? 1.0f : 0.0f) - m_survey) * GetShare(seconds, SurveySoftness);
    place.x *= 1 - m_survey;

    const bool bGreeting = battle.IsOpening() && !GetBattleTypeInfo(battle.GetBattleType()).IsDuel();
    m_bossCloseUp = bGreeting ? 1 : m_bossCloseUp * (1 - GetShare(seconds, SurveySoftness));
    const Vec3 boss = battle.GetTeam(TeamSide::ENEMY).GetUnit(0).GetPosition();
    place += (GameConstants::CameraOffset * DistanceScale + boss + Vec3{0, GreetRise, 0} - place) * m_bossCloseUp;

    SceneObject& object = GetObject();
    const Vec3 steady = object.GetPosition() - m_shaken;
    m_shake *= 1 - GetShare(seconds, ShakeSoftness);
    const auto beat = static_cast<float>(std::fmod(Clock::Get().GetTime() * ShakeBeats, 2)) * std::numbers::pi_v<float>;
    m_shaken = Vec3{0.4f * std::cos(beat), std::sin(beat), 0} * (m_shake * ShakeWidth);
    object.SetPosition(steady + (place - steady) * GetShare(softly, Softness) + m_shaken);
    object.SetRotation(GameConstants::CameraTilt + Vec3{m_bTilted ? TiltDegrees : 0, 0, 0});
    const float fieldOfView = IsTouchGame(battle) ? TouchFieldOfView : GetZoom();
    m_camera->SetFieldOfView(fieldOfView + (SurveyFieldOfView - fieldOfView) * m_survey +
                             (GreetFieldOfView - fieldOfView) * m_bossCloseUp);
    m_view = m_camera->GetView();
}

Vec3 BattleCamera::GetOffset() const
{
    return m_bTilted ? GameConstants::CameraOffsetTilted : GameConstants::CameraOffset;
}

// Camera position on the road.
Vec3 BattleCamera::FollowParty(BattleModeManager& battle, const FighterSpacing& spacing, double seconds)
{
    Vec3 place = GetOffset();
    Vec3 lean;
    if (IsTouchGame(battle)) {
        place.y += TouchRise;
    } else if (m_bLookingUp) {
        place += spacing.GetPartyMiddle() + Vec3{0, 0, UpperPlace};
    } else {
        const Vec3& party = spacing.GetPartyMiddle();
        place += {party.x / DistanceScale, 0, party.z}; // aside it goes all the way, else half of them would be cut off
        lean = spacing.GetFightMiddle() - party;
        const float seen = RoadWidth * (GetOffset() * DistanceScale).Length() / FindFocus(GetZoom());
        const float aside = std::clamp((seen - spacing.GetPartyWidth()) / 2, 0.0f, MostLean.x);
        lean = {std::clamp(lean.x, -aside, aside), 0, std::clamp(lean.z, -MostLean.z, MostLean.z)};
    }
    m_lean += (lean - m_lean) * GetShare(seconds, LeanSoftness);
    return place * DistanceScale + m_lean;
}

// Camera position that shows the whole fight.
Vec3 BattleCamera::FrameFight(BattleModeManager& battle, const FighterSpacing& spacing, double seconds)
{
    const Vec3 offset = GetOffset() * DistanceScale;
    const Vec2 size = spacing.GetFightExtent();
    const bool bStage = size.x > 0 && !IsTouchGame(battle) && !m_bLookingUp;
    if (bStage) {
        const bool bDungeon = battle.IsInDungeon();
        const FreeField& field = bDungeon ? DungeonField : RoadField;
        const float back = std::clamp(FindDistance(size, GetZoom(), field) - offset.Length(),
                                      bDungeon ? NearestBack : 0, FarthestBack);
        const Vec3 stage =
            spacing.GetFightMiddle() + Vec3{0, 0, field.drop} + Vec3{0, 1, -1} * (back / std::numbers::sqrt2_v<float>);
        m_stage += (stage - m_stage) * (m_onStage < 0.01f ? 1 : GetShare(seconds, StageSoftness));
    }
    m_onStage += ((bStage ? 1.0f : 0.0f) - m_onStage) * GetShare(seconds, bStage ? StageSoftness : LeanSoftness);
    return offset + m_stage;
}

} // namespace lantern
