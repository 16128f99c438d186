// Creates or loads a player, performs actions in the order of the arguments, and shows the result:
//
//     build/player crystal 5000 summon 30 transcend equip day claim
//     build/player --player late --save late.json
#include "core/Random.h"
#include "engine/app/CommandLine.h"
#include "player/PlayerData.h"
#include "player/PlayerFile.h"
#include "Report.h"
#include "Steps.h"
#include "tables/TableManager.h"

#include <cstdio>
#include <fmt/format.h>

int main(int argc, char** argv)
{
    using namespace lantern;
    std::vector<std::string> words;
    std::string save;
    CommandLine line("Creates or loads a player, performs steps and prints the result. N is 1 by default.\n\n" +
                     DescribeSteps());
    CommonOptions common(line, {"--player", "--seed", "--date", "--language"});
    line.AddPositional("[STEP [N]]...", "steps from the list above, in this order", words);
    line.Add("--save", "FILE", "save the player, for --player of any program", save);
    line.Parse(argc, argv);

    try {
        Tables().Load(ParseEnum<LanguageType>(common.language).value_or(LanguageType::ENG));
        Random::Get().Seed(common.seed.value_or(1));
        Player().ResetAll();
        if (!common.player.empty())
            LoadPlayer(Player(), ReadPlayerFile(common.player));
        RunSteps(Player(), words);
        PrintPlayer(Player());
        if (!save.empty())
            WritePlayerFile(save, Player());
    } catch (const std::runtime_error& error) {
        fmt::print(stderr, "{}\n", error.what());
        return 1;
    }
    return 0;
}
