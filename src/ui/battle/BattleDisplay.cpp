#include "ui/battle/BattleDisplay.h"

#include "battle/BattleModeManager.h"
#include "battle/BattleTypeInfo.h"
#include "battle/RoadStages.h"
#include "battle/SkillCast.h"
#include "core/constants/Assets.h"
#include "core/GameOptions.h"
#include "engine/device/Clock.h"
#include "engine/motion/Tween.h"
#include "engine/world/WorldRenderer.h"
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
constexpr float StretchSeconds = 0.5f; // until the next stretch of the road is there; as long again, the last one goes
constexpr size_t MostOwnNumbers = 3;   // at a time; more hide the fight
constexpr size_t MostPlainNumbers = 3;
constexpr size_t MostNumbers = 5;
constexpr size_t MostSkills = 2;
constexpr double SameSkillSeconds = 20;
constexpr double SameWordSeconds = 1; // a whole party may be immune

// Single bosses have their bar in the lobby, and enemies of the touch dungeon need none.
bool HasOwnHpBar(const BattleUnit& unit)
{
    if (unit.GetBattleType() == BattleType::TOUCH_DUNGEON)
        return false;
    if (unit.GetKind() == UnitKind::STAGE_BOSS)
        return unit.GetVariant() == BossVariant::FLUE || unit.GetVariant() == BossVariant::TOLL;
    return !unit.IsScoreBoss();
}

// A full bar tells nothing, and a row of them hides the fight.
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

// Each time the party returns to a ground it has another sky and another town, and every second time it is mirrored.
BattleMapVariant FindRoadLook(std::int64_t stage)
{
    constexpr int differentRounds = 10;
    const int stretch = RoadStages::GetMapSection(stage);
    const auto round = static_cast<int>(stage / RoadStages::StagesPerCycle % differentRounds);
    return {.stretch = stretch, .air = stretch + round, .town = round, .isMirrored = round % 2 == 1};
}

// Texts that aren't shown: small damage to the party, healing of units that are hardly hurt, and on monsters everything
// but blows.
bool IsNegligible(const DamageText& text)
{
    constexpr double least = 0.02; // of its HP
    if (IsMonster(text.unit))
        return text.textId > 0 || (text.type != DamageTextType::ATTACK && text.type != DamageTextType::CRI);
    if (IsHealing(text.textId) && !IsHurt(text.unit))
        return true;
    return text.unit.GetSide() == TeamSide::PLAYER && text.amount &&
           *text.amount < least * text.unit.GetStat(StatType::HP);
}

} // namespace

void BattleDisplay::OnCreate()
{
    SceneObject& object = GetObject();
    m_camera = &object.AddChild("Camera").AddComponent<BattleCamera>();
    m_effects = &FindChild(object, "Effect").AddComponent<BattleEffects>();
    object.AddComponent<WorldRenderer>().SetCamera(*m_camera->GetObject().GetComponent<Camera>());
    BattleModeManager::Get().SetObserver(this);
}

void BattleDisplay::OnDestroy()
{
    BattleModeManager::Get().SetObserver(nullptr);
}

Vec3 BattleDisplay::FindSeenPlace(const BattleUnit& unit) const
{
    return unit.GetPosition(BattleModeManager::Get().GetStepFraction()) + m_spacing.GetDisplayOffset(unit);
}

Vec2 BattleDisplay::FindPlace(const BattleUnit& unit, float height) const
{
    const float drawn = m_spacing.GetSize(unit) / unit.GetScale();
    return m_camera->GetView().Project(FindSeenPlace(unit) + Vec3{0, height * drawn, 0}).place;
}

// Figures face the camera, so a hero's bar is placed in the plane of the picture.
Vec2 BattleDisplay::FindHpBarPlace(const BattleUnit& unit) const
{
    const float height = GetHpBarHeight(unit);
    if (unit.GetKind() != UnitKind::CHAR || IsMonster(unit))
        return FindPlace(unit, height);
    const CameraView::Point feet = m_camera->GetView().Project(FindSeenPlace(unit));
    return feet.place + Vec2{0, height * feet.scale * m_spacing.GetSize(unit)};
}

