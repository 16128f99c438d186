#include "features/characters/CharFameState.h"

#include "core/constants/Growth.h"
#include "features/characters/OwnedCharacter.h"

#include <array>

namespace lantern {

namespace {

// Each group of ten levels raises these twice.
constexpr std::array Cycle = {StatType::ATTACK, StatType::DEFENSE, StatType::HP, StatType::HP_RECOVER,
                              StatType::DAMAGE_MITIGATION};
constexpr int Step = GameConstants::FameLevelStep;

} // namespace

int CharFameState::GetMaxLevel() const
{
    return Step * m_owner.GetTranscend();
}

bool CharFameState::CanLevelUp() const
{
    return m_level % Step != 0 || m_level / Step < m_owner.GetTranscend();
}

int CharFameState::GetStepIndex() const
{
    return m_level / Step - (CanLevelUp() ? 0 : 1);
}

double CharFameState::GetLevelUpCost() const
{
    return m_level * 200.0 + 2000;
}

StatType CharFameState::GetRowStatType(int index)
{
    return index >= 0 && index < Step ? Cycle[index % Cycle.size()] : StatType::ATTACK;
}

double CharFameState::GetStatBonus(StatType type, int level) const
{
    if (level < 0)
        level = m_level;
    // The first time that a level raises a stat it gives 11 per cent, then 12 and so on.
    double bonus = 0;
    int raises = 0;
    for (int number = 0; number < level; ++number)
        if (GetRowStatType(number % Step) == type)
            bonus += ++raises + 10;
    return bonus;
}

} // namespace lantern
