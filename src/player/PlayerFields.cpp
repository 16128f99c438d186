#include "player/PlayerFields.h"

namespace lantern {

std::string GetNickName(const Document& player)
{
    return player.GetMap(PlayerField::Profile).Get<std::string>(PlayerField::NickName, "");
}

std::string GetGuildName(const Document& player)
{
    return player.GetMap(PlayerField::Guild).Get<std::string>(PlayerField::GuildName, "");
}

const Value* FindRating(const Document& player, BattleType arena)
{
    return player.GetMap(PlayerField::Dungeons).GetMap(EnumName(arena)).Find(PlayerField::FirstValue);
}

} // namespace lantern