std::vector<Box> BattleDisplay::FindFaces() const
{
    constexpr Box face{{-0.4f, 0.75f}, {0.8f, 0.7f}}; // of a drawing, from its feet
    std::vector<Box> faces;
    BattleModeManager& battle = BattleModeManager::Get();
    for (const TeamSide side : EnumMembers<TeamSide>())
        for (const BattleUnit& unit : battle.GetTeam(side)) {
            if (!unit.IsFighting() || unit.GetKind() != UnitKind::CHAR || IsMonster(unit))
                continue;
            const CameraView::Point feet = m_camera->GetView().Project(FindSeenPlace(unit));
            const float size = feet.scale * m_spacing.GetSize(unit);
            faces.push_back({feet.place + face.corner * size, face.size * size});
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
    UIHpBar::ShownBuffs shown;
    for (const BattleUnit& unit : team) {
        const Fighter& fighter = FindFighter(unit);
        fighter.figure->SetDimming(m_spacing.IsCrowded() || IsMonster(unit), m_spacing.HidesBoss(unit));
        fighter.figure->Show(unit, FindSeenPlace(unit), m_spacing.GetSize(unit));
        fighter.figure->ShowMarkers(unit, m_spacing);
        ShowBar(unit, *fighter.hpBar, shown);
        if (!m_spacing.IsCrowded())
            shown.clear(); // there is room to show a buff on each unit
    }
    UnitDisplay*& pet = m_pets[&team];
    if (!pet)
        pet = &FindChild(GetObject(), "Lobby").AddChild("Pet").AddComponent<UnitDisplay>();
    const Vec3 place = team.GetPet().GetPosition(BattleModeManager::Get().GetStepFraction());
    pet->Show(team.GetPet(), place + m_spacing.GetDisplayOffset(team.GetPet()), m_spacing.GetPetSize());
}

void BattleDisplay::ShowBar(const BattleUnit& unit, UIHpBar& bar, UIHpBar::ShownBuffs& shown)
{
    constexpr float leastIcons = 0.8f; // smaller icons can't be read
    SceneObject& object = bar.GetObject();
    object.SetActive(unit.IsFighting() && HasOwnHpBar(unit) && (!IsMonster(unit) || IsFought(unit)));
    if (!object.IsActiveSelf())
        return;
    const float size = std::min(m_spacing.GetSize(unit), 1.0f);
    const float icons = std::max(size, leastIcons);
    object.SetPosition(FindHpBarPlace(unit));
    object.SetScale(icons);
    bar.ShowGauge(IsHurt(unit), size / icons);
    bar.Show(unit, shown);
}

// Whether an opponent has chosen it as target.
bool BattleDisplay::IsFought(const BattleUnit& unit) const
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
    SceneObject& figure = FindChild(GetObject(), "Lobby").AddChild(name);
    auto& bar = Layouts::Get()
                    .Create("Battle/UIHpBar", FindChild(UIManager::Instance().GetTfUIEffect(), "HpBars"))
                    .AddComponent<UIHpBar>();
    if (unit.GetSide() == TeamSide::ENEMY)
        bar.SetFoe();
    return m_fighters[&unit] = {&figure.AddComponent<UnitDisplay>(), &bar};
}

// --- what happens once ---

void BattleDisplay::OnUnitAppeared(const BattleUnit& unit)
{
    FindFighter(unit).figure->Appear(unit.GetKind() == UnitKind::STAGE_BOSS);
    m_bJump = m_bJump || unit.GetSide() == TeamSide::PLAYER; // the party stands elsewhere
}

void BattleDisplay::OnDamageText(const DamageText& text)
{
    if (!IsActive() || !GameOptions::Instance().GetShowDamage() || IsNegligible(text))
        return;
    if (!text.amount && WasReadWithin(SameWordSeconds, text.textId))
        return;
    Fighter& fighter = FindFighter(text.unit);
    if (fighter.text && fighter.text->Join(text))
        return;
    fighter.text = text.unit.GetSide() == TeamSide::PLAYER ? AddFloatingText<TextDamage>("OwnNumbers", MostOwnNumbers)
                   : text.type == DamageTextType::CRI      ? AddFloatingText<TextDamage>("Numbers", MostNumbers)
                                                           : AddFloatingText<TextDamage>("Numbers", MostPlainNumbers);
    if (!fighter.text)
        return;
    fighter.text->Reset(text);
    m_readTimes[text.textId] = Clock::Get().GetTime();
}

