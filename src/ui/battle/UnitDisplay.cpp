#include "ui/battle/UnitDisplay.h"

#include "battle/BattlePet.h"
#include "battle/BattleTypeInfo.h"
#include "battle/BattleUnit.h"
#include "battle/ModelInfo.h"
#include "battle/SkillEffectInfo.h"
#include "engine/device/Clock.h"
#include "engine/draw/SpriteAtlas.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene3d/AnimatedModel.h"
#include "engine/scene3d/Effect.h"
#include "engine/scene3d/Ground.h"
#include "tables/TableManager.h"
#include "ui/battle/FighterSpacing.h"
#include "ui/battle/LanternLight.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace lantern {

namespace {
constexpr float AppearSeconds = 0.15f;
constexpr float AppearOpacity = 0.3f; // at the beginning
constexpr float FallHeight = 9;
constexpr float TurnSeconds = 0.1f;
constexpr float TurnWidth = 0.35f; // at the beginning of a turn, as if seen from the side

constexpr float CrowdAuraOpacity = 0.5f;
constexpr float CrowdBuffOpacity = 0.4f;
constexpr float HidingOpacity = 0.45f;
constexpr float FadeSeconds = 0.2f;

// The colour of its lantern shows a hero's side.
LanternLight::Kind FindLantern(const BattleUnit& unit)
{
    if (unit.GetSide() == TeamSide::PLAYER)
        return LanternLight::Warm;
    return GetBattleTypeInfo(unit.GetBattleType()).HasHeroEnemies() ? LanternLight::Red : LanternLight::None;
}

// Phase offset for looping clips, so that units don't move in step.
float GetNextPhase()
{
    static unsigned count = 0;
    return std::fmod(static_cast<float>(++count % 1000) * 0.618f, 1.0f);
}
} // namespace

void UnitDisplay::OnCreate()
{
    m_model = &GetObject().AddComponent<AnimatedModel>();
    m_lantern = &GetObject().AddComponent<LanternLight>(*m_model, LanternLight::None);
    m_phase = GetNextPhase();
}

void UnitDisplay::SetModel(std::string_view name)
{
    const SkeletalModel* model = m_model->GetModel();
    if (!model || model->GetName() != name)
        m_model->SetModel(ModelLibrary::Get().Find(name));
}

void UnitDisplay::ShowClip(const UnitClip& clip, bool bFacesRight)
{
    const bool bLoops = clip.state == AnimState::IDLE || clip.state == AnimState::RUN;
    const float ahead = bLoops ? m_phase * clip.length : 0;
    m_model->SampleClip(GetClipName(clip.state, clip.variant), clip.time + ahead);

    const auto seconds = static_cast<float>(Clock::Get().GetDelta());
    m_turnTime = std::exchange(m_bFacesRight, bFacesRight) == bFacesRight ? m_turnTime + seconds : 0;
    const Vec3& scale = GetObject().GetScale();
    const float width = TurnWidth + (1 - TurnWidth) * std::min(1.0f, m_turnTime / TurnSeconds);
    GetObject().SetScale({scale.y * width, scale.y, scale.z});
    GetObject().SetRotation({0, bFacesRight ? 0.0f : 180.0f, 0});

    m_appearTime += seconds;
    const float progress = std::min(1.0f, m_appearTime / AppearSeconds);
    const float step = seconds / FadeSeconds;
    m_opacity += std::clamp(m_targetOpacity - m_opacity, -step, step);
    m_model->SetColour({1, 1, 1, (AppearOpacity + (1 - AppearOpacity) * progress) * m_opacity});
}

// Height above the ground.
float UnitDisplay::UpdateFallHeight()
{
    const float fallen = std::min(1.0f, m_appearTime / AppearSeconds);
    const float height = m_bFalls ? FallHeight * (1 - fallen * fallen) : 0;
    m_model->SetShadow(height <= 0);
    return height;
}

void UnitDisplay::SetDimming(bool bCrowded, bool bHidesBoss)
{
    m_model->SetAuraStrength(bCrowded ? CrowdAuraOpacity : 1);
    m_buffOpacity = bCrowded ? CrowdBuffOpacity : 1;
    m_targetOpacity = bHidesBoss ? HidingOpacity : 1;
}

void UnitDisplay::Show(const BattleUnit& unit, const Vec3& position, float size)
{
    GetObject().SetActive(unit.IsSpawned());
    if (unit.IsSpawned()) {
        SetModel(unit.GetModelName());
        m_lantern->SetKind(FindLantern(unit));
        GetObject().SetPosition(position + Vec3{0, UpdateFallHeight(), 0});
        GetObject().SetScale(size);
        ShowClip(unit.GetAnimator().GetClip(), unit.FacesRight());
        ShowBuffs(unit);
    }
}

void UnitDisplay::Show(const BattlePet& pet, const Vec3& position, float size)
{
    GetObject().SetActive(pet.GetPetId() > 0);
    if (pet.GetPetId() <= 0)
        return;
    SetModel(Tables().GetPetRow(pet.GetPetId()).GetModelName());
    GetObject().SetPosition(position);
    GetObject().SetScale(size);
    ShowClip(pet.GetClip(), pet.FacesRight());
}

// Effects that play while a buff lasts. Several buffs with the same effect show it once.
void UnitDisplay::ShowBuffs(const BattleUnit& unit)
{
    for (BuffEffect& effect : m_buffEffects)
        effect.bActive = false;
    for (const BuffInstance& buff : unit.GetBuffs().GetBuffs()) {
        const std::string_view name = GetSkillEffectInfo(buff.type).buffEffect;
        if (name.empty())
            continue;
        auto effect = std::ranges::find(m_buffEffects, name, &BuffEffect::name);
        if (effect == m_buffEffects.end()) {
            SceneObject& object = GetObject().AddChild(std::string(name));
            object.SetActive(false);
            effect = m_buffEffects.insert(effect, {name, &object.AddComponent<Effect>(), false});
        }
        effect->bActive = true;
    }
    for (const BuffEffect& effect : m_buffEffects) {
        SceneObject& object = effect.effect->GetObject();
        if (effect.bActive && !object.IsActiveSelf())
            effect.effect->Play(effect.name);
        effect.effect->SetColour({1, 1, 1, m_buffOpacity});
        object.SetActive(effect.bActive);
    }
}

void UnitDisplay::ShowMarkers(const BattleUnit& unit, const FighterSpacing& spacing)
{
    const auto markers = unit.GetCast().GetMarkers();
    while (m_decals.size() < markers.size()) {
        SceneObject& object = GetObject().GetParent()->AddChild("Mark");
        m_decals.push_back(&object.AddComponent<GroundDecal>());
    }
    for (size_t i = 0; i < m_decals.size(); ++i) {
        SceneObject& object = m_decals[i]->GetObject();
        object.SetActive(i < markers.size() && unit.GetCast().GetMarkerAlpha() > 0);
        if (!object.IsActiveSelf())
            continue;
        const SkillMarker& marker = markers[i];
        m_decals[i]->SetSprite(SpriteAtlas::Get("Effects").Find(marker.bRay ? "lane.blush" : "disc.blush"));
        m_decals[i]->SetColour({1, 1, 1, unit.GetCast().GetMarkerAlpha()});
        object.SetPosition(spacing.ToDisplayPosition(marker.centre));
        object.SetScale({marker.width, 1, marker.length});
        object.SetRotation({0, std::atan2(marker.forward.x, marker.forward.z) * DegreesPerRadian, 0});
    }
}

} // namespace lantern
