// Shared by the guild's screens: how they show a guild, its members, and how long ago something was.
#pragma once

#include "features/guild/GuildInfo.h"
#include "tables/TableManager.h"
#include "ui/View.h"

#include <string>
#include <string_view>

namespace lantern {

struct Sprite;

const Sprite* GetGuildMark(int index);
std::string GetGuildTitle(const GuildInfo& guild); // "Lv.7 Night Owls"
const std::string& GetJoinTypeText(GuildJoinType type);
std::string CountMembers(const GuildInfo& guild); // "8/9"

// Picture, level and name of a player on a row or a panel. Some show two players: `suffix` ends the names of the parts
// that belong to the second one.
void ShowPerson(const View& view, const PublicProfile& person, std::string_view suffix = "");
// The same for a row that leads to the player's own page.
void ShowMember(const View& row, const PublicProfile& person);

// Of a server second, in minutes, hours or days. The texts for hours and days follow the one for minutes.
std::string WriteAge(std::int64_t time, TextId minutes);
void ShowLastSeen(const View& row, const GuildMember& member); // green when that isn't long ago

} // namespace lantern