bool BattleDisplay::WasReadWithin(double seconds, int textId) const
{
    const auto last = m_readTimes.find(textId);
    return last != m_readTimes.end() && Clock::Get().GetTime() - last->second < seconds;
}

// Shows the names of skills that heroes and bosses use, unless there are too many or it was shown a moment ago.
void BattleDisplay::OnSkill(const BattleUnit& unit, int skillId)
{
    if (!IsActive() || !GameOptions::Instance().GetShowDamage() || IsMonster(unit) ||
        WasReadWithin(SameSkillSeconds, skillId))
        return;
    if (auto* banner = AddFloatingText<TextSkill>("Skills", MostSkills)) {
        banner->Reset(unit, skillId);
        m_readTimes[skillId] = Clock::Get().GetTime();
    }
}

void BattleDisplay::OnCameraShake(float weight)
{
    if (IsActive())
        m_camera->Shake(weight * GameOptions::Instance().GetShake());
}

// A text on a layer of its kind; none when there are enough.
template <class T>
T* BattleDisplay::AddFloatingText(std::string_view layer, size_t most)
{
    SceneObject& texts = FindChild(UIManager::Instance().GetTfUIEffect(), layer);
    if (texts.GetChildren().size() >= most)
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
    m_effects->ShowOn(name, FindFighter(unit).figure->GetObject(), bRight, actor && IsMonster(*actor));
    m_sounds.PlayEffect(name);
}

void BattleDisplay::OnAreaEffect(const SkillMarker& area, std::string_view name)
{
    if (!IsActive())
        return;
    SkillMarker seen = area;
    seen.position = m_spacing.ToDisplayPosition(area.position);
    m_effects->ShowOver(name, seen);
    m_sounds.PlayEffect(name);
}

void BattleDisplay::OnProjectile(const BattleUnit& unit, const BattleUnit& target, std::string_view name)
{
    if (!IsActive())
        return;
    m_effects->ShowProjectile(name, FindSeenPlace(unit), FindSeenPlace(target));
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
    LoadBattleMap(false);
    SoundService::Instance().PlaySound(GetBattleTypeInfo(type).music);
    UIManager& ui = UIManager::Instance();
    ui.OpenBehind([&] {
        ui.ShowScreenFadeDark(type == BattleType::LOBBY ? RoadFadeSeconds : DungeonFadeSeconds);
        if (m_listener)
            m_listener->OnBattleChanged(type);
    });
}

void BattleDisplay::LoadBattleMap(bool bSoftly)
{
    const BattleModeManager& battle = BattleModeManager::Get();
    const BattleType type = battle.GetBattleType();
    const int fixed = GetBattleTypeInfo(type).map;
    const BattleStage stage = battle.GetHost().GetStage(type);
    const int number = fixed > 0 ? fixed : stage.map;
    const BattleMapVariant variant = battle.IsInDungeon() ? BattleMapVariant() : FindRoadLook(stage.level);
    if (number == m_mapNumber && variant == m_mapVariant)
        return;
    if (bSoftly && number != m_mapNumber)
        return; // another ground waits until the screen is dark
    m_mapNumber = number;
    m_mapVariant = variant;
    SceneObject* last = m_map.Get();
    m_map = FindChild(GetObject(), "Map").AddChild(fmt::format("Map_{:02}", number));
    BuildBattleMap(*m_map, m_map->GetName(), variant);
    if (!last)
        return;
    if (!bSoftly)
        return last->Destroy();
    m_map->SetOpacity(0);
    Tween::Fade(*m_map, 1, StretchSeconds);
    Tween::Fade(*last, 0, 2 * StretchSeconds, Ease::InCirc).OnDone([last] { last->Destroy(); });
}

void BattleDisplay::OnPartyChanged()
{
    if (m_listener)
        m_listener->OnPartyChanged();
}

void BattleDisplay::OnStageBossAppeared()
{
    m_bJump = true;
    if (m_listener)
        m_listener->OnStageBossAppeared();
}

void BattleDisplay::OnStageBossEnded(bool bClear)
{
    LoadBattleMap(true); // the road goes on while the victory is told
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
