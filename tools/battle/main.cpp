// Simulates battles and prints their results. The same seed always gives the same battle. For balancing, --times shows
// the win rate of a stage.
#include "battle/PlayerBattleHost.h"
#include "core/constants/Events.h"
#include "core/Random.h"
#include "engine/app/CommandLine.h"
#include "engine/device/Clock.h"
#include "features/events/GuideProgress.h"
#include "Fight.h"
#include "player/PlayerData.h"
#include "player/PlayerFile.h"
#include "player/PlayerProfile.h"
#include "player/RewardGrant.h"
#include "SimulatedPlayer.h"
#include "StageSelection.h"
#include "tables/TableManager.h"

#include <cstdio>
#include <fmt/format.h>

namespace lantern {
namespace {

// What the command line asks for. Zero for days, minutes and until means that this part of the
// simulation isn't requested; if all three are zero, at least one battle type is needed.
struct Options
{
    std::vector<BattleType> types;
    int stage = -1; // the player's next one
    int seconds = 600;
    int times = 1;
    int days = 0;
    int minutes = 0;
    int until = 0;
    std::uint64_t seed = 1;
};

// Works for unfinished battles too. When the time limit came first there is no result, so the
// score is read from the running battle and the reward line is left out.
void PrintFight(Fight& fight, BattleType type)
{
    BattleModeManager& battle = fight.GetBattle();
    const auto& result = fight.GetResult();
    fmt::print("{} after {:.1f} s\n", fight.IsWon() ? "won" : fight.IsOver() ? "lost" : "ongoing", fight.GetSeconds());
    fmt::print("  score {:.0f}, defeated {}\n", result ? result->outcome.score : battle.GetBattleScore(),
               battle.GetDefeatedCount());
    for (const BattleUnit& unit : battle.GetTeam(TeamSide::PLAYER))
        if (unit.GetCharId() > 0)
            fmt::print("  {:12} damage {:>16.0f}  HP {:>3.0f} %\n", unit.GetRow().GetModelName(), unit.GetTotalDamage(),
                       unit.GetHpRatio() * 100);
    for (const auto& [goods, amount] : fight.GetRewards())
        fmt::print("  {:12} {:>23.0f}\n", EnumName(goods), amount);
    if (result && type != BattleType::LOBBY)
        fmt::print("  reward {}, rating {:+}, {} other rewards\n", result->reward, result->ratingChange,
                   result->rewards.size() + result->items.size());
    // A fingerprint of the final state, by which two runs with the same seed can be compared even
    // where the rounded numbers above agree.
    fmt::print("  state {:016x}\n", battle.GetStateHash());
}

// In duels, the opponent is the party of another player.
class DuelHost : public PlayerBattleHost
{
public:
    // Wraps both players in hosts of their own. Whatever isn't overridden here, such as the stage,
    // comes from the first player.
    DuelHost(PlayerData& player, PlayerData& opponent) : PlayerBattleHost(player), m_opponent(opponent) {}

