#include "ui/battle/BattleDisplay.h"

#include "battle/BattleModeManager.h"
#include "battle/BattleTypeInfo.h"
#include "battle/RoadStages.h"
#include "battle/SkillCast.h"
#include "core/constants/Assets.h"
#include "core/GameOptions.h"
#include "engine/device/Clock.h"
#include "engine/motion/Tween.h"
#include "engine/scene3d/Renderer3D.h"
#include "ui/battle/BattleCamera.h"
#include "ui/battle/BattleEffects.h"
#include "ui/battle/TextDamage.h"
#include "ui/battle/TextSkill.h"
#include "ui/battle/UIHpBar.h"
#include "ui/battle/UnitDisplay.h"
#include "ui/ObjectManager.h"
#include "ui/SoundService.h"
#include "ui/UIManager.h"

#include <algorithm>
#include <fmt/format.h>
#include <utility>

namespace lantern {

namespace {

constexpr float RoadFadeSeconds = 0.4f;
constexpr float DungeonFadeSeconds = 1;
// The next stretch of the road appears in this time, and the last one fades for twice as long.
constexpr float CrossFadeSeconds = 0.5f;
constexpr size_t MaxOwnNumbers = 3; // at a time; more hide the fight
constexpr size_t MaxPlainNumbers = 3;
constexpr size_t MaxNumbers = 5;
constexpr size_t MaxSkills = 2;
constexpr double SameSkillSeconds = 20;
constexpr double SameWordSeconds = 1; // a whole party may be immune

// Full bars aren't shown, because a row of them hides the fight.
bool IsHurt(const BattleUnit& unit)
{
    return unit.GetHpRatio() < 0.9;
}

float GetHpBarHeight(const BattleUnit& unit)
{
    return unit.GetKind() == UnitKind::CHAR ? 2.1f : 3.2f;
}

bool IsMonster(const BattleUnit& unit)
{
    return unit.GetSide() == TeamSide::ENEMY && unit.GetKind() == UnitKind::CHAR &&
           !GetBattleTypeInfo(unit.GetBattleType()).HasHeroEnemies();
}

// The text's id is that of the effect.
bool IsHealing(int textId)
{
    constexpr SkillEffectType healing[] = {SkillEffectType::BUFF_HEAL, SkillEffectType::BUFF_HEAL_DOT,
                                           SkillEffectType::ACTION_BLOODSUCKING};
    return std::ranges::find(healing, textId, ToInt<SkillEffectType>) != std::end(healing);
}

// Each time the party returns to a map it has other weather and another town, and every second time it is mirrored.
BattleMapVariant GetRoadVariant(std::int64_t stage)
{
    constexpr int differentRounds = 10;
    const int stretch = RoadStages::GetMapStretch(stage);
    const auto round = static_cast<int>(stage / RoadStages::StagesPerCycle % differentRounds);
    return {.stretch = stretch, .weatherStretch = stretch + round, .town = round, .isMirrored = round % 2 == 1};
}

// Texts that aren't shown: small damage to the party, healing of units that are hardly hurt, and everything but damage
// on monsters.
bool IsNegligible(const DamageText& text)
{
    constexpr double minShare = 0.02; // of its HP
    if (IsMonster(text.unit))
        return text.textId > 0 || (text.type != DamageTextType::ATTACK && text.type != DamageTextType::CRI);
    if (IsHealing(text.textId) && !IsHurt(text.unit))
        return true;
    return text.unit.GetSide() == TeamSide::PLAYER && text.amount &&
           *text.amount < minShare * text.unit.GetStat(StatType::HP);
}

} // namespace

void BattleDisplay::OnCreate()
{
    SceneObject& object = GetObject();
    m_camera = &object.AddChild("Camera").AddComponent<BattleCamera>();
    m_effects = &FindChild(object, "Effect").AddComponent<BattleEffects>();
    object.AddComponent<Renderer3D>().SetCamera(*m_camera->GetObject().GetComponent<Camera>());
    BattleModeManager::Get().SetObserver(this);
}

void BattleDisplay::OnDestroy()
{
    BattleModeManager::Get().SetObserver(nullptr);
}

Vec3 BattleDisplay::GetDisplayPosition(const BattleUnit& unit) const
{
    return unit.GetPosition(BattleModeManager::Get().GetStepFraction()) + m_spacing.GetDisplayOffset(unit);
}

Vec2 BattleDisplay::GetCanvasPosition(const BattleUnit& unit, float height) const
{
    const float drawn = m_spacing.GetSize(unit) / unit.GetScale();
    return m_camera->GetView().Project(GetDisplayPosition(unit) + Vec3{0, height * drawn, 0}).position;
}

// Models face the camera, so a hero's bar is positioned on the canvas, above the projected feet.
Vec2 BattleDisplay::GetHpBarPosition(const BattleUnit& unit) const
{
    const float height = GetHpBarHeight(unit);
    if (unit.GetKind() != UnitKind::CHAR || IsMonster(unit))
        return GetCanvasPosition(unit, height);
    const CameraView::Point feet = m_camera->GetView().Project(GetDisplayPosition(unit));
    return feet.position + Vec2{0, height * feet.scale * m_spacing.GetSize(unit)};
}

std::vector<Box> BattleDisplay::GetFaces() const
{
    constexpr Box face{{-0.4f, 0.75f}, {0.8f, 0.7f}}; // of a drawing, from its feet
    std::vector<Box> faces;
    BattleModeManager& battle = BattleModeManager::Get();
    for (const TeamSide side : EnumMembers<TeamSide>())
        for (const BattleUnit& unit : battle.GetTeam(side)) {
            if (!unit.IsFighting() || unit.GetKind() != UnitKind::CHAR || IsMonster(unit))
                continue;
            const CameraView::Point feet = m_camera->GetView().Project(GetDisplayPosition(unit));
            const float size = feet.scale * m_spacing.GetSize(unit);
            faces.push_back({feet.position + face.corner * size, face.size * size});
        }
    return faces;
}

// --- each frame ---

void BattleDisplay::OnLateUpdate()
{
    BattleModeManager& battle = BattleModeManager::Get();
    const bool bJump = std::exchange(m_bJump, false);
    m_spacing.Arrange(battle, static_cast<float>(Clock::Get().GetDelta()), bJump);
    m_camera->Follow(battle, m_spacing.GetBounds(), bJump);
    for (const TeamSide side : EnumMembers<TeamSide>())
        ShowTeam(battle.GetTeam(side));
}

void BattleDisplay::ShowTeam(BattleTeam& team)
{
    UIHpBar::ShownBuffs shownBuffs;
    for (const BattleUnit& unit : team) {
        const Fighter& fighter = FindFighter(unit);
        fighter.display->SetDimming(m_spacing.IsCrowded() || IsMonster(unit), m_spacing.HidesBoss(unit));
        fighter.display->Show(unit, GetDisplayPosition(unit), m_spacing.GetSize(unit));
        fighter.display->ShowMarkers(unit, m_spacing);
        ShowHpBar(unit, *fighter.hpBar, shownBuffs);
        if (!m_spacing.IsCrowded())
            shownBuffs.clear(); // enough room for the same buff on each unit
    }
    UnitDisplay*& pet = m_pets[&team];
    if (!pet)
        pet = &FindChild(GetObject(), "Lobby").AddChild("Pet").AddComponent<UnitDisplay>();
    const Vec3 position = team.GetPet().GetPosition(BattleModeManager::Get().GetStepFraction());
    pet->Show(team.GetPet(), position + m_spacing.GetDisplayOffset(team.GetPet()), m_spacing.GetPetSize());
}

void BattleDisplay::ShowHpBar(const BattleUnit& unit, UIHpBar& bar, UIHpBar::ShownBuffs& shownBuffs)
{
    constexpr float minIconSize = 0.8f; // smaller icons can't be read
    SceneObject& object = bar.GetObject();
    object.SetActive(unit.IsFighting() && UIHpBar::IsAbove(unit) && (!IsMonster(unit) || IsTargeted(unit)));
    if (!object.IsActiveSelf())
        return;
    const float size = std::min(m_spacing.GetSize(unit), 1.0f);
    const float icons = std::max(size, minIconSize);
    object.SetPosition(GetHpBarPosition(unit));
    object.SetScale(icons);
    bar.ShowGauge(IsHurt(unit), size / icons);
    bar.Show(unit, shownBuffs);
}

// Whether an opponent has chosen it as target.
bool BattleDisplay::IsTargeted(const BattleUnit& unit) const
{
    return std::ranges::any_of(unit.GetTeam().GetOpponent(), [&unit](const BattleUnit& hero) {
        return hero.IsFighting() && hero.GetTarget() == &unit;
    });
}

BattleDisplay::Fighter& BattleDisplay::FindFighter(const BattleUnit& unit)
{
    const auto found = m_fighters.find(&unit);
    if (found != m_fighters.end())
        return found->second;
    const std::string name = fmt::format("{} {}", EnumName(unit.GetSide()), unit.GetIndex() + 1);
    SceneObject& object = FindChild(GetObject(), "Lobby").AddChild(name);
    auto& bar = Layouts::Get()
                    .Create("Battle/UIHpBar", FindChild(UIManager::Instance().GetTfUIEffect(), "HpBars"))
                    .AddComponent<UIHpBar>();
    if (unit.GetSide() == TeamSide::ENEMY)
        bar.SetEnemy();
    return m_fighters[&unit] = {&object.AddComponent<UnitDisplay>(), &bar};
}

// --- events of units ---

void BattleDisplay::OnUnitAppeared(const BattleUnit& unit)
{
    FindFighter(unit).display->Appear(unit.GetKind() == UnitKind::STAGE_BOSS);
    m_bJump = m_bJump || unit.GetSide() == TeamSide::PLAYER; // the party has a new position
}

void BattleDisplay::OnDamageText(const DamageText& text)
{
    if (!IsActive() || !GameOptions::Instance().GetShowDamage() || IsNegligible(text))
        return;
    if (!text.amount && WasTextShown(text.textId, SameWordSeconds))
        return;
    Fighter& fighter = FindFighter(text.unit);
    if (fighter.lastText && fighter.lastText->Add(text))
        return;
    fighter.lastText = text.unit.GetSide() == TeamSide::PLAYER
                           ? AddFloatingText<TextDamage>("OwnNumbers", MaxOwnNumbers)
                       : text.type == DamageTextType::CRI ? AddFloatingText<TextDamage>("Numbers", MaxNumbers)
                                                          : AddFloatingText<TextDamage>("Numbers", MaxPlainNumbers);
    if (!fighter.lastText)
        return;
    fighter.lastText->Reset(text);
    m_textTimes[text.textId] = Clock::Get().GetTime();
}

bool BattleDisplay::WasTextShown(int textId, double seconds) const
{
    const auto last = m_textTimes.find(textId);
    return last != m_textTimes.end() && Clock::Get().GetTime() - last->second < seconds;
}

// Shows the names of skills of heroes and bosses, unless there are too many or the same one was shown recently.
void BattleDisplay::OnSkill(const BattleUnit& unit, int skillId)
{
    if (!IsActive() || !GameOptions::Instance().GetShowDamage() || IsMonster(unit) ||
        WasTextShown(skillId, SameSkillSeconds))
        return;
    if (auto* banner = AddFloatingText<TextSkill>("Skills", MaxSkills)) {
        banner->Reset(unit, skillId);
        m_textTimes[skillId] = Clock::Get().GetTime();
    }
}

void BattleDisplay::OnCameraShake(float weight)
{
    if (IsActive())
        m_camera->Shake(weight * GameOptions::Instance().GetShake());
}

// Null if the layer has reached its limit.
template <class T>
T* BattleDisplay::AddFloatingText(std::string_view layer, size_t limit)
{
    SceneObject& texts = FindChild(UIManager::Instance().GetTfUIEffect(), layer);
    if (texts.GetChildren().size() >= limit)
        return nullptr;
    T* text = ObjectManager::Instance().LoadUI<T>(GameConstants::ResPathUIBattle);
    if (text)
        text->GetObject().SetParent(texts);
    return text;
}

void BattleDisplay::OnEffect(const BattleUnit& unit, std::string_view name, const BattleUnit* actor)
{
    if (!IsActive())
        return;
    const bool bRight = actor ? actor->GetPosition().x < unit.GetPosition().x : unit.FacesRight();
    m_effects->ShowOnUnit(name, FindFighter(unit).display->GetObject(), bRight, actor && IsMonster(*actor));
    m_sounds.PlayEffect(name);
}

void BattleDisplay::OnAreaEffect(const SkillMarker& area, std::string_view name)
{
    if (!IsActive())
        return;
    SkillMarker displayed = area;
    displayed.position = m_spacing.ToDisplayPosition(area.position);
    m_effects->ShowOnArea(name, displayed);
    m_sounds.PlayEffect(name);
}

void BattleDisplay::OnProjectile(const BattleUnit& unit, const BattleUnit& target, std::string_view name)
{
    if (!IsActive())
        return;
    m_effects->ShowProjectile(name, GetDisplayPosition(unit), GetDisplayPosition(target));
    m_sounds.PlayEffect(name);
}

void BattleDisplay::OnSound(std::string_view name)
{
    m_sounds.Play(name);
}

void BattleDisplay::OnTapSound(std::string_view name)
{
    m_sounds.PlayAlways(name);
}

// --- events of the battle ---

void BattleDisplay::OnBattleChanged(BattleType type)
{
    m_bJump = true;
    m_effects->Clear();
    if (BattleModeManager::Get().IsInDungeon()) // the road is one long battle
        m_sounds.BeginBattle();
    LoadBattleMap(false);
    SoundService::Instance().PlaySound(GetBattleTypeInfo(type).music);
    UIManager& ui = UIManager::Instance();
    ui.OpenBehind([&] {
        ui.ShowScreenFadeDark(type == BattleType::LOBBY ? RoadFadeSeconds : DungeonFadeSeconds);
        if (m_nextObserver)
            m_nextObserver->OnBattleChanged(type);
    });
}

void BattleDisplay::LoadBattleMap(bool bCrossFade)
{
    const BattleModeManager& battle = BattleModeManager::Get();
    const BattleType type = battle.GetBattleType();
    const int fixed = GetBattleTypeInfo(type).map;
    const BattleStage stage = battle.GetHost().GetStage(type);
    const int number = fixed > 0 ? fixed : stage.map;
    const BattleMapVariant variant = battle.IsInDungeon() ? BattleMapVariant() : GetRoadVariant(stage.level);
    if (number == m_mapNumber && variant == m_mapVariant)
        return;
    if (bCrossFade && number != m_mapNumber)
        return; // another map is loaded when the screen is dark
    m_mapNumber = number;
    m_mapVariant = variant;
    SceneObject* last = m_map.Get();
    m_map = FindChild(GetObject(), "Map").AddChild(fmt::format("Map_{:02}", number));
    BuildBattleMap(*m_map, m_map->GetName(), variant);
    if (!last)
        return;
    if (!bCrossFade)
        return last->Destroy();
    m_map->SetOpacity(0);
    Tween::Fade(*m_map, 1, CrossFadeSeconds);
    Tween::Fade(*last, 0, 2 * CrossFadeSeconds, Ease::InCirc).OnDone([last] { last->Destroy(); });
}

void BattleDisplay::OnPartyChanged()
{
    if (m_nextObserver)
        m_nextObserver->OnPartyChanged();
}

void BattleDisplay::OnStageBossAppeared()
{
    m_bJump = true;
    if (m_nextObserver)
        m_nextObserver->OnStageBossAppeared();
}

void BattleDisplay::OnStageBossEnded(bool bClear)
{
    LoadBattleMap(true); // the next stretch of the road appears while the victory is shown
    if (m_nextObserver)
        m_nextObserver->OnStageBossEnded(bClear);
}

void BattleDisplay::OnReward(GoodsType goods, double amount)
{
    if (m_nextObserver)
        m_nextObserver->OnReward(goods, amount);
}

void BattleDisplay::OnBattleEnded(const BattleResult& result)
{
    if (m_nextObserver)
        m_nextObserver->OnBattleEnded(result);
}

} // namespace lantern
