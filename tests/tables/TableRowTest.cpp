/*
 * Checks how single rows of table cells become typed values. The tests build the cells as JSON,
 * wrap them in a TableRow and read either one column or a whole row object. They cover cells given
 * as strings, values derived from other cells, and words that no enum member matches.
 */
#include "tables/TableRow.h"

#include "core/GoodsTypes.h"
#include "tables/HeroRows.h"

#include <gtest/gtest.h>

using namespace lantern;

namespace {

RewardList ReadRewards(const nlohmann::json& cell)
{
    // The cells have to outlive the TableRow that reads them, so they are a local variable and not
    // a temporary.
    const nlohmann::json cells = {{"id", 5}, {"reward", cell}};
    RewardList rewards;
    TableRow("Test", 0, cells).Read("reward", rewards);
    return rewards;
}

} // namespace

TEST(TableRow, RewardColumnsAreParsed)
{
    // How many values a reward takes depends on its type: pet and gold_stage are followed by an id
    // and two amounts, crystal by the amounts alone, and its id becomes 0.
    const RewardList expected = {
        {GoodsType::PET, 3005, 1, 1}, {GoodsType::CRYSTAL, 0, 50, 100}, {GoodsType::GOLD_STAGE, 120, 10, 10}};
    const char* cell = R"(["pet", 3005, 1, 1, "crystal", 50, 100, "gold_stage", 120, 10, 10])";
    EXPECT_EQ(ReadRewards(cell), expected);
    EXPECT_EQ(ReadRewards(nlohmann::json::parse(cell)), expected);
    EXPECT_EQ(ReadRewards("[]"), RewardList());
    // This word is read as GOLD without an id instead of raising an error.
    EXPECT_EQ(ReadRewards(R"(["ruby", 5, 5])"), (RewardList{{GoodsType::GOLD, 0, 5, 5}}));
    // A char reward needs an id and two amounts, and here the second amount is missing.
    EXPECT_THROW(ReadRewards(R"(["char", 40001, 1])"), TableError);
    EXPECT_THROW(ReadRewards("crystal 5"), TableError);
}

TEST(TableRow, CharacterRowsAreParsed)
{
    nlohmann::json cells = {{"id", 7},        {"player", 1},    {"roletype", "MELEE"}, {"rarity", 2},
                            {"attack", 10.5}, {"defense", "3"}, {"hp", 1235},          {"prefab", "Moth"}};
    // The columns are numbered from 1, but the parsed skills from 0: skilltime3 ends up in timing
    // 2.
    for (const char* slot : {"1", "2", "3"}) {
        cells[std::string("skill") + slot] = 20001;
        cells[std::string("skilltime") + slot] = "[15, 30, 60]";
        cells[std::string("skilltype") + slot] = "RANGE";
        cells[std::string("skilleffect") + slot] = "Slash";
        cells[std::string("skilleffectmy") + slot] = "0";
    }
    // A single time is the end of the skill, with no hits before it.
    cells["skilltime3"] = {45};
    CharacterRow row;
    row.Read(TableRow("Character", 0, cells));
    EXPECT_EQ(row.GetStat(StatType::DEFENSE), 3);
    // There is no cell for recovery: it comes from the hp, where a tenth of 1235 is 123.5, rounded
    // to 124.
    EXPECT_EQ(row.GetStat(StatType::HP_RECOVER), 124);
    // Times are stored in thirtieths of a second, and the last one is the end: 15, 30 and 60 give
    // hits at 0.5 s and 1 s and an end at 2 s.
    EXPECT_EQ(row.GetSkillTimings()[0].hitTimes, (std::vector<float>{0.5f, 1}));
    EXPECT_EQ(row.GetSkillTimings()[0].endTime, 2);
    EXPECT_TRUE(row.GetSkillTimings()[2].hitTimes.empty());
    EXPECT_EQ(row.GetSkillTimings()[2].endTime, 1.5f);
    EXPECT_EQ(row.GetSkillTypes()[1].effect, "Slash");
    // The cell "0" stands for no effect.
    EXPECT_EQ(row.GetSkillTypes()[1].ownEffect, "");
}

TEST(TableRow, UnknownSkillWordsBecomeFirstMember)
{
    nlohmann::json cells = {{"id", 5},
                            {"skilltype", 14001},
                            {"distance", 1},
                            {"range", 0},
                            {"rangepoint", 0},
                            {"raydistance", 0},
                            {"showrange", 0},
                            {"invoketype", "LAST"},
                            {"bufftype", "debuff"},
                            {"target", "Enemy"},
                            {"rate", 100},
                            {"value", 1},
                            {"bufftime", 3},
                            {"cooltime", 1},
                            {"camerashake", 0},
                            {"damagetexttype", "persent"},
                            {"bufficon", "none"}};
    SkillRow row;
    row.Read(TableRow("Skill", 0, cells));
    // The word Enemy isn't recognized, so the row loads with MY. Lower case alone is no obstacle,
    // as debuff and persent show below.
    EXPECT_EQ(row.GetTarget(), SkillTargetType::MY);
    EXPECT_EQ(row.GetInvokeType(), SkillInvokeType::LAST);
    EXPECT_EQ(row.GetBuffCategory(), BuffCategory::DEBUFF);
    EXPECT_EQ(row.GetTextFormat(), SkillTextFormat::PERSENT);
    EXPECT_EQ(row.GetActivation(), SkillActivation::PASSIVE);
    // The word none becomes an empty name, so callers can test for an icon with empty().
    EXPECT_EQ(row.GetBuffIcon(), "");
}
