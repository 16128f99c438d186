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
constexpr double GentleBurn = 0.25; // bosses of the character tower would burn down any party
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
                       .number = ++m_lastNumber});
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
    for (std::size_t place = m_buffs.size(); HasBuff(type) && place-- > 0;)
        if (m_buffs[place].type == type)
            RemoveAt(place);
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
        m_owner.SetState(AnimState::IDLE); // which is STUN while another one lasts
}

// Computed from all buffs each time, so that rounding errors don't add up.
void UnitActiveBuffs::UpdateSum(SkillEffectType type)
{
    const std::size_t place = GetDenseIndex(type);
    m_sums[place] = 0;
    m_counts[place] = 0;
    for (const BuffInstance& buff : m_buffs)
        if (buff.type == type) {
            m_sums[place] += buff.value;
            ++m_counts[place];
        }
}

int UnitActiveBuffs::CountByCategory(BuffCategory category) const
{
    return static_cast<int>(std::ranges::count(m_buffs, category, &BuffInstance::category));
}

// From the last to the first. What a buff does may end others, or the unit.
void UnitActiveBuffs::Tick()
{
    int next = m_lastNumber;
    for (std::size_t place = m_buffs.size(); place-- > 0;) {
        if (place >= m_buffs.size() || m_buffs[place].number > next)
            continue;
        BuffInstance& buff = m_buffs[place];
        next = buff.number - 1;
        buff.remainingTime -= BattleContext::StepSeconds;
        if (buff.remainingTime <= 0) {
            RemoveAt(place);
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
    const double own = std::round(m_owner.GetStat(StatType::HP) * buff.value * 0.01);
    switch (GetSkillEffectInfo(buff.type).rule) {
    case BuffRule::Heal:
        m_owner.ChangeHp(own);
        m_owner.GetObserver().OnEffect(m_owner, "HealDot");
        m_owner.GetObserver().OnDamageText({.unit = m_owner,
                                            .textId = ToInt(buff.type),
                                            .amount = own,
                                            .color = DamageTextColor::BLUE,
                                            .type = DamageTextType::ATTACK,
                                            .actor = &m_owner});
        return;
    case BuffRule::OwnHpDot:
        return DealTickDamage(buff, own);
    case BuffRule::CasterAttackDot: {
        if (buff.caster->GetCharId() <= 0)
            return;
        const double burn = std::round(buff.caster->GetStat(StatType::ATTACK) * buff.value * 0.01);
        return DealTickDamage(buff, buff.caster->GetKind() == UnitKind::TOWER_CHAR_BOSS ? burn * GentleBurn : burn);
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
