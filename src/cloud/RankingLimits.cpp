#include "cloud/RankingLimits.h"

#include "core/constants/Dungeons.h"
#include "core/constants/Social.h"
#include "core/constants/Time.h"
#include "engine/documents/AccountRegister.h"

#include <chrono>
#include <cmath>

namespace lantern {

namespace {

// Measured with a player who had unlimited crystals, keys and tickets and fought for 22 hours a day: stage 6,700 after
// a day and 15,800 after a week. A player who pays nothing reaches 290 and 1,250, and 34,000 after a year.
double GetHighestStage(double days)
{
    return 10'000 * (1 + std::sqrt(days));
}

// A party's damage grows with the fourth power of its stage at most. The same player reached 7e8 after a day, and
// 1.3e10 after a week.
double GetHighestDamage(double days)
{
    return 10 * std::pow(GetHighestStage(days) / 100, 4);
}

// Each match takes a ticket. Tickets refill one by one; some more come at the start and as rewards.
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
    const double days = Days(now - GetCreationTime(userId)).count();
    return days < -ClockTolerance || days > UnknownAccountAge ? UnknownAccountAge : std::max(days, 0.0);
}

} // namespace lantern
