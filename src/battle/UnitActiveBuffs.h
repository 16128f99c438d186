// The buffs on one unit, in the order in which they came.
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
    int casterCharId = 0;          // the same caster's next one takes its place
    const SkillRow* row = nullptr; // that made it
    SkillEffectType type = SkillEffectType::NONE;
    BuffCategory category = BuffCategory::NONE;
    double value = 0;
    float remainingTime = 0;
    float totalTime = 0;
    float tickTimer = 1; // a full second: what a buff does every second, it does at once for the first time
    int number = 0;      // tells this buff from every other of the unit

    int GetSkillId() const;
};

class UnitActiveBuffs
{
public:
    explicit UnitActiveBuffs(BattleUnit& owner) : m_owner(owner) { m_buffs.reserve(UsualCount); }

    // Nothing happens to the dead and the immune. A later buff of the same kind from the same character replaces the
    // earlier one, unless `bStack`.
    void AddBuff(BattleUnit& caster, const SkillRow& row, double value, bool bStack = false);
    void RemoveBuff(SkillEffectType type);
    int RemoveByCategory(int count, BuffCategory category); // the oldest first; how many there were
    void ClearBuffs();
    void Tick();

    std::span<const BuffInstance> GetBuffs() const { return m_buffs; }
    bool HasBuff(SkillEffectType type) const { return m_counts[GetDenseIndex(type)] > 0; }
    double SumBuffValue(SkillEffectType type) const { return m_sums[GetDenseIndex(type)]; }
    int CountByCategory(BuffCategory category) const;

private:
    static constexpr int UsualCount = 32; // reserved, to avoid allocations during a fight

    bool IsImmune(const SkillRow& row) const;
    void RemoveAt(std::size_t index);
    void UpdateSum(SkillEffectType type);
    void ApplyTick(const BuffInstance& buff);
    void DealTickDamage(const BuffInstance& buff, double amount);

    BattleUnit& m_owner;
    std::vector<BuffInstance> m_buffs;
    std::array<int, DenseIndexCount<SkillEffectType>> m_counts{};
    std::array<double, DenseIndexCount<SkillEffectType>> m_sums{};
    int m_lastNumber = 0;
};

} // namespace lantern
