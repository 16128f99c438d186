#include "battle/BattleUnit.h"

#include "battle/BattleModeManager.h"
#include "battle/BattleObserver.h"
#include "battle/BattleTeam.h"
#include "battle/BattleTypeInfo.h"
#include "battle/ModelInfo.h"
#include "battle/SkillEffectInfo.h"
#include "tables/TableManager.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace lantern {

namespace {
constexpr float RecoverSeconds = 0.1f;
constexpr double MaxDebuff = 30;  // higher sums of debuffs count as this
constexpr double Percent = 0.01f; // single precision, like every number of a buff
constexpr float DeathEffectProgress = 0.9f;
constexpr float PartyDeathProgress = 0.99f;
constexpr int TrainerDamageClips = 5;

// Keeps scores and damage finite.
double Clamp(double amount)
{
    constexpr double most = std::numeric_limits<double>::max();
    return std::isnan(amount) ? 0 : std::clamp(amount, -most, most);
}

float Dot(const Vec3& one, const Vec3& other)
{
    return one.x * other.x + one.y * other.y + one.z * other.z;
}
} // namespace

BattleUnit::BattleUnit(BattleTeam& team, int index) : m_team(team), m_index(index) {}

// --- set-up ---

void BattleUnit::Init(int charId, int costumeId, UnitKind kind, BossVariant variant)
{
    m_charId = charId;
    m_costumeId = costumeId;
    m_eKind = kind;
    m_eVariant = variant;
    m_eBattleType = GetSide() == TeamSide::ENEMY ? GetBattle().GetBattleType() : BattleType::NONE;
    m_slot = 0;
    m_row = &Tables().GetCharacter(charId);
    m_model = &GetModelInfo(GetModelName());
    m_bReloadModel = false;

    m_target = nullptr;
    m_scale = 1;
    m_recoverTimer = 0;
    m_totalDamage = 0;
    m_deathStep = 0;
    m_buffs.ClearBuffs();
    m_ai.Reset();
    m_cast.End();
    m_animator.Reset(*m_model);

    m_skills.clear();
    for (const SkillSlotTiming& timing : m_row->GetSkillTimings())
        if (timing.skillId > 0)
            m_skills.emplace_back(timing);
}

const std::string& BattleUnit::GetModelName() const
{
    for (const CostumeRow& costume : Tables().GetCostumeRows().Find(m_charId))
        if (costume.GetId() == m_costumeId)
            return costume.GetModelName();
    return m_row->GetModelName();
}

void BattleUnit::SetStats(const StatBlock& stats, bool bFullHp)
{
    const double oldMaximum = m_stats[StatType::HP];
    const double share = bFullHp || oldMaximum <= 0 ? 1 : m_hp / oldMaximum;
    m_stats = stats;
    m_hp = share * stats[StatType::HP];
    if (bFullHp) {
        m_shield = 0;
        m_shieldCount = 0;
    }
}

void BattleUnit::Spawn(const Vec3& position, const Vec3& forward)
{
    JumpTo(position);
    m_forward = forward;
    m_bSpawned = true;
    GetObserver().OnUnitAppeared(*this);
}

void BattleUnit::LookAt(const Vec3& place)
{
    const Vec3 way{place.x - m_position.x, 0, place.z - m_position.z};
    const float distance = way.Length();
    if (distance > 0)
        m_forward = way * (1 / distance);
}

Vec3 BattleUnit::GetPosition(float fraction) const
{
    return m_lastPosition + (m_position - m_lastPosition) * fraction;
}

void BattleUnit::JumpTo(const Vec3& position)
{
    m_position = m_lastPosition = position;
}

void BattleUnit::Despawn()
{
    m_bSpawned = false;
    m_target = nullptr;
    m_cast.ClearMarkers();
}

// Units are flat pictures that face the camera, which looks down at 45 degrees.
bool BattleUnit::IsTouchedBy(const BattleContext::Ray& ray) const
{
    constexpr float slope = 0.70710678f;
    constexpr Vec3 view{0, -slope, slope};
    constexpr Vec3 up{0, slope, slope};
    const float approach = Dot(ray.direction, view);
    if (approach <= 0)
        return false;
    const Vec3 start = ray.origin - m_position;
    const Vec3 point = start - ray.direction * (Dot(start, view) / approach);
    const float height = Dot(point, up);
    return std::abs(point.x) <= m_model->width * m_scale / 2 && height >= 0 && height <= m_model->height * m_scale;
}

