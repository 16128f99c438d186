#include "ui/battle/UnitDisplay.h"

#include "battle/BattlePet.h"
#include "battle/BattleTypeInfo.h"
#include "battle/BattleUnit.h"
#include "battle/ModelInfo.h"
#include "battle/SkillEffectInfo.h"
#include "engine/device/Clock.h"
#include "engine/draw/SpriteAtlas.h"
#include "engine/scene/SceneObject.h"
#include "engine/world/AnimatedModel.h"
#include "engine/world/Effect.h"
#include "engine/world/Ground.h"
#include "tables/TableManager.h"
#include "ui/battle/FighterSpacing.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace lantern {

namespace {
constexpr float AppearSeconds = 0.15f;
constexpr float AppearFrom = 0.3f; // of its full colour
constexpr float FallHeight = 9;
constexpr float TurnSeconds = 0.1f;
constexpr float TurnFrom = 0.35f; // of its width: one sees it from the side

constexpr float CrowdAura = 0.5f;
constexpr float CrowdLasts = 0.4f;
constexpr float SeenThrough = 0.45f;
constexpr float FadeSeconds = 0.2f;

// The lantern's colour tells on whose side a hero fights.
LanternLight FindLantern(const BattleUnit& unit)
{
    if (unit.GetSide() == TeamSide::PLAYER)
        return LanternLight::Warm;
    return GetBattleTypeInfo(unit.GetBattleType()).HasHeroEnemies() ? LanternLight::Red : LanternLight::None;
}

// Phase offset for looping clips, so that units don't move in step.
float FindRhythm()
{
    static unsigned count = 0;
    return std::fmod(static_cast<float>(++count % 1000) * 0.618f, 1.0f);
}
} // namespace

void UnitDisplay::OnCreate()
{
    m_figure = &GetObject().AddComponent<AnimatedModel>();
    m_rhythm = FindRhythm();
}

void UnitDisplay::SetModel(std::string_view name)
{
    const SkeletalModel* model = m_figure->GetModel();
    if (!model || model->GetName() != name)
        m_figure->SetModel(ModelLibrary::Get().Find(name));
}

void UnitDisplay::ShowClip(const UnitClip& clip, bool bFacesRight)
{
    const bool bLoops = clip.state == AnimState::IDLE || clip.state == AnimState::RUN;
    const float ahead = bLoops ? m_rhythm * clip.length : 0;
    m_figure->SampleClip(GetClipName(clip.state, clip.variant), clip.time + ahead);

    const auto seconds = static_cast<float>(Clock::Get().GetDelta());
    m_turnTime = std::exchange(m_bFacesRight, bFacesRight) == bFacesRight ? m_turnTime + seconds : 0;
    const Vec3& scale = GetObject().GetScale();
    const float width = TurnFrom + (1 - TurnFrom) * std::min(1.0f, m_turnTime / TurnSeconds);
    GetObject().SetScale({scale.y * width, scale.y, scale.z});
    GetObject().SetRotation({0, bFacesRight ? 0.0f : 180.0f, 0});

    m_appearTime += seconds;
    const float seen = std::min(1.0f, m_appearTime / AppearSeconds);
    const float step = seconds / FadeSeconds;
    m_solid += std::clamp(m_wantedSolid - m_solid, -step, step);
    m_figure->SetColour({1, 1, 1, (AppearFrom + (1 - AppearFrom) * seen) * m_solid});
}

// How far above the ground it still is.
float UnitDisplay::FindFall()
{
    const float fallen = std::min(1.0f, m_appearTime / AppearSeconds);
    const float height = m_bFalls ? FallHeight * (1 - fallen * fallen) : 0;
    m_figure->SetShadow(height <= 0);
    return height;
}

void UnitDisplay::SetDimming(bool bCrowded, bool bHidesBoss)
{
    m_figure->SetAuraStrength(bCrowded ? CrowdAura : 1);
    m_lasts = bCrowded ? CrowdLasts : 1;
    m_wantedSolid = bHidesBoss ? SeenThrough : 1;
}

void UnitDisplay::Show(const BattleUnit& unit, const Vec3& place, float size)
{
    GetObject().SetActive(unit.IsSpawned());
    if (unit.IsSpawned()) {
        SetModel(unit.GetModelName());
        m_figure->SetLantern(FindLantern(unit));
        GetObject().SetPosition(place + Vec3{0, FindFall(), 0});
        GetObject().SetScale(size);
        ShowClip(unit.GetAnimator().GetClip(), unit.FacesRight());
        ShowBuffs(unit);
    }
}

void UnitDisplay::Show(const BattlePet& pet, const Vec3& place, float size)
{
    GetObject().SetActive(pet.GetPetId() > 0);
    if (pet.GetPetId() <= 0)
        return;
    SetModel(Tables().GetPetRow(pet.GetPetId()).GetModelName());
    GetObject().SetPosition(place);
    GetObject().SetScale(size);
    ShowClip(pet.GetClip(), pet.FacesRight());
}

// What is seen for as long as a buff lasts. Several of a kind look like one.
void UnitDisplay::ShowBuffs(const BattleUnit& unit)
{
    for (LastingEffect& effect : m_lasting)
        effect.bWanted = false;
    for (const BuffInstance& buff : unit.GetBuffs().GetBuffs()) {
        const std::string_view name = GetSkillEffectInfo(buff.type).buffEffect;
        if (name.empty())
            continue;
        auto effect = std::ranges::find(m_lasting, name, &LastingEffect::name);
        if (effect == m_lasting.end()) {
            SceneObject& object = GetObject().AddChild(std::string(name));
            object.SetActive(false);
            effect = m_lasting.insert(effect, {name, &object.AddComponent<Effect>(), false});
        }
        effect->bWanted = true;
    }
    for (const LastingEffect& effect : m_lasting) {
        SceneObject& object = effect.effect->GetObject();
        if (effect.bWanted && !object.IsActiveSelf())
            effect.effect->Play(effect.name);
        effect.effect->SetColour({1, 1, 1, m_lasts});
        object.SetActive(effect.bWanted);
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
