#include "core/PlayerSettings.h"

namespace lantern {

PlayerSettings& PlayerSettings::Get()
{
    static PlayerSettings settings;
    return settings;
}

bool PlayerSettings::Select(std::string player)
{
    const bool bOther = std::exchange(m_player, std::move(player)) != m_player;
    // Earlier versions stored these for the whole device. The first player who signs in after the update keeps them.
    for (const char* name :
         {"OptionBuyCount", "OptionEventPlayAll", "OptionRoulettePlayAll", "OptionBossRaidPlayAll", "OptionArenaAuto",
          "OptionArenaGlobalAuto", "OptionTowerAuto", "OptionTowerCharAuto", "OptionAdventureAuto",
          "OptionEventDungeonAuto", "OptionBossRaidAuto", "GrowGold", "GrowLevel", "GrowWorldBoss", "GrowTotem",
          "GrowEmblem", "GrowSeal", "SummonTabID_Char", "SummonTabID_Pet"})
        Preferences::Get().Rename(name, GetKey(name));
    return bOther;
}

void PlayerSettings::Reset() const
{
    if (!m_player.empty())
        Preferences::Get().RemoveEndingWith(m_player);
}

} // namespace lantern
