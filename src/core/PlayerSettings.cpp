#include "core/PlayerSettings.h"

namespace lantern {

PlayerSettings& PlayerSettings::Get()
{
    static PlayerSettings settings;
    return settings;
}

bool PlayerSettings::Select(std::string player)
{
    return std::exchange(m_player, std::move(player)) != m_player;
}

void PlayerSettings::Reset() const
{
    if (!m_player.empty())
        Preferences::Get().RemoveEndingWith(m_player);
}

} // namespace lantern
