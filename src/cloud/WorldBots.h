// Bots: simulated players that fill a new world. Their names, parties, guilds and chat lines; BotActivity simulates
// what they do.
#pragma once

#include "core/AppTypes.h"
#include "core/FeatureTypes.h"

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace lantern {

struct BotHero
{
    int slot; // of the formation
    int charId;
};

struct Bot
{
    std::string id;
    std::string_view name;
    ChatCountry country;
    int number; // the strongest has the highest

    double rating; // in both arenas
    std::int64_t stage;
    std::int64_t level;
    double attack; // of each hero
    double hp;
    std::vector<BotHero> party;
};

// A hundred, the same in every world, from the weakest to the strongest.
const std::vector<Bot>& GetBots();

struct BotGuild
{
    ServerType group; // one of ServerGroups
    std::string_view name;
    std::string_view desc;
    int level;
    int members;
    int requests; // bots that ask to join
    GuildJoinType joinType;
};
std::span<const BotGuild> GetBotGuilds();

std::span<const std::string_view> GetBotChatLines(ChatCountry country);

} // namespace lantern