void BattleUnit::Tick()
{
    m_lastPosition = m_position;
    if (m_bReloadModel && GetState() == AnimState::IDLE) {
        m_bReloadModel = false;
        m_model = &GetModelInfo(GetModelName());
        GetObserver().OnUnitAppeared(*this);
    }
    if (!IsDead() && !GetBattle().IsBattleHeld()) {
        Recover();
        m_ai.Tick();
    }
    m_buffs.Tick();
    UpdateState();
    for (UnitSkillSlot& skill : m_skills)
        skill.Tick(BattleContext::StepSeconds);
    m_cast.Tick();
}

TeamSide BattleUnit::GetSide() const
{
    return m_team.GetSide();
}

BattleModeManager& BattleUnit::GetBattle() const
{
    return m_team.GetBattle();
}

BattleContext& BattleUnit::GetContext() const
{
    return GetBattle().GetContext();
}

BattleObserver& BattleUnit::GetObserver() const
{
    return GetBattle().GetObserver();
}

// --- health ---

void BattleUnit::ChangeHp(double amount, bool bFinal, bool bNoRescue)
{
    if (IsDead())
        return;
    amount = Clamp(amount);
    if (bFinal)
        DropShield(m_shieldCount, SkillEffectType::BUFF_SHIELD_COUNT);
    amount = Absorb(amount, m_shieldCount, SkillEffectType::BUFF_SHIELD_COUNT);
    m_shieldCount = std::trunc(m_shieldCount);
    amount = Absorb(amount, m_shield, SkillEffectType::BUFF_SHIELD);
    if (m_eKind == UnitKind::WORLD_BOSS || m_eKind == UnitKind::TRAINING_BOSS)
        GetBattle().AddScore(-std::round(amount));

    const double hp = m_hp + amount;
    if (hp > 0) {
        m_hp = std::min(hp, GetStat(StatType::HP));
        return;
    }
    if (!bFinal && !bNoRescue && IsRescued()) {
        m_hp = 1;
        return;
    }
    m_hp = 0;
    m_buffs.ClearBuffs();
    m_cast.End();
    m_deathStep = 0;
    m_animator.Play(AnimState::DIE);
    if (!bFinal)
        GetBattle().OnUnitDie(*this);
}

void BattleUnit::DropShield(double& shield, SkillEffectType buff)
{
    shield = 0;
    m_buffs.RemoveBuff(buff);
}

// What is left of the damage behind a shield.
double BattleUnit::Absorb(double amount, double& shield, SkillEffectType buff)
{
    if (amount >= 0 || shield <= 0)
        return amount;
    const double rest = shield + amount;
    if (rest > 0) {
        shield = rest;
        return 0;
    }
    DropShield(shield, buff);
    return rest;
}

// A last stand: some units survive a deadly blow for a while, once in a long time.
bool BattleUnit::IsRescued()
{
    if (m_skills.size() > 1 && !HasBuff(SkillEffectType::ACTION_SILENCE)) {
        UnitSkillSlot& skill = m_skills[1];
        const SkillRow& row = skill.GetFirstRow();
        if (row.GetSkillType() == SkillEffectType::PASSIVE_NO_DIE && skill.IsReady()) {
            skill.StartCooldown();
            m_buffs.AddBuff(*this, row, row.GetValue());
        }
    }
    return HasBuff(SkillEffectType::PASSIVE_NO_DIE);
}

void BattleUnit::Kill(bool bFinal)
{
    ChangeHp(-2 * (m_hp + m_shield + m_shieldCount) - 1, bFinal, true);
}

void BattleUnit::Revive()
{
    if (GetState() == AnimState::DIE)
        m_animator.Reset(*m_model);
    m_hp = GetStat(StatType::HP);
    m_cast.End();
    SetState(AnimState::IDLE);
}

void BattleUnit::Wake()
{
    m_animator.Reset(*m_model);
    SetState(AnimState::IDLE);
}

void BattleUnit::Recover()
{
    m_recoverTimer += BattleContext::StepSeconds;
    if (m_recoverTimer <= RecoverSeconds)
        return;
    m_recoverTimer = 0;
    ChangeHp(GetStat(StatType::HP_RECOVER) * 0.1);
}

double BattleUnit::GetHpRatio() const
{
    const double maximum = GetStat(StatType::HP);
    return maximum > 0 ? m_hp / maximum : 0;
}

