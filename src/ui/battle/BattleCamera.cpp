#include "ui/battle/BattleCamera.h"

#include "battle/BattleModeManager.h"
#include "battle/BattleTypeInfo.h"
#include "core/constants/Camera.h"
#include "core/GameOptions.h"
#include "engine/device/Clock.h"
#include "engine/draw/Window.h"
#include "engine/scene/SceneObject.h"
#include "ui/battle/FightBounds.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace lantern {

namespace {
constexpr float DistanceScale = 0.89f; // shortens the distance to the party, and the path that the camera follows
constexpr float TiltDegrees = 5;
constexpr float LookingUpOffset = 5; // up the road
constexpr float TouchFieldOfView = 68;
constexpr float TouchHeightOffset = -0.7f;
constexpr float WideFieldOfView = 80;
constexpr float CloseUpFieldOfView = 45;
constexpr float CloseUpHeight = 2; // of the boss's face
constexpr Vec3 MaxLean{2.2f, 0, 1};
constexpr float RoadWidth = 780; // of the canvas, between the buttons: the party stays there when the camera leans

// Time constants of exponential easing, in seconds.
constexpr float FollowEasing = 0.16f;
constexpr float LeanEasing = 0.8f;
constexpr float ViewEasing = 0.07f;
constexpr float FrameEasing = 0.35f;

constexpr float ShakeWidth = 0.22f;
constexpr float ShakeFade = 0.12f;
constexpr double ShakeFrequency = 28; // changes of direction a second

// The part of the canvas without panels and buttons, for fights that have to be seen whole.
struct FreeArea
{
    Vec2 size;
    float shift; // moves the camera up the road, because the free part isn't in the middle of the canvas
};
constexpr FreeArea RoadArea{{770, 800}, -1};
constexpr FreeArea DungeonArea{{860, 950}, 0.3f}; // no buttons at the sides, and no menu below
constexpr float MaxStepBack = 5.5f;               // further than while it follows the party
constexpr float MinDungeonStepBack = -3.5f;       // closer

constexpr double JumpSeconds = 1000; // after which every easing has ended

bool IsTouchGame(BattleModeManager& battle)
{
    return battle.GetBattleType() == BattleType::TOUCH_DUNGEON;
}

float GetFieldOfView()
{
    return GameConstants::GetCameraFieldOfView(GameOptions::Instance().GetCameraZoom());
}

// Share of the remaining distance that easing covers in this time.
float GetShare(double seconds, float easing)
{
    return 1 - std::exp(-static_cast<float>(seconds) / easing);
}

// Canvas units per world unit at a distance of 1.
float GetFocalLength(float fieldOfView)
{
    return Window::Get().GetView().size.y / 2 / std::tan(fieldOfView / 2 / DegreesPerRadian);
}

// Distance from which something of this size fits into the free area.
float FindDistance(Vec2 size, float fieldOfView, const FreeArea& area)
{
    const float unit = std::min(area.size.x / size.x, area.size.y / std::max(size.y, 1.0f));
    return GetFocalLength(fieldOfView) / unit;
}
} // namespace

void BattleCamera::OnCreate()
{
    m_camera = &GetObject().GetOrAddComponent<Camera>();
}

