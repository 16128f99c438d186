#include "ui/battle/BattleDisplay.h"

#include "battle/BattleModeManager.h"
#include "battle/BattleTypeInfo.h"
#include "core/GameOptions.h"
#include "engine/world/Place.h"
#include "engine/world/World.h"
#include "ui/battle/BattleCamera.h"
#include "ui/battle/BattleEffects.h"
#include "ui/battle/TextDamage.h"
#include "ui/battle/TextSkill.h"
#include "ui/battle/UIHpBar.h"
#include "ui/battle/UnitDisplay.h"
#include "ui/ObjectManager.h"
#include "ui/SoundService.h"
#include "ui/UIManager.h"

#include <fmt/format.h>

namespace lantern {

namespace {

constexpr float FadeSeconds = 1;
constexpr std::string_view BattleFolder = "UI/Battle";

// Bosses that stand alone have their bar in the lobby, and nobody needs one who is only tapped.
bool HasOwnHpBar(const BattleUnit& unit)
{
    if (unit.GetBattleType() == BattleType::TOUCH_DUNGEON)
        return false;
    if (unit.GetKind() == UnitKind::STAGE_BOSS)
        return unit.GetVariant() == BossVariant::FLUE || unit.GetVariant() == BossVariant::TOLL;
    return !unit.IsScoreBoss();
}

float GetHpBarHeight(const BattleUnit& unit)
{
    return unit.GetKind() == UnitKind::CHAR ? 2.1f : 3.2f;
}

} // namespace

void BattleDisplay::OnCreate()
{
    SceneObject& object = GetObject();
    m_camera = &object.AddChild("Camera").AddComponent<BattleCamera>();
    m_effects = &FindChild(object, "Effect").AddComponent<BattleEffects>();
    object.AddComponent<World>().SetCamera(*m_camera->GetObject().GetComponent<Camera>());
    BattleModeManager::Get().SetObserver(this);
}

void BattleDisplay::OnDestroy()
{
    BattleModeManager::Get().SetObserver(nullptr);
}

Vec2 BattleDisplay::FindPlace(const BattleUnit& unit, float height) const
{
    const Vec3 place = unit.GetPosition(BattleModeManager::Get().GetStepFraction());
    return m_camera->GetView().Project(place + Vec3{0, height, 0}).place;
}

// --- each frame ---

void BattleDisplay::OnLateUpdate()
{
    BattleModeManager& battle = BattleModeManager::Get();
    m_camera->Follow(battle, std::exchange(m_bJump, false));
    for (const TeamSide side : EnumMembers<TeamSide>())
        ShowTeam(battle.GetTeam(side), battle.GetStepFraction());
    m_textCounts.clear();
}

void BattleDisplay::ShowTeam(BattleTeam& team, float fraction)
{
    for (const BattleUnit& unit : team) {
        const Fighter& fighter = FindFighter(unit);
        fighter.figure->Show(unit, fraction);
        SceneObject& bar = fighter.hpBar->GetObject();
        bar.SetActive(unit.IsFighting() && HasOwnHpBar(unit));
        if (!bar.IsActiveSelf())
            continue;
        bar.SetPosition(FindPlace(unit, GetHpBarHeight(unit)));
        fighter.hpBar->Show(unit);
    }
    UnitDisplay*& pet = m_pets[&team];
    if (!pet)
        pet = &FindChild(GetObject(), "Lobby").AddChild("Pet").AddComponent<UnitDisplay>();
    pet->Show(team.GetPet(), fraction);
}

BattleDisplay::Fighter& BattleDisplay::FindFighter(const BattleUnit& unit)
{
    const auto found = m_fighters.find(&unit);
    if (found != m_fighters.end())
        return found->second;
    const std::string name = fmt::format("{} {}", EnumName(unit.GetSide()), unit.GetIndex() + 1);
    SceneObject& figure = FindChild(GetObject(), "Lobby").AddChild(name);
    SceneObject& bar = Layouts::Get().Create("Battle/UIHpBar", UIManager::Instance().GetTfUIEffect());
    return m_fighters[&unit] = {&figure.AddComponent<UnitDisplay>(), &bar.AddComponent<UIHpBar>()};
}

// --- what happens once ---

void BattleDisplay::OnUnitAppeared(const BattleUnit& unit)
{
    FindFighter(unit).figure->Appear();
}

void BattleDisplay::OnDamageText(const DamageText& text)
{
    if (!IsActive() || !GameOptions::Instance().GetShowDamage())
        return;
    if (auto* number = ObjectManager::Instance().LoadUI<TextDamage>(BattleFolder)) {
        number->GetObject().SetParent(UIManager::Instance().GetTfUIEffect());
        number->Reset(text, m_textCounts[&text.unit]++);
    }
}

void BattleDisplay::OnSkill(const BattleUnit& unit, int skillId)
{
    if (!IsActive() || !GameOptions::Instance().GetShowDamage())
        return;
    if (auto* banner = ObjectManager::Instance().LoadUI<TextSkill>(BattleFolder)) {
        banner->GetObject().SetParent(UIManager::Instance().GetTfUIEffect());
        banner->Reset(unit, skillId);
    }
}

void BattleDisplay::OnEffect(const BattleUnit& unit, std::string_view name, const BattleUnit* actor)
{
    if (!IsActive())
        return;
    const bool bRight = actor ? actor->GetPosition().x < unit.GetPosition().x : unit.FacesRight();
    m_effects->ShowOn(name, FindFighter(unit).figure->GetObject(), bRight);
    m_sounds.PlayEffect(name);
}

void BattleDisplay::OnEffectAt(const Vec3& place, std::string_view name)
{
    if (!IsActive())
        return;
    m_effects->ShowAt(name, place);
    m_sounds.PlayEffect(name);
}

void BattleDisplay::OnProjectile(const BattleUnit& unit, const BattleUnit& target, std::string_view name)
{
    if (!IsActive())
        return;
    m_effects->Throw(name, unit.GetPosition(), target.GetPosition());
    m_sounds.PlayEffect(name);
}

void BattleDisplay::OnSound(std::string_view name)
{
    m_sounds.Play(name);
}

// --- the battle as a whole ---

void BattleDisplay::OnBattleChanged(BattleType type)
{
    m_bJump = true;
    m_effects->Clear();
    LoadBattleMap();
    SoundService::Instance().PlaySound(GetBattleTypeInfo(type).music);
    UIManager::Instance().ShowScreenFadeDark(FadeSeconds);
    if (m_listener)
        m_listener->OnBattleChanged(type);
}

void BattleDisplay::LoadBattleMap()
{
    const BattleModeManager& battle = BattleModeManager::Get();
    const BattleType type = battle.GetBattleType();
    const int fixed = GetBattleTypeInfo(type).map;
    const int number = fixed > 0 ? fixed : battle.GetHost().GetStage(type).map;
    if (number == m_mapNumber)
        return;
    m_mapNumber = number;
    if (m_map)
        m_map->Destroy();
    m_map = FindChild(GetObject(), "Map").AddChild(fmt::format("Map_{:02}", number));
    BuildPlace(*m_map, m_map->GetName());
}

void BattleDisplay::OnPartyChanged()
{
    if (m_listener)
        m_listener->OnPartyChanged();
}

void BattleDisplay::OnStageBoss()
{
    m_bJump = true;
    if (m_listener)
        m_listener->OnStageBoss();
}

void BattleDisplay::OnStageBossEnded(bool bClear)
{
    if (m_listener)
        m_listener->OnStageBossEnded(bClear);
}

void BattleDisplay::OnReward(GoodsType goods, double amount)
{
    if (m_listener)
        m_listener->OnReward(goods, amount);
}

void BattleDisplay::OnBattleEnded(const BattleResult& result)
{
    if (m_listener)
        m_listener->OnBattleEnded(result);
}

} // namespace lantern
