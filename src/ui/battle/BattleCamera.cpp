#include "ui/battle/BattleCamera.h"

#include "battle/BattleModeManager.h"
#include "core/GameConstants.h"
#include "core/GameOptions.h"
#include "engine/device/Clock.h"
#include "engine/draw/Window.h"
#include "engine/scene/SceneObject.h"

#include <cmath>

namespace lantern {

namespace {
constexpr float Nearness = 0.89f; // the way to the party, and the party's own, are both a little shorter for it
constexpr float TiltDegrees = 5;
constexpr float TouchFieldOfView = 68;
constexpr float TouchRise = -0.7f;
constexpr float Softness = 0.12f; // seconds for most of the way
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
    else
        place += battle.GetTeam(TeamSide::PLAYER).GetLeader().GetPosition(battle.GetStepFraction());
    place = place * Nearness;

    SceneObject& object = GetObject();
    const auto seconds = static_cast<float>(Clock::Get().GetDelta());
    const float share = bJump ? 1 : 1 - std::exp(-seconds / Softness);
    object.SetPosition(object.GetPosition() + (place - object.GetPosition()) * share);
    object.SetRotation(GameConstants::CameraTilt + Vec3{m_bTilted ? TiltDegrees : 0, 0, 0});
    m_camera->SetFieldOfView(bTouch ? TouchFieldOfView
                                    : GameConstants::GetCameraFieldOfView(GameOptions::Instance().GetCameraZoom()));
    m_view = m_camera->GetView();
}

} // namespace lantern