void BattleCamera::Follow(BattleModeManager& battle, const FightBounds& bounds, bool bJump)
{
    const Vec2 canvas = Window::Get().GetView().size;
    GameConstants::SetupCameraPositions(static_cast<int>(canvas.x), static_cast<int>(canvas.y));
    const double seconds = Clock::Get().GetDelta();
    const double easingSeconds = bJump ? JumpSeconds : seconds;
    Vec3 position = FollowParty(battle, bounds, easingSeconds);
    const Vec3 frame = FrameFight(battle, bounds, easingSeconds);
    position += (frame - position) * m_framing;
    m_wideView += ((m_bWideView ? 1.0f : 0.0f) - m_wideView) * GetShare(seconds, ViewEasing);
    position.x *= 1 - m_wideView;

    const bool bBossAppears = battle.IsOpening() && !GetBattleTypeInfo(battle.GetBattleType()).IsDuel();
    m_bossCloseUp = bBossAppears ? 1 : m_bossCloseUp * (1 - GetShare(seconds, ViewEasing));
    const Vec3 boss = battle.GetTeam(TeamSide::ENEMY).GetUnit(0).GetPosition();
    position +=
        (GameConstants::CameraOffset * DistanceScale + boss + Vec3{0, CloseUpHeight, 0} - position) * m_bossCloseUp;

    SceneObject& object = GetObject();
    const Vec3 last = object.GetPosition() - m_shakeOffset;
    m_shake *= 1 - GetShare(seconds, ShakeFade);
    const auto phase =
        static_cast<float>(std::fmod(Clock::Get().GetTime() * ShakeFrequency, 2)) * std::numbers::pi_v<float>;
    m_shakeOffset = Vec3{0.4f * std::cos(phase), std::sin(phase), 0} * (m_shake * ShakeWidth);
    object.SetPosition(last + (position - last) * GetShare(easingSeconds, FollowEasing) + m_shakeOffset);
    object.SetRotation(GameConstants::CameraTilt + Vec3{m_bTilted ? TiltDegrees : 0, 0, 0});
    const float fieldOfView = IsTouchGame(battle) ? TouchFieldOfView : GetFieldOfView();
    m_camera->SetFieldOfView(fieldOfView + (WideFieldOfView - fieldOfView) * m_wideView +
                             (CloseUpFieldOfView - fieldOfView) * m_bossCloseUp);
    m_view = m_camera->GetView();
}

Vec3 BattleCamera::GetOffset() const
{
    return m_bTilted ? GameConstants::CameraOffsetTilted : GameConstants::CameraOffset;
}

// Camera position that shows the party.
Vec3 BattleCamera::FollowParty(BattleModeManager& battle, const FightBounds& bounds, double seconds)
{
    Vec3 position = GetOffset();
    Vec3 lean;
    if (IsTouchGame(battle)) {
        position.y += TouchHeightOffset;
    } else if (m_bLookingUp) {
        position += bounds.GetPartyMiddle() + Vec3{0, 0, LookingUpOffset};
    } else {
        const Vec3& party = bounds.GetPartyMiddle();
        position += {party.x / DistanceScale, 0, party.z}; // not shortened sideways, else some heroes would be cut off
        lean = bounds.GetFightMiddle() - party;
        const float visible = RoadWidth * (GetOffset() * DistanceScale).Length() / GetFocalLength(GetFieldOfView());
        const float sideways = std::clamp((visible - bounds.GetPartyWidth()) / 2, 0.0f, MaxLean.x);
        lean = {std::clamp(lean.x, -sideways, sideways), 0, std::clamp(lean.z, -MaxLean.z, MaxLean.z)};
    }
    m_lean += (lean - m_lean) * GetShare(seconds, LeanEasing);
    return position * DistanceScale + m_lean;
}

// Camera position that shows the whole fight.
Vec3 BattleCamera::FrameFight(BattleModeManager& battle, const FightBounds& bounds, double seconds)
{
    const Vec3 offset = GetOffset() * DistanceScale;
    const Vec2 size = bounds.GetFightSize();
    const bool bFramed = size.x > 0 && !IsTouchGame(battle) && !m_bLookingUp;
    if (bFramed) {
        const bool bDungeon = battle.IsInDungeon();
        const FreeArea& area = bDungeon ? DungeonArea : RoadArea;
        const float stepBack = std::clamp(FindDistance(size, GetFieldOfView(), area) - offset.Length(),
                                          bDungeon ? MinDungeonStepBack : 0, MaxStepBack);
        const Vec3 frame = bounds.GetFightMiddle() + Vec3{0, 0, area.shift} +
                           Vec3{0, 1, -1} * (stepBack / std::numbers::sqrt2_v<float>);
        m_frame += (frame - m_frame) * (m_framing < 0.01f ? 1 : GetShare(seconds, FrameEasing));
    }
    m_framing += ((bFramed ? 1.0f : 0.0f) - m_framing) * GetShare(seconds, bFramed ? FrameEasing : LeanEasing);
    return offset + m_frame;
}

} // namespace lantern
