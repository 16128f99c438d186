// Progress in the boss raid, and its dice: each roll costs raid coins and adds to a permanent stat bonus.
#pragma once

#include "core/constants/Growth.h"
#include "core/StatTypes.h"
#include "engine/async/Task.h"
#include "player/PlayerRecord.h"
#include "player/shared/DocumentFields.h"

#include <array>
#include <cstdint>
#include <vector>

namespace lantern {

class DrawTransaction;

class BossRaidDiceRoll : public PlayerRecord
{
public:
    using PlayerRecord::PlayerRecord;
    using Dice = std::array<int, GameConstants::BossRaidDiceCount>; // faces 1 to 6; 0 before the first roll

    void Init();

    int GetIndex() const { return m_index; } // stage, from 0
    void SetIndex(int index) { m_index = index; }
    std::int64_t GetEnemyStage() const;       // level of its enemies
    double GetStat() const { return m_stat; } // total bonus in per cent
    void SetStat(double stat) { m_stat = stat; }

    // Pays for a roll and makes it. Returns false without enough coins.
    Task<bool> RollAsync();
    const Dice& GetDice() const { return m_dice; }
    const std::vector<int>& GetMarkedDice() const { return m_markedDice; } // indexes of the dice in the combination
    BossRaidCombo GetCombo() const { return m_eCombo; }
    static double GetComboStat(BossRaidCombo combo); // bonus of a roll in per cent
    // Finds the best combination of these faces, and the indexes of its dice.
    static BossRaidCombo FindCombo(const Dice& dice, std::vector<int>& marked);

    bool CanRoll() const;
    bool HasTicket() const;
    bool NeedsDeck() const; // not all raid teams are filled
    bool HasNotice() const { return HasTicket() || NeedsDeck(); }

    void VisitFields(DocumentFields& document);

private:
    void Roll(DrawTransaction& draw);
    bool IsOpen() const;

    int m_index = 0;
    double m_stat = 0;
    Dice m_dice{};
    std::vector<int> m_markedDice;
    BossRaidCombo m_eCombo = BossRaidCombo::NONE;
};

} // namespace lantern
