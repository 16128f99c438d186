// Functions by which the guild screens show guilds, members and past times.
#pragma once

#include "features/guild/GuildInfo.h"
#include "tables/GameText.h"
#include "ui/View.h"

#include <string>
#include <string_view>

namespace lantern {

struct Sprite;

const Sprite* GetGuildMark(int index);
std::string GetGuildTitle(const GuildInfo& guild); // "Lv.7 Night Owls"
const std::string& GetJoinTypeText(GuildJoinType type);
std::string FormatMemberCount(const GuildInfo& guild); // "8/9"

// Shows the picture, level and name of a player. `suffix`: ends the names of the view's children, where it shows two
// players.
void ShowProfile(const View& view, const PublicProfile& profile, std::string_view suffix = "");
// The same for a row. A tap opens the player's profile.
void ShowMember(const View& row, const PublicProfile& profile);

// How long ago a server second was, in minutes, hours or days. `minutes`: the first of three texts, in this order.
std::string FormatAge(std::int64_t time, TextId minutes);
void ShowLastSeen(const View& row, const GuildMember& member); // green within an hour

} // namespace lantern
