#include "features/growth/BossRaidDiceRoll.h"

#include "core/constants/Growth.h"
#include "core/constants/UnlockStages.h"
#include "features/events/StoryProgress.h"
#include "player/CharDeck.h"
#include "player/PlayerData.h"
#include "player/PlayerHost.h"
#include "player/PlayerProfile.h"
#include "player/shared/Growth.h"

#include <algorithm>

namespace lantern {

void BossRaidDiceRoll::Init()
{
    m_index = 0;
    m_stat = 0;
    m_dice.fill(0);
    m_markedDice.clear();
    m_eCombo = BossRaidCombo::NONE;
}

std::int64_t BossRaidDiceRoll::GetEnemyStage() const
{
    return GetBossStage(m_index);
}

double BossRaidDiceRoll::GetComboStat(BossRaidCombo combo)
{
    constexpr double Step = 0.01;
    constexpr std::array Factors = {2, 3, 4, 5, 20, 25, 50, 100}; // by BossRaidCombo
    return Step * Factors.at(ToInt(combo));
}

BossRaidCombo BossRaidDiceRoll::FindCombo(const Dice& dice, std::vector<int>& marked)
{
    const auto count = [&dice](int face) { return std::ranges::count(dice, face); };
    std::array<std::ptrdiff_t, 6> counts{};
    for (int face = 1; face <= 6; ++face)
        counts[face - 1] = count(face);
    std::ranges::sort(counts, std::ranges::greater{});
    const auto [most, second] = std::pair(counts[0], counts[1]);
    const bool bStraight = most == 1 && (count(1) == 0 || count(6) == 0);

    BossRaidCombo combo = BossRaidCombo::NONE;
    if (most == 5)
        combo = BossRaidCombo::FIVE_OF_AKIND;
    else if (most == 4)
        combo = BossRaidCombo::FOUR_OF_AKIND;
    else if (most == 3)
        combo = second == 2 ? BossRaidCombo::FULL_HOUSE : BossRaidCombo::THREE_OF_AKIND;
    else if (most == 2)
        combo = second == 2 ? BossRaidCombo::TWO_PAIR : BossRaidCombo::ONE_PAIR;
    else if (bStraight)
        combo = BossRaidCombo::STRAIGHT;

    marked.clear();
    for (int index = 0; index < static_cast<int>(dice.size()); ++index)
        if (bStraight || count(dice[index]) > 1)
            marked.push_back(index);
    return combo;
}

void BossRaidDiceRoll::Roll(DrawTransaction& draw)
{
    for (int& face : m_dice)
        face = draw.random.NextInt(1, 7);
    m_eCombo = FindCombo(m_dice, m_markedDice);
    m_stat += GetComboStat(m_eCombo);
}

Task<bool> BossRaidDiceRoll::RollAsync()
{
    if (Player().Profile().GetGoods(GoodsType::BOSS_RAID_COIN) < GameConstants::BossRaidRollCost)
        co_return false;
    const bool bRolled = co_await Host().DrawAsync([this](DrawTransaction& draw) {
        Player().Profile().AddGoods(GoodsType::BOSS_RAID_COIN, -GameConstants::BossRaidRollCost);
        Roll(draw);
        return true;
    });
    Host().RecalcStats();
    Player().Story().AddProgress(StoryProgressType::BOSS_RAID_LEVELUP, 1);
    co_return bRolled;
}

bool BossRaidDiceRoll::IsOpen() const
{
    return Player().Profile().GetStageBest() >= GameConstants::BossRaidUnlockStage;
}

bool BossRaidDiceRoll::CanRoll() const
{
    return IsOpen() && Player().Profile().GetGoods(GoodsType::BOSS_RAID_COIN) >= GameConstants::BossRaidRollCost;
}

bool BossRaidDiceRoll::HasTicket() const
{
    return IsOpen() && Player().Profile().GetGoods(GoodsType::BOSS_RAID_TICKET) > 0;
}

bool BossRaidDiceRoll::NeedsDeck() const
{
    return IsOpen() && !Player().BossRaidDeck().AreAllDecksFilled();
}

void BossRaidDiceRoll::VisitFields(DocumentFields& document)
{
    document.Map("BossRaidData", [this](DocumentFields& fields) {
        fields.Optional("Index", m_index);
        fields.Optional("Stat", m_stat);
    });
}

} // namespace lantern
