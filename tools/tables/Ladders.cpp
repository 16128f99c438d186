#include "Ladders.h"

#include "core/GoodsInfo.h"
#include "core/StatTypes.h"

#include <algorithm>
#include <cmath>
#include <sstream>
#include <string>

namespace lantern {

namespace {

using nlohmann::json;

// How strong an enemy of this stage is; attack, defense and HP grow alike. The game grows them in jumps of ten stages
// and more, this is the smooth curve through the jumps.
double GetStrength(double stage)
{
    constexpr std::pair<double, double> Growth[] = {{10, .15},    {100, .015},  {1000, .02},  {5000, .03},
                                                    {10000, .05}, {20000, .07}, {50000, .09}, {100000, .1}};
    double strength = stage;
    for (const auto& [width, rate] : Growth)
        strength *= 1 + (stage + 1) / width * rate;
    return strength;
}

double FindStage(double strength)
{
    double low = 0;
    double high = 1e6;
    for (int halving = 0; halving < 60; ++halving) {
        const double middle = (low + high) / 2;
        (GetStrength(middle) < strength ? low : high) = middle;
    }
    return high;
}

// The enemies' stage on every step of a short ladder: each is stronger than the last one by the same factor.
std::vector<int> ClimbEvenly(int steps, double first, double last)
{
    const double factor = std::pow(GetStrength(last) / GetStrength(first), 1.0 / (steps - 1));
    std::vector<int> stages;
    for (int step = 0; step < steps; ++step)
        stages.push_back(static_cast<int>(std::lrint(FindStage(GetStrength(first) * std::pow(factor, step)))));
    return stages;
}

// Rounds to two digits, but to whole numbers at least.
int MakeTidy(double amount)
{
    const double unit =
        std::pow(10, std::max(0, static_cast<int>(std::to_string(static_cast<int>(amount)).size()) - 2));
    return static_cast<int>(std::lrint(amount / unit) * std::lrint(unit));
}

int GetBetween(double first, double last, int step, int lastStep)
{
    return MakeTidy(first + (last - first) * step / lastStep);
}

// "crystal 500" or "char 40404 1" as a reward column has it.
json MakeReward(const std::string& text)
{
    std::istringstream words(text);
    std::string word;
    words >> word;
    json reward = {word};
    long number = 0;
    while (words >> number)
        reward.push_back(number);
    reward.push_back(number);
    return reward;
}

constexpr int FirstMonster = 41000;
constexpr int FirstGreatBoss = 41101;

// Adventure, tower and hero tower: hundreds of steps, a great boss on every tenth.
json BuildClimb(const json& ladder)
{
    const int steps = ladder["steps"];
    const double first = ladder["stages"][0];
    const double last = ladder["stages"][1];
    json rows = json::array();
    for (int step = 0; step < steps; ++step) {
        const bool great = step % 10 == 9;
        const double way = std::pow(step / (steps - 1.0), ladder["bend"].get<double>());
        json row = {{"id", step}, {"stage", std::lrint(first + (last - first) * way)}};
        if (ladder.contains("monsters")) {
            const int group = step / ladder["monsters"].get<int>();
            row["monster1"] = FirstMonster + group % 40;
            row["monster2"] = FirstMonster + group % 40 + 1;
            row["boss"] = great ? FirstGreatBoss + step / 10 % 5 : FirstMonster + (group + 7) % 41;
        }
        if (ladder.contains("maps"))
            row["map"] = step / 10 % ladder["maps"].get<int>() + 1;
        json& reward = row["reward"] = json::array();
        for (const json& pay : ladder["pay"]) {
            const int amount = GetBetween(pay[1], pay[2], step, steps - 1) * (great && pay[0] == "crystal" ? 5 : 1);
            reward.insert(reward.end(), {pay[0], amount, amount});
        }
        rows.push_back(std::move(row));
    }
    return rows;
}

// Chances in eighths, which a computer adds up without a rest.
json MixRates(const json& first, const json& last, double way)
{
    json rates = json::array();
    double others = 0;
    for (std::size_t rarity = 0; rarity < first.size(); ++rarity) {
        const double from = first[rarity];
        rates.push_back(std::nearbyint((from + (last[rarity].get<double>() - from) * way) * 8) / 8);
        others += rarity > 0 ? rates.back().get<double>() : 0;
    }
    rates[0] = 100 - others;
    return rates;
}

json BuildDungeons(const json& dungeons)
{
    json rows = json::array();
    for (const json& dungeon : dungeons) {
        const int steps = dungeon["steps"];
        const std::vector<int> stages = ClimbEvenly(steps, dungeon["stages"][0], dungeon["stages"][1]);
        for (int step = 0; step < steps; ++step) {
            json rates = {0, 0, 0, 0, 0};
            if (dungeon.contains("rates"))
                rates = MixRates(dungeon["rates"][0], dungeon["rates"][1], step / (steps - 1.0));
            const int pair = FirstMonster + 2 * step % 40;
            const json monsters = dungeon.value("monsters", json{pair, pair + 1});
            rows.push_back({{"type", dungeon["type"]},
                            {"a", rates[0]},
                            {"b", rates[1]},
                            {"c", rates[2]},
                            {"d", rates[3]},
                            {"e", rates[4]},
                            {"rewardcount", GetBetween(dungeon["reward"][0], dungeon["reward"][1], step, steps - 1)},
                            {"stage", MakeTidy(stages[step])},
                            {"monster1", monsters[0]},
                            {"monster2", monsters[1]}});
        }
    }
    return rows;
}

json BuildRelicDungeon(const json& dungeon)
{
    const json& relics = dungeon["relics"];
    const int steps = static_cast<int>(relics.size());
    const std::vector<int> stages = ClimbEvenly(steps, dungeon["stages"][0], dungeon["stages"][1]);
    json rows = json::array();
    for (int step = 0; step < steps; ++step)
        rows.push_back({{"id", step + 1},
                        {"stage", stages[step]},
                        {"relicid", relics[step]},
                        {"reliccount", GetBetween(dungeon["copies"][0], dungeon["copies"][1], step, steps - 1)}});
    return rows;
}

json BuildPasses(const json& passes, const json& ladder)
{
    constexpr int Steps = 20;
    json rows = json::array();
    const json& crystals = ladder["crystals"];
    for (int tier = 0; tier < static_cast<int>(crystals.size()); ++tier) {
        const int total = crystals[tier].get<int>() / Steps;
        const int free = static_cast<int>(std::lrint(total * ladder["free"].get<double>()));
        for (const PassType first : {PassType::LEVEL1, PassType::STAGE1})
            for (int step = 1; step <= Steps; ++step)
                rows.push_back({{"type", ToInt(first) + tier},
                                {"value", 400 * tier + 400 / Steps * step},
                                {"free", {"crystal", free, free}},
                                {"pass", {"crystal", total - free, total - free}}});
    }
    for (const json& pass : passes)
        for (const std::string type : pass["types"])
            for (int step = 0; step < pass["goals"]["steps"]; ++step) {
                const auto pay = [step](const json& rewards) { return MakeReward(rewards[step % rewards.size()]); };
                rows.push_back({{"type", ToInt(ParseEnum<PassType>(type).value())},
                                {"value", pass["goals"]["first"].get<int>() + pass["goals"]["by"].get<int>() * step},
                                {"free", pay(pass["free"])},
                                {"pass", pay(pass["pass"])}});
            }
    return rows;
}

} // namespace

json BuildLadderTable(std::string_view table, const json& ladders)
{
    const auto ladder = ladders.find(table);
    if (ladder == ladders.end())
        return {};
    if (table == "Dungeon")
        return BuildDungeons(*ladder);
    if (table == "RelicDungeon")
        return BuildRelicDungeon(*ladder);
    if (table == "Pass")
        return BuildPasses(*ladder, ladders.at("LadderPass"));
    return BuildClimb(*ladder);
}

} // namespace lantern
