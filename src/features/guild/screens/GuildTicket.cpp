/*
 * Reads the player's ticket balance for a guild battle and shows it beside a notification mark.
 */
#include "features/guild/screens/GuildTicket.h"

#include "core/GoodsTypes.h"
#include "features/guild/GuildMembership.h"
#include "player/PlayerData.h"
#include "player/PlayerProfile.h"
#include "ui/View.h"

#include <fmt/format.h>

namespace lantern {

namespace {

double GetTickets(BattleType type)
{
    // Any type other than GUILD_WAR reads the boss ticket.
    return Player().Profile().GetGoods(type == BattleType::GUILD_WAR ? GoodsType::GUILD_DUNGEON_WAR_TICKET
                                                                     : GoodsType::GUILD_DUNGEON_TICKET);
}

} // namespace

bool HasGuildTicket(BattleType type)
{
    return GetTickets(type) > 0;
}

void ShowGuildTicket(const View& view, BattleType type)
{
    view.SetText("Ticket/TextTicket", fmt::format("{}/1", GetTickets(type)));
    // A ticket alone doesn't light the mark: the player must be in a guild, too.
    view.SetShown("Ticket/Noti", Player().Guild().IsInGuild() && HasGuildTicket(type));
}

} // namespace lantern
