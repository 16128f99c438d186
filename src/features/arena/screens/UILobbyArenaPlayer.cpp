/*
 * Shows one side of a duel: Reset fills in name and tier once, and OnUpdate copies the team's
 * current health shares to the bars that OnCreate looked up.
 */
#include "features/arena/screens/UILobbyArenaPlayer.h"

#include "battle/BattleModeManager.h"
#include "features/arena/ArenaPlayer.h"
#include "player/PlayerData.h"
#include "ui/SpriteAtlasCache.h"

#include <fmt/format.h>

namespace lantern {

void UILobbyArenaPlayer::OnCreate()
{
    m_hp = &Find<Image>("TotalHp/Hp");
    m_shield = &Find<Image>("TotalHp/Shield");
}

void UILobbyArenaPlayer::Reset(TeamSide side)
{
    m_eSide = side;
    const ArenaPlayer player = GetArenaPlayer(Player(), BattleModeManager::Get().GetBattleType(), side);
    Find<Image>("Name/Rank").SetSprite(GetSprite(fmt::format("RankIcon_{}", player.tier)));
    SetText("Name/Lv", std::to_string(player.tier));
    SetText("Name/TextName", player.name);
}

void UILobbyArenaPlayer::OnUpdate()
{
    // No side is known before the first Reset.
    if (m_eSide == TeamSide::NONE)
        return;
    const BattleTeam::HpShares shares = BattleModeManager::Get().GetTeam(m_eSide).GetHpShares();
    m_hp->SetFill(static_cast<float>(shares.hp));
    // With hp at 0.6 and hpAndShield at 0.8, this bar reaches 0.2 past the health bar.
    m_shield->SetFill(static_cast<float>(shares.hpAndShield));
}

} // namespace lantern
