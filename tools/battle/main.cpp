// Fights battles without a screen and tells how they ended. A seed always gives the same fight; with --times the rate
// of victories shows how hard a stage is, which is how the tables are balanced.
#include "battle/BattleTypeInfo.h"
#include "engine/app/CommandLine.h"
#include "Fight.h"
#include "TableHost.h"
#include "tables/TableManager.h"

#include <cstdio>
#include <fmt/format.h>

namespace lantern {
namespace {

struct Options
{
    BattleType type = BattleType::LOBBY;
    int stage = 1;
    int seconds = 600;
    int times = 1;
    std::uint64_t seed = 1;
    double growth = 1;
    bool bBoss = false;
};

void PrintFight(Fight& fight, const Options& options)
{
    BattleModeManager& battle = fight.GetBattle();
    const auto& result = fight.GetResult();
    const bool bWon = result ? result->outcome.bWin : fight.GetBossesWon() > 0;
    const bool bOver = result || fight.GetBossesWon() + fight.GetBossesLost() > 0;
    fmt::print("{} {}: {} after {:.1f} s\n", EnumName(options.type), options.stage,
               bWon    ? "won"
               : bOver ? "lost"
                       : "goes on",
               fight.GetSeconds());
    fmt::print("  score {:.0f}, defeated {}\n", result ? result->outcome.score : battle.GetBattleScore(),
               battle.GetDefeatedCount());
    if (options.bBoss)
        fmt::print("  bosses won {}, lost {}\n", fight.GetBossesWon(), fight.GetBossesLost());
    for (const BattleUnit& unit : battle.GetTeam(TeamSide::PLAYER))
        if (unit.GetCharId() > 0)
            fmt::print("  {:12} damage {:>14.0f}  HP {:>3.0f} %\n", unit.GetRow().GetModelName(), unit.GetTotalDamage(),
                       unit.GetHpRatio() * 100);
    for (const auto& [goods, amount] : fight.GetRewards())
        fmt::print("  {:12} {:>21.0f}\n", EnumName(goods), amount);
    fmt::print("  state {:016x}\n", battle.GetStateHash());
}

int Run(const Options& options)
{
    int wins = 0;
    for (int time = 0; time < options.times; ++time) {
        TableHost host({40001, 40002, 40003, 40004, 40005}, options.growth, options.stage);
        host.SetAutoBoss(options.bBoss);
        Fight fight(host, options.seed + time);
        fight.Run(options.type, options.seconds);
        wins += fight.GetResult() ? fight.GetResult()->outcome.bWin : fight.GetBossesWon() > 0;
        if (options.times == 1)
            PrintFight(fight, options);
    }
    if (options.times > 1)
        fmt::print("{} {}: won {} of {}\n", EnumName(options.type), options.stage, wins, options.times);
    return 0;
}

} // namespace
} // namespace lantern

int main(int argc, char** argv)
{
    using namespace lantern;
    Options options;
    std::vector<std::string> names;
    CommandLine line("Fights battles without a screen and tells how they ended.");
    CommonOptions common(line);
    line.AddNames("TYPE", "kind of battle, for example LOBBY or TOWER", names);
    line.Add("--stage", "N", "stage within the kind of battle", options.stage);
    line.Add("--seconds", "N", "stop after so many", options.seconds);
    line.Add("--times", "N", "fight as often, each time with the next seed, and count the victories", options.times);
    line.Add("--growth", "N", "strength of the party", options.growth);
    line.AddFlag("--boss", "in the lobby, fight one stage boss after the other", options.bBoss);
    line.Parse(argc, argv);

    const auto type = names.size() == 1 ? ParseEnum<BattleType>(names.front()) : std::nullopt;
    if (!type || *type == BattleType::NONE || *type == BattleType::MAX) {
        std::fputs("Give one kind of battle:", stderr);
        for (const BattleType each : EnumMembers<BattleType>())
            fmt::print(stderr, " {}", EnumName(each));
        std::fputs("\n", stderr);
        return 2;
    }
    options.type = *type;
    options.seed = common.seed.value_or(1);
    Tables().Load(ParseEnum<LanguageType>(common.language).value_or(LanguageType::ENG));
    return Run(options);
}
