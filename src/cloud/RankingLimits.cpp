#include "cloud/RankingLimits.h"

#include "core/constants/Dungeons.h"
#include "core/constants/Social.h"
#include "core/constants/Time.h"
#include "engine/documents/AccountRegister.h"

#include <chrono>
#include <cmath>

namespace lantern {

namespace {

// Strength takes its time, whatever somebody pays. Tried with a player who had all crystals, keys and tickets that he
// could use and fought for 22 hours a day: he came to stage 6,700 in a day and to 15,800 in a week. Who pays nothing
// comes to 290 and 1,250, and to 34,000 in a year.
double GetHighestStage(double days)
{
    return 10'000 * (1 + std::sqrt(days));
}

// What a party can do grows with the fourth power of its stage at the most. The same player did a damage of 7e8 after a
// day, and of 1.3e10 after a week.
double GetHighestDamage(double days)
{
    return 10 * std::pow(GetHighestStage(days) / 100, 4);
}

// Each match takes a ticket. They come back one by one, and there are some more to begin with, or for other deeds.
double GetHighestRating(double days)
{
    constexpr double FirstTickets = 50;
    constexpr double TicketsPerDay = 2.0 * GameConstants::SecondsPerDay / GameConstants::TicketRechargeSeconds;
    return (FirstTickets + TicketsPerDay * days) * GameConstants::ArenaRatingStake;
}

} // namespace

double GetPlausibleMaximum(BattleType ranking, double days)
{
    switch (ranking) {
    case BattleType::LOBBY_STAGE_BOSS:
        return GetHighestStage(days);
    case BattleType::WORLDBOSS:
        return GetHighestDamage(days);
    case BattleType::ARENA:
    case BattleType::ARENA_GLOBAL:
        return GetHighestRating(days);
    default:
        return 0;
    }
}

double GetPlausibleMaximum(BattleType ranking, std::string_view userId, UtcTime now)
{
    return GetPlausibleMaximum(ranking, GetAccountAgeDays(userId, now));
}

double GetAccountAgeDays(std::string_view userId, UtcTime now)
{
    using Days = std::chrono::duration<double, std::chrono::days::period>;
    constexpr double ClockTolerance = 1; // machines that serve the same world may differ a little
    const double days = Days(now - GetBirthTime(userId)).count();
    return days < -ClockTolerance || days > UnknownAccountAge ? UnknownAccountAge : std::max(days, 0.0);
}

} // namespace lantern
