#include "battle/UnitActiveBuffs.h"

#include "battle/BattleContext.h"
#include "battle/BattleObserver.h"
#include "battle/BattleUnit.h"
#include "battle/SkillEffectInfo.h"
#include "core/TextId.h"

#include <algorithm>
#include <cmath>

namespace lantern {

namespace {
constexpr double TowerBossDotFactor = 0.25; // their full damage over time would defeat any party
} // namespace

int BuffInstance::GetSkillId() const
{
    return row->GetId();
}

void UnitActiveBuffs::AddBuff(BattleUnit& caster, const SkillRow& row, double value, bool bStack)
{
    if (m_owner.IsDead())
        return;
    const SkillEffectType type = row.GetSkillType();
    if (IsImmune(row)) {
        m_owner.GetObserver().OnDamageText({.unit = m_owner, .textId = ToInt(TextId::Immune)});
        return;
    }
    if (type == SkillEffectType::ACTION_STUN && HasBuff(type))
        return;
    if (!bStack) {
        const auto old = std::ranges::find_if(m_buffs, [&](const BuffInstance& buff) {
            return buff.type == type && buff.casterCharId == caster.GetCharId();
        });
        if (old != m_buffs.end())
            RemoveAt(old - m_buffs.begin());
    }

    m_buffs.push_back({.caster = &caster,
                       .casterCharId = caster.GetCharId(),
                       .row = &row,
                       .type = type,
                       .category = row.GetBuffCategory(),
                       .value = value,
                       .remainingTime = row.GetBuffTime(),
                       .totalTime = row.GetBuffTime(),
                       .id = ++m_lastId});
    UpdateSum(type);
    const BuffRule rule = GetSkillEffectInfo(type).rule;
    if (rule == BuffRule::Shield)
        m_owner.SetShield(value);
    else if (rule == BuffRule::ShieldCount)
        m_owner.SetShieldCount(value);
    else if (rule == BuffRule::Stun)
        m_owner.SetState(AnimState::STUN);
}

bool UnitActiveBuffs::IsImmune(const SkillRow& row) const
{
    using enum SkillEffectType;
    const SkillEffectType type = row.GetSkillType();
    const bool bBoss = m_owner.GetKind() != UnitKind::CHAR;
    if (row.GetBuffCategory() == BuffCategory::DEBUFF && HasBuff(BUFF_IMMUNE))
        return true;
    if (type == ACTION_STUN)
        return m_owner.IsScoreBoss() || HasBuff(BUFF_IMMUNE_STUN);
    if (type == ACTION_STUN_NOBOSS)
        return bBoss || HasBuff(BUFF_IMMUNE_STUN);
    return type == ACTION_SILENCE && bBoss;
}

void UnitActiveBuffs::RemoveBuff(SkillEffectType type)
{
    for (std::size_t index = m_buffs.size(); HasBuff(type) && index-- > 0;)
        if (m_buffs[index].type == type)
            RemoveAt(index);
}

int UnitActiveBuffs::RemoveByCategory(int count, BuffCategory category)
{
    for (int removed = 0; removed < count; ++removed) {
        const auto buff = std::ranges::find(m_buffs, category, &BuffInstance::category);
        if (buff == m_buffs.end())
            return removed;
        RemoveAt(buff - m_buffs.begin());
    }
    return count;
}

void UnitActiveBuffs::ClearBuffs()
{
    while (!m_buffs.empty())
        RemoveAt(m_buffs.size() - 1);
}

void UnitActiveBuffs::RemoveAt(std::size_t index)
{
    const SkillEffectType type = m_buffs[index].type;
    m_buffs.erase(m_buffs.begin() + index);
    UpdateSum(type);
    const BuffRule rule = GetSkillEffectInfo(type).rule;
    if (rule == BuffRule::Shield)
        m_owner.SetShield(0);
    else if (rule == BuffRule::ShieldCount)
        m_owner.SetShieldCount(0);
    else if (rule == BuffRule::Stun)
        m_owner.SetState(AnimState::IDLE); // SetState keeps STUN during another stun
}

// Recalculates the sum, so that rounding errors don't accumulate.
void UnitActiveBuffs::UpdateSum(SkillEffectType type)
{
    const std::size_t index = GetDenseIndex(type);
    m_sums[index] = 0;
    m_counts[index] = 0;
    for (const BuffInstance& buff : m_buffs)
        if (buff.type == type) {
            m_sums[index] += buff.value;
            ++m_counts[index];
        }
}

int UnitActiveBuffs::CountByCategory(BuffCategory category) const
{
    return static_cast<int>(std::ranges::count(m_buffs, category, &BuffInstance::category));
}

// From the last to the first: the tick of a buff may remove others, or kill the unit.
void UnitActiveBuffs::Tick()
{
    int nextId = m_lastId;
    for (std::size_t index = m_buffs.size(); index-- > 0;) {
        if (index >= m_buffs.size() || m_buffs[index].id > nextId)
            continue;
        BuffInstance& buff = m_buffs[index];
        nextId = buff.id - 1;
        buff.remainingTime -= BattleContext::StepSeconds;
        if (buff.remainingTime <= 0) {
            RemoveAt(index);
            continue;
        }
        buff.tickTimer += BattleContext::StepSeconds;
        if (buff.tickTimer >= 1) {
            buff.tickTimer -= 1;
            ApplyTick(BuffInstance(buff));
        }
    }
}

void UnitActiveBuffs::ApplyTick(const BuffInstance& buff)
{
    const double hpShare = std::round(m_owner.GetStat(StatType::HP) * buff.value * 0.01);
    switch (GetSkillEffectInfo(buff.type).rule) {
    case BuffRule::Heal:
        m_owner.ChangeHp(hpShare);
        m_owner.GetObserver().OnEffect(m_owner, "HealDot");
        m_owner.GetObserver().OnDamageText({.unit = m_owner,
                                            .textId = ToInt(buff.type),
                                            .amount = hpShare,
                                            .color = DamageTextColor::BLUE,
                                            .type = DamageTextType::ATTACK,
                                            .actor = &m_owner});
        return;
    case BuffRule::OwnHpDot:
        return DealTickDamage(buff, hpShare);
    case BuffRule::CasterAttackDot: {
        if (buff.caster->GetCharId() <= 0)
            return;
        const double damage = std::round(buff.caster->GetStat(StatType::ATTACK) * buff.value * 0.01);
        return DealTickDamage(buff, buff.caster->GetKind() == UnitKind::TOWER_CHAR_BOSS ? damage * TowerBossDotFactor
                                                                                        : damage);
    }
    default:
        return;
    }
}

void UnitActiveBuffs::DealTickDamage(const BuffInstance& buff, double amount)
{
    if (buff.caster->GetCharId() > 0)
        buff.caster->AddTotalDamage(amount);
    m_owner.ChangeHp(-amount);
    m_owner.GetObserver().OnDamageText({.unit = m_owner,
                                        .textId = ToInt(buff.type),
                                        .amount = amount,
                                        .color = DamageTextColor::RED,
                                        .type = DamageTextType::ATTACK,
                                        .actor = &m_owner});
}

} // namespace lantern
