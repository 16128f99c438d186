/*
 * Simulates one unit from set-up to death. Init loads the table data that other methods
 * dereference, SetStats gives the unit its HP, and Spawn puts it on the field. Each Tick lets a
 * living unit regenerate and act, then advances buffs, animation, cooldowns and the cast. Damage,
 * regeneration and Kill go through ChangeHp, which starts the death animation once HP runs out;
 * UpdateDeath follows that animation and reports its end to the battle.
 */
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
constexpr float RegenerationInterval = 0.1f;
constexpr double MaxDebuff = 30;  // cap for the sum of debuffs, in per cent
constexpr double Percent = 0.01f; // in single precision, like all values of buffs
constexpr float DeathEffectProgress = 0.9f;
constexpr float HeroDeathProgress = 0.99f;
constexpr int TrainerDamageClipCount = 5;

// Keeps scores and damage finite.
double Clamp(double amount)
{
    constexpr double limit = std::numeric_limits<double>::max();
    // std::clamp would hand NaN back unchanged, because comparisons with NaN are false, so NaN
    // needs a test of its own. Infinity becomes the largest double.
    return std::isnan(amount) ? 0 : std::clamp(amount, -limit, limit);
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
    m_regenerationTimer = 0;
    m_totalDamage = 0;
    m_deathStep = 0;
    m_buffs.ClearBuffs();
    m_ai.Reset();
    m_cast.End();
    m_animator.Reset(*m_model);

    // Slots without a skill are left out and later ones move up. GetSkill and TryLastStand go by
    // positions in this list.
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
    // A unit with 50 of 200 HP has 100 after its maximum rises to 400, and a dead one stays at 0.
    // Without an old maximum there is no ratio, so HP starts full.
    const double ratio = bFullHp || oldMaximum <= 0 ? 1 : m_hp / oldMaximum;
    m_stats = stats;
    m_hp = ratio * stats[StatType::HP];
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

void BattleUnit::LookAt(const Vec3& position)
{
    const Vec3 delta{position.x - m_position.x, 0, position.z - m_position.z};
    const float distance = delta.Length();
    if (distance > 0)
        m_forward = delta * (1 / distance);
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
    m_cast.End();
}

// Hit test against the billboard of the unit, which faces the camera at 45 degrees.
bool BattleUnit::IsTouchedBy(const BattleContext::Ray& ray) const
{
    constexpr float slope = 0.70710678f;
    constexpr Vec3 view{0, -slope, slope};
    constexpr Vec3 up{0, slope, slope};
    const float approach = Dot(ray.direction, view);
    if (approach <= 0)
        return false;
    const Vec3 start = ray.origin - m_position;
    // Moves along the ray until the offset has no part along view left, which is where the ray
    // meets the plane of the billboard.
    const Vec3 point = start - ray.direction * (Dot(start, view) / approach);
    const float height = Dot(point, up);
    return std::abs(point.x) <= m_model->width * m_scale / 2 && height >= 0 && height <= m_model->height * m_scale;
}

void BattleUnit::Tick()
{
    // Must come before the AI can move the unit, or drawing would have no earlier position to
    // interpolate from.
    m_lastPosition = m_position;
    if (m_bReloadModel && GetState() == AnimState::IDLE) {
        m_bReloadModel = false;
        m_model = &GetModelInfo(GetModelName());
        GetObserver().OnUnitAppeared(*this);
    }
    // A held battle stops only regeneration and AI. The rest goes on, for dead units too, since
    // UpdateState has to carry their death animation to its end.
    if (!IsDead() && !GetBattle().IsBattleHeld()) {
        RegenerateHp();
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

void BattleUnit::ChangeHp(double amount, bool bFinal, bool bIgnoreLastStand)
{
    // Ensures that a death is handled once and that healing can't wake the dead; Revive sets HP
    // directly instead.
    if (IsDead())
        return;
    amount = Clamp(amount);
    if (bFinal)
        RemoveShield(m_shieldCount, SkillEffectType::BUFF_SHIELD_COUNT);
    amount = AbsorbDamage(amount, m_shieldCount, SkillEffectType::BUFF_SHIELD_COUNT);
    m_shieldCount = std::trunc(m_shieldCount);
    amount = AbsorbDamage(amount, m_shield, SkillEffectType::BUFF_SHIELD);
    // Counts what got past the shields, including damage beyond the remaining HP. Healing lowers
    // the score.
    if (m_eKind == UnitKind::WORLD_BOSS || m_eKind == UnitKind::TRAINING_BOSS)
        GetBattle().AddScore(-std::round(amount));

    const double hp = m_hp + amount;
    if (hp > 0) {
        m_hp = std::min(hp, GetStat(StatType::HP));
        return;
    }
    // TryLastStand comes last in the condition because it may use up the cooldown of the skill.
    if (!bFinal && !bIgnoreLastStand && TryLastStand()) {
        m_hp = 1;
        return;
    }
    m_hp = 0;
    m_buffs.ClearBuffs();
    m_cast.End();
    m_deathStep = 0;
    m_animator.Play(AnimState::DIE);
    // A final death isn't reported here, but it plays the same animation, and UpdateDeath still
    // reports its end.
    if (!bFinal)
        GetBattle().OnUnitDie(*this);
}

void BattleUnit::RemoveShield(double& shield, SkillEffectType buff)
{
    shield = 0;
    m_buffs.RemoveBuff(buff);
}

// Returns the damage that the shield doesn't absorb.
double BattleUnit::AbsorbDamage(double amount, double& shield, SkillEffectType buff)
{
    if (amount >= 0 || shield <= 0)
        return amount;
    // With a shield of 100, an amount of -30 leaves 70 and returns 0, while -130 breaks the shield
    // and returns -30. At exactly -100 the shield breaks too, but nothing gets through.
    const double remaining = shield + amount;
    if (remaining > 0) {
        shield = remaining;
        return 0;
    }
    RemoveShield(shield, buff);
    return remaining;
}

// Last stand: a passive skill with a long cooldown that prevents the unit's death for some seconds.
bool BattleUnit::TryLastStand()
{
    // Silence stops the skill from starting, but a last stand that is already running still
    // protects, because the result depends on the buff alone.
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
    // More than HP and shields together can take. With 100 HP and a shield of 50 the amount is
    // -301: 251 get past the shield and HP runs out.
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

void BattleUnit::ResetPose()
{
    m_animator.Reset(*m_model);
    SetState(AnimState::IDLE);
}

void BattleUnit::RegenerateHp()
{
    m_regenerationTimer += BattleContext::StepSeconds;
    if (m_regenerationTimer <= RegenerationInterval)
        return;
    m_regenerationTimer = 0;
    ChangeHp(GetStat(StatType::HP_RECOVER) * 0.1);
}

double BattleUnit::GetHpRatio() const
{
    const double maximum = GetStat(StatType::HP);
    return maximum > 0 ? m_hp / maximum : 0;
}

// The two rates add and subtract buffs as points: 20 + 10 - 5 = 25. Other stats scale in turn: 200
// with a raise of 50 and debuffs of 45, capped to 30, becomes about 300 and then 210.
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

// --- actions ---

void BattleUnit::SetState(AnimState state)
{
    // A skill or hit that ends during a stun thus leads to STUN, as UpdateState asks for IDLE.
    if (state == AnimState::IDLE && IsStunned())
        state = AnimState::STUN;
    // The cast starts only if the animator accepts the state, so a refused change doesn't trigger
    // the skill.
    if (m_animator.Play(state, PickClipVariant(state)) && IsSkillState(state))
        m_cast.Start(state);
}

const UnitSkillSlot& BattleUnit::GetSkill(AnimState state) const
{
    return m_skills[ToInt(state) - ToInt(AnimState::SKILL1)];
}

int BattleUnit::PickClipVariant(AnimState state) const
{
    const bool bVaries = state == AnimState::DAMAGE && m_eKind == UnitKind::TRAINING_BOSS;
    return bVaries ? GetBattle().GetContext().cosmeticRandom.NextInt(1, TrainerDamageClipCount + 1) : 0;
}

bool BattleUnit::CanAct() const
{
    const AnimState state = GetState();
    // Relies on the order of AnimState: a state inserted before DAMAGE would let the unit act.
    return state <= AnimState::DAMAGE || state == AnimState::SKILL1;
}

void BattleUnit::UpdateState()
{
    m_animator.Tick();
    const AnimState state = GetState();
    if (state == AnimState::DIE)
        return UpdateDeath();
    // Skills end at the time given in their timing, not with their clip. States other than skills,
    // DAMAGE and DIE have no end here.
    const bool bOver = IsSkillState(state) ? m_animator.GetElapsed() >= GetSkill(state).GetTiming().endTime
                                           : state == AnimState::DAMAGE && m_animator.GetProgress() >= 1;
    if (bOver)
        SetState(AnimState::IDLE);
}

// Dead heroes stay on the field. Monsters despawn, and only then count as defeated and can be reused.
void BattleUnit::UpdateDeath()
{
    const bool bHero = GetSide() == TeamSide::PLAYER || GetBattleTypeInfo(m_eBattleType).IsDuel();
    const float progress = m_animator.GetProgress();
    // The step lets each stage run once, although progress can stay past its threshold for many
    // ticks.
    if (m_deathStep == 0 && progress >= (bHero ? HeroDeathProgress : DeathEffectProgress)) {
        m_deathStep = 1;
        if (bHero)
            GetBattle().OnDeathAnimationEnd(*this);
        else
            GetObserver().OnEffect(*this, "DieChar");
    } else if (m_deathStep == 1 && !bHero && progress >= 1) {
        // Set before the callback: should the battle reuse the unit there, Init resets the step to
        // 0, and a later write would undo that.
        m_deathStep = 2;
        Despawn();
        GetBattle().OnDeathAnimationEnd(*this);
    }
}

BattleUnit* BattleUnit::FindTarget()
{
    // A living target is kept even if it hides or another enemy comes closer.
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
    // Starts at 1 to spare the basic attack. A timer of 8 reduced by 3 seconds is set to 5.
    for (std::size_t index = 1; index < m_skills.size(); ++index)
        m_skills[index].SetTimer(m_skills[index].GetTimer() - seconds);
}

} // namespace lantern