    std::vector<PartyMember> GetParty(TeamSide side, BattleType type, int round) override
    {
        // The opponent's host is asked for its PLAYER side, because from its own view that is
        // where its party stands. ADVANCEMENT is left to the base class, as its enemies don't come
        // from another player.
        const bool bOpponent = side == TeamSide::ENEMY && type != BattleType::ADVANCEMENT;
        return bOpponent ? m_opponent.GetParty(TeamSide::PLAYER, type, round)
                         : PlayerBattleHost::GetParty(side, type, round);
    }

private:
    PlayerBattleHost m_opponent;
};

// Without it, battles have no enemies.
void FinishFirstGuideStep(PlayerData& player)
{
    // Players who are past this step keep their guide progress as it was loaded.
    if (player.Guide().GetCurrent().GetId() != GameConstants::FirstGuideId)
        return;
    // Adds the whole amount that the step demands, so that it is complete when Receive collects
    // its rewards. Receive just fills the list; GrantRewards then gives them to the player.
    player.Guide().AddProgress(GuideProgressType::MOVE, player.Guide().GetCurrent().GetRow().GetProgress());
    RewardList rewards;
    player.Guide().Receive(rewards);
    GrantRewards(player, std::move(rewards), RewardAddType::USER_GUIDE);
}

// The three limits add up instead of excluding each other: first the minutes, then the days, then
// the way to the stage. The bot plays on the given player directly, so battles fought afterwards
// use the progress made here.
void SimulateProgress(PlayerData& player, const Options& options)
{
    SimulatedPlayer bot(player, options.seed);
    bot.PlayMinutes(options.minutes);
    for (int day = 0; day < options.days; ++day)
        bot.PlayDay();
    bot.PlayUntil(options.until);
    fmt::print("stage {}, level {}, power {:.3g}\n", player.Profile().GetStageBest(), player.Profile().GetLevel(),
               bot.GetPower());
}

// Fights the same stage as often as requested. One battle is printed in detail, several just as a
// win count and an average time.
void FightAll(PlayerData& player, PlayerData& opponent, BattleType type, const Options& options)
{
    DuelHost host(player, opponent);
    // Read once before the loop, since a victory moves the player on and later fights would
    // otherwise take place on other stages.
    const BattleStage next = host.GetStage(type);
    // Relies on the lobby types standing first in the enum. The lobby counts its stages in levels,
    // the other types by index, which matches what SelectStage stores.
    const bool bLobby = type <= BattleType::LOBBY_STAGE_BOSS;
    // Any number from 0 up is a requested stage; the default of -1 stands for the next one.
    const int stage = options.stage >= 0 ? options.stage : bLobby ? static_cast<int>(next.level) : next.index;
    fmt::print("{} {}: ", EnumName(type), stage);
    int wins = 0;
    double seconds = 0;
    for (int time = 0; time < options.times; ++time) {
        SelectStage(player, type, stage); // the last victory has selected the next one
        // Each repetition has a seed of its own: --seed 5 with --times 3 fights with 5, 6 and 7.
        Fight fight(host, options.seed + time);
        fight.Run(type, options.seconds);
        wins += fight.IsWon();
        seconds += fight.GetSeconds();
        if (options.times == 1)
            PrintFight(fight, type);
    }
    // The average includes lost battles and those that ran into the time limit.
    if (options.times > 1)
        fmt::print("won {} of {}, {:.1f} s each\n", wins, options.times, seconds / options.times);
}

BattleType ParseType(const std::string& name)
{
    // NONE and MAX are members of the enum and can be parsed, but no battle can be fought with
    // them, so they are refused like unknown names.
    const auto type = ParseEnum<BattleType>(name);
    if (type && *type != BattleType::NONE && *type != BattleType::MAX)
        return *type;
    std::string all;
    for (const BattleType each : EnumMembers<BattleType>())
        all += fmt::format(" {}", EnumName(each));
    throw ArgumentError(fmt::format("Unknown battle type {}; the types are:{}", name, all));
}

} // namespace
} // namespace lantern

int main(int argc, char** argv)
{
    using namespace lantern;
    Options options;
    std::vector<std::string> names;
    std::string opponentName;
    Clock::Get().SetUtcNow(std::chrono::sys_days(std::chrono::January / 4 / 2027)); // for reproducible results
    CommandLine line("Simulates battles and prints their results.");
    CommonOptions common(line, {"--player", "--seed", "--date", "--language"});
    line.AddPositional("TYPE...", "battle types, such as LOBBY or TOWER", names);
    line.Add("--against", "FILE|starter|late", "opponent in a duel; by default a copy of the player", opponentName);
    line.Add("--stage", "N", "stage of the battle; by default the player's next one", options.stage);
    line.Add("--seconds", "N", "time limit of a battle", options.seconds);
    line.Add("--times", "N", "repeat N times, each with the next seed, and count the victories", options.times);
    line.Add("--minutes", "N", "first simulate the player's progress for N minutes in the lobby", options.minutes);
    line.Add("--days", "N", "or for N days, with all daily activities", options.days);
    line.Add("--until", "STAGE", "or until this stage", options.until);
    line.Parse(argc, argv);
    options.seed = common.seed.value_or(1);

    try {
        // Comes before loading and simulating, so a mistyped name is reported at once and not
        // after a long simulation.
        for (const std::string& name : names)
            options.types.push_back(ParseType(name));
        Tables().Load(ParseEnum<LanguageType>(common.language).value_or(LanguageType::ENG));
        // Seeded before the player is loaded and simulated, so that draws from the shared
        // generator on the way repeat with the seed.
        Random::Get().Seed(options.seed);
        PlayerData player;
        LoadPlayer(player, ReadPlayerFile(common.player.empty() ? "starter" : common.player));
        FinishFirstGuideStep(player);
        // The simulation may stand alone, or prepare the player for the battle types that follow.
        if (options.minutes > 0 || options.days > 0 || options.until > 0)
            SimulateProgress(player, options);
        else if (options.types.empty())
            throw ArgumentError("Nothing to do: give a battle type, or --minutes, --days or --until.");
        PlayerData opponent;
        // Writing the player out and loading the result gives an independent copy. This happens
        // after the simulation, so the default opponent has the same progress, and what the player
        // wins later doesn't reach it.
        LoadPlayer(opponent, opponentName.empty() ? WritePlayer(player) : ReadPlayerFile(opponentName));
        for (const BattleType type : options.types)
            FightAll(player, opponent, type, options);
    } catch (const std::runtime_error& error) {
        fmt::print(stderr, "{}\n", error.what());
        return 1;
    }
}