double BattleUnit::GetStat(StatType stat) const
{
    const double value = m_stats[stat];
    const StatEffects& effects = GetStatEffects(stat);
    const double raise = m_buffs.SumBuffValue(effects.raise);
    const double lower = std::min(MaxDebuff, m_buffs.SumBuffValue(effects.lower));
    if (stat == StatType::CRI_RATE || stat == StatType::DAMAGE_REDUCTION)
        return std::max(0.0, value + raise - lower);
    const double raised = value + value * raise * Percent;
    return std::max(0.0, raised - raised * lower * Percent);
}

bool BattleUnit::IsStunned() const
{
    return HasBuff(SkillEffectType::ACTION_STUN) || HasBuff(SkillEffectType::ACTION_STUN_NOBOSS);
}

void BattleUnit::AddTotalDamage(double damage)
{
    if (GetBattle().IsDamageCounted())
        m_totalDamage = Clamp(m_totalDamage + damage);
}

// --- what it does ---

void BattleUnit::SetState(AnimState state)
{
    if (state == AnimState::IDLE && IsStunned())
        state = AnimState::STUN;
    const AnimState old = GetState();
    if (!m_animator.Play(state, PickClip(state)))
        return;
    if (IsSkillState(old))
        m_cast.ClearMarkers();
    if (IsSkillState(state))
        m_cast.Start(state);
}

const UnitSkillSlot& BattleUnit::GetSkill(AnimState state) const
{
    return m_skills[ToInt(state) - ToInt(AnimState::SKILL1)];
}

int BattleUnit::PickClip(AnimState state) const
{
    const bool bVaries = state == AnimState::DAMAGE && m_eKind == UnitKind::TRAINING_BOSS;
    return bVaries ? GetBattle().GetContext().cosmeticRandom.NextInt(1, TrainerDamageClips + 1) : 0;
}

bool BattleUnit::CanAct() const
{
    const AnimState state = GetState();
    return state <= AnimState::DAMAGE || state == AnimState::SKILL1;
}

void BattleUnit::UpdateState()
{
    m_animator.Tick();
    const AnimState state = GetState();
    if (state == AnimState::DIE)
        return UpdateDeath();
    const bool bOver = IsSkillState(state) ? m_animator.GetElapsed() >= GetSkill(state).GetTiming().endTime
                                           : state == AnimState::DAMAGE && m_animator.GetProgress() >= 1;
    if (bOver)
        SetState(AnimState::IDLE);
}

// Heroes stay where they fell. Monsters vanish, and only then they count as defeated and leave room for the next.
void BattleUnit::UpdateDeath()
{
    const bool bHero = GetSide() == TeamSide::PLAYER || GetBattleTypeInfo(m_eBattleType).IsDuel();
    const float progress = m_animator.GetProgress();
    if (m_deathStep == 0 && progress >= (bHero ? PartyDeathProgress : DeathEffectProgress)) {
        m_deathStep = 1;
        if (bHero)
            GetBattle().OnUnitFallen(*this);
        else
            GetObserver().OnEffect(*this, "DieChar");
    } else if (m_deathStep == 1 && !bHero && progress >= 1) {
        m_deathStep = 2;
        Despawn();
        GetBattle().OnUnitFallen(*this);
    }
}

BattleUnit* BattleUnit::FindTarget()
{
    if (m_target && !m_target->IsDead())
        return m_target;
    m_target = nullptr;
    if (!m_bSpawned)
        return nullptr;
    float nearest = std::numeric_limits<float>::max();
    for (BattleUnit& unit : GetBattle().GetTeam(GetSide() == TeamSide::PLAYER ? TeamSide::ENEMY : TeamSide::PLAYER)) {
        if (unit.IsDead() || !unit.IsSpawned() || unit.HasBuff(SkillEffectType::BUFF_HIDE))
            continue;
        const float distance = DistanceTo(unit);
        if (distance < nearest) {
            nearest = distance;
            m_target = &unit;
        }
    }
    return m_target;
}

void BattleUnit::ResetCooldowns()
{
    for (UnitSkillSlot& skill : m_skills)
        skill.SetTimer(0);
}

void BattleUnit::ReduceCooldowns(float seconds)
{
    for (std::size_t place = 1; place < m_skills.size(); ++place)
        m_skills[place].SetTimer(m_skills[place].GetTimer() - seconds);
}

} // namespace lantern
