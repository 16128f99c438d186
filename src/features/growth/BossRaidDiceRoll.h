// The boss raid: the stage that the player has reached, and the dice that turn its coins into strength.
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
    double GetStat() const { return m_stat; } // per cent won so far
    void SetStat(double stat) { m_stat = stat; }

    // Pays for a roll and makes it; false without enough coins.
    Task<bool> RollAsync();
    const Dice& GetDice() const { return m_dice; }
    const std::vector<int>& GetMarkedDice() const { return m_markedDice; } // places of those that make the combination
    BossRaidCombo GetCombo() const { return m_eCombo; }
    static double GetComboStat(BossRaidCombo combo); // per cent that a roll gives
    // The best combination of these faces, and the places of the dice that make it.
    static BossRaidCombo FindCombo(const Dice& dice, std::vector<int>& marked);

    bool CanRoll() const;
    bool HasTicket() const;
    bool NeedsDeck() const;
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
