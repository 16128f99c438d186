// The active buffs and debuffs of a unit, including damage over time (DoT), in the order of their application.
#pragma once

#include "core/BattleTypes.h"
#include "core/DenseEnumIndex.h"

#include <array>
#include <span>
#include <vector>

namespace lantern {

class BattleUnit;
class SkillRow;

struct BuffInstance
{
    BattleUnit* caster = nullptr;
    int casterCharId = 0;          // the next buff of the same character replaces this one
    const SkillRow* row = nullptr; // of the skill effect
    SkillEffectType type = SkillEffectType::NONE;
    BuffCategory category = BuffCategory::NONE;
    double value = 0;
    float remainingTime = 0;
    float totalTime = 0;
    float tickTimer = 1; // 1: the first tick is immediate
    int id = 0;          // unique for the unit

    int GetSkillId() const;
};

class UnitActiveBuffs
{
public:
    explicit UnitActiveBuffs(BattleUnit& owner) : m_owner(owner) { m_buffs.reserve(ReservedCount); }

    // Has no effect on dead and immune units. Replaces a buff of the same type from the same character, unless
    // `bStack`.
    void AddBuff(BattleUnit& caster, const SkillRow& row, double value, bool bStack = false);
    void RemoveBuff(SkillEffectType type);
    int RemoveByCategory(int count, BuffCategory category); // the oldest first; returns the number of removed buffs
    void ClearBuffs();
    void Tick();

    std::span<const BuffInstance> GetBuffs() const { return m_buffs; }
    bool HasBuff(SkillEffectType type) const { return m_counts[GetDenseIndex(type)] > 0; }
    double SumBuffValue(SkillEffectType type) const { return m_sums[GetDenseIndex(type)]; }
    int CountByCategory(BuffCategory category) const;

private:
    static constexpr int ReservedCount = 32; // avoids allocations during a battle

    bool IsImmune(const SkillRow& row) const;
    void RemoveAt(std::size_t index);
    void UpdateSum(SkillEffectType type);
    void ApplyTick(const BuffInstance& buff);
    void DealTickDamage(const BuffInstance& buff, double amount);

    BattleUnit& m_owner;
    std::vector<BuffInstance> m_buffs;
    std::array<int, DenseIndexCount<SkillEffectType>> m_counts{};
    std::array<double, DenseIndexCount<SkillEffectType>> m_sums{};
    int m_lastId = 0;
};

} // namespace lantern
