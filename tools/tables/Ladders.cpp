/*
 * Expands short descriptions of ladders in JSON into complete table rows. BuildLadderTable picks
 * the builder by table name and hands names without a builder of their own to BuildStageLadder.
 * Dungeon enemies grow in strength by a constant factor per step, while stage ladders follow a
 * curve of stage numbers; interpolated amounts are rounded to two significant digits. Nothing is
 * kept between calls, and a missing key that is read with at() ends the build with an exception.
 */
#include "Ladders.h"

#include "core/GoodsTypes.h"
#include "core/ShopTypes.h"
#include "Strength.h"

#include <algorithm>
#include <cmath>
#include <sstream>
#include <string>

namespace lantern {

namespace {

using nlohmann::json;

// Inverts GetSmoothStrength by bisection, so that function has to rise with the stage. Strengths
// beyond that of stage 1e6 come back as about 1e6. Sixty halvings narrow the range far below one
// stage.
double FindStage(double strength)
{
    double low = 0;
    double high = 1e6;
    for (int halving = 0; halving < 60; ++halving) {
        const double middle = (low + high) / 2;
        (GetSmoothStrength(middle) < strength ? low : high) = middle;
    }
    return high;
}

// The enemy level of each step. Strength grows by the same factor with every step.
std::vector<int> InterpolateStages(int steps, double first, double last)
{
    // There are steps - 1 intervals between the ends, so at least two steps are needed. From
    // strength 100 to 1600 in five steps the factor is 2: 100, 200, 400, 800, 1600.
    const double factor = std::pow(GetSmoothStrength(last) / GetSmoothStrength(first), 1.0 / (steps - 1));
    std::vector<int> stages;
    for (int step = 0; step < steps; ++step)
        stages.push_back(static_cast<int>(std::lrint(FindStage(GetSmoothStrength(first) * std::pow(factor, step)))));
    return stages;
}

// Rounds to a whole number with two significant digits.
int RoundToTwoDigits(double amount)
{
    // 12345 has five digits, so the unit is 1000 and the result 12000; 996 rounds up to 1000. The
    // lower limit of 0 keeps the unit at 1 for amounts with one or two digits.
    const double unit =
        std::pow(10, std::max(0, static_cast<int>(std::to_string(static_cast<int>(amount)).size()) - 2));
    return static_cast<int>(std::lrint(amount / unit) * std::lrint(unit));
}

int Interpolate(double first, double last, int step, int lastStep)
{
    return RoundToTwoDigits(first + (last - first) * step / lastStep);
}

// Converts "crystal 500" or "char 40404 1" to the format of reward columns.
json MakeReward(const std::string& text)
{
    std::istringstream words(text);
    std::string word;
    words >> word;
    json reward = {word};
    long number = 0;
    while (words >> number)
        reward.push_back(number);
    // The extraction that fails at the end of the text leaves the number as it was, so the last
    // amount is repeated as the maximum: "crystal 500" becomes ["crystal", 500, 500].
    reward.push_back(number);
    return reward;
}

constexpr int FirstMonster = 41000;
constexpr int FirstSpecialBoss = 41101;

// Adventure, tower and hero tower: hundreds of steps, with a special boss on every tenth.
json BuildStageLadder(const json& ladder)
{
    const int steps = ladder.at("steps");
    const double first = ladder.at("stages").at(0);
    const double last = ladder.at("stages").at(1);
    json rows = json::array();
    for (int step = 0; step < steps; ++step) {
        const bool bSpecial = step % 10 == 9;
        // A bend of 1 gives a straight line; a larger one keeps the early steps closer to the
        // first stage. Needs at least two steps.
        const double progress = std::pow(step / (steps - 1.0), ladder.at("bend").get<double>());
        json row = {{"id", step}, {"stage", std::lrint(first + (last - first) * progress)}};
        if (ladder.contains("monsters")) {
            // With 10 steps per group, step 25 is in group 2: monsters 41002 and 41003, boss
            // 41009. Step 29 is in the same group, but gets the special boss 41103.
            const int group = step / ladder.at("monsters").get<int>();
            row["monster1"] = FirstMonster + group % 40;
            row["monster2"] = FirstMonster + group % 40 + 1;
            row["boss"] = bSpecial ? FirstSpecialBoss + step / 10 % 5 : FirstMonster + (group + 7) % 41;
        }
        if (ladder.contains("maps"))
            row["map"] = step / 10 % ladder.at("maps").get<int>() + 1;
        json& reward = row["reward"] = json::array();
        for (const json& pay : ladder.at("pay")) {
            const int amount =
                Interpolate(pay.at(1), pay.at(2), step, steps - 1) * (bSpecial && pay.at(0) == "crystal" ? 5 : 1);
            reward.insert(reward.end(), {pay.at(0), amount, amount});
        }
        rows.push_back(std::move(row));
    }
    return rows;
}

// Interpolates rates and rounds them to eighths, whose sum is exact in floating point.
json InterpolateRates(const json& first, const json& last, double progress)
{
    json rates = json::array();
    double others = 0;
    for (std::size_t rarity = 0; rarity < first.size(); ++rarity) {
        const double from = first[rarity];
        rates.push_back(std::nearbyint((from + (last[rarity].get<double>() - from) * progress) * 8) / 8);
        others += rarity > 0 ? rates.back().get<double>() : 0;
    }
    // The first rarity takes what the others leave, so the sum is exactly 100, as
    // Checker::CheckRates demands. Its own interpolated value is discarded.
    rates[0] = 100 - others;
    return rates;
}

json BuildDungeons(const json& dungeons)
{
    json rows = json::array();
    for (const json& dungeon : dungeons) {
        const int steps = dungeon.at("steps");
        const std::vector<int> stages =
            InterpolateStages(steps, dungeon.at("stages").at(0), dungeon.at("stages").at(1));
        for (int step = 0; step < steps; ++step) {
            json rates = {0, 0, 0, 0, 0};
            if (dungeon.contains("rates"))
                rates = InterpolateRates(dungeon.at("rates").at(0), dungeon.at("rates").at(1), step / (steps - 1.0));
            // Pairs advance by two and start over after 20 steps: step 19 has 41038 and 41039,
            // step 20 again 41000 and 41001.
            const int pair = FirstMonster + 2 * step % 40;
            const json monsters = dungeon.value("monsters", json{pair, pair + 1});
            rows.push_back(
                {{"type", dungeon.at("type")},
                 {"a", rates[0]},
                 {"b", rates[1]},
                 {"c", rates[2]},
                 {"d", rates[3]},
                 {"e", rates[4]},
                 {"rewardcount", Interpolate(dungeon.at("reward").at(0), dungeon.at("reward").at(1), step, steps - 1)},
                 {"stage", RoundToTwoDigits(stages[step])},
                 {"monster1", monsters[0]},
                 {"monster2", monsters[1]}});
        }
    }
    return rows;
}

json BuildRelicDungeon(const json& dungeon)
{
    const json& relics = dungeon.at("relics");
    const int steps = static_cast<int>(relics.size());
    const std::vector<int> stages = InterpolateStages(steps, dungeon.at("stages").at(0), dungeon.at("stages").at(1));
    json rows = json::array();
    for (int step = 0; step < steps; ++step)
        rows.push_back(
            {{"id", step + 1},
             {"stage", stages[step]},
             {"relicid", relics[step]},
             {"reliccount", Interpolate(dungeon.at("copies").at(0), dungeon.at("copies").at(1), step, steps - 1)}});
    return rows;
}

json BuildPasses(const json& passes, const json& ladder)
{
    constexpr int Steps = 20;
    json rows = json::array();
    const json& crystals = ladder.at("crystals");
    for (int tier = 0; tier < static_cast<int>(crystals.size()); ++tier) {
        // 40,000 crystals give 2000 a step; with a free share of 0.1, 200 of them are free and
        // 1800 paid. Totals have to be multiples of 20, or the division drops a remainder and the
        // sum misses the one that CheckProgressPass expects.
        const int total = crystals[tier].get<int>() / Steps;
        const int free = static_cast<int>(std::lrint(total * ladder.at("free").get<double>()));
        // Both kinds get the same rows, and their tiers have to be consecutive in the enum. The
        // goals of tier 1 go from 420 to 800 in steps of 20.
        for (const PassType first : {PassType::LEVEL1, PassType::STAGE1})
            for (int step = 1; step <= Steps; ++step)
                rows.push_back({{"type", ToInt(first) + tier},
                                {"value", 400 * tier + 400 / Steps * step},
                                {"free", {"crystal", free, free}},
                                {"pass", {"crystal", total - free, total - free}}});
    }
    for (const json& pass : passes)
        for (const std::string type : pass.at("types"))
            for (int step = 0; step < pass.at("goals").at("steps"); ++step) {
                // Short reward lists repeat: with three entries, step 4 pays the second one.
                const auto pay = [step](const json& rewards) { return MakeReward(rewards[step % rewards.size()]); };
                rows.push_back(
                    {{"type", ToInt(ParseEnum<PassType>(type).value())},
                     {"value", pass.at("goals").at("first").get<int>() + pass.at("goals").at("by").get<int>() * step},
                     {"free", pay(pass.at("free"))},
                     {"pass", pay(pass.at("pass"))}});
            }
    return rows;
}

} // namespace

json BuildLadderTable(std::string_view table, const json& ladders)
{
    const json& ladder = ladders.at(std::string(table));
    if (table == "Dungeon")
        return BuildDungeons(ladder);
    if (table == "RelicDungeon")
        return BuildRelicDungeon(ladder);
    // Level and stage passes come from the separate key LadderPass, the other passes from the
    // entry of the table itself.
    if (table == "Pass")
        return BuildPasses(ladder, ladders.at("LadderPass"));
    return BuildStageLadder(ladder);
}

} // namespace lantern
