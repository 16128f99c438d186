// Every picture that tables and code name exists. Layouts report missing pictures themselves.
#include "core/DungeonTable.h"
#include "core/GoodsInfo.h"
#include "engine/device/Paths.h"
#include "tables/StatNames.h"
#include "tables/TableFileReader.h"

#include <fmt/format.h>
#include <fstream>
#include <gtest/gtest.h>
#include <nlohmann/json.hpp>
#include <set>

namespace lantern {

namespace {

using Names = std::set<std::string, std::less<>>;

nlohmann::json Read(std::string_view file)
{
    return nlohmann::json::parse(std::ifstream(Paths::Get().assets / file));
}

Names Keys(const nlohmann::json& object)
{
    Names names;
    for (const auto& [name, value] : object.items())
        names.insert(name);
    return names;
}

struct Art
{
    Names sprites = Keys(Read("atlas/full/Lobby.json").at("sprites"));
    Names models = Keys(Read("models/models.json"));
    Names effects = Keys(Read("effects/effects.json"));
};

const Art& GetArt()
{
    static const Art art;
    return art;
}

std::string Word(const nlohmann::json& value)
{
    return value.is_string() ? value.get<std::string>() : value.dump();
}

} // namespace

TEST(Art, EverythingThatTablesName)
{
    struct Column
    {
        const char* table;
        const char* column;
        const Names& drawn;
        const char* name = "{}";
    };
    const auto& [sprites, models, effects] = GetArt();
    const Column columns[] = {
        {"Character", "prefab", models},
        {"Character", "prefab", sprites, "Icon_{}"},
        {"Character", "skill2", sprites, "SkillIcon_{}"}, // the first is the plain blow
        {"Character", "skill3", sprites, "SkillIcon_{}"},
        {"Character", "skilleffect1", effects},
        {"Character", "skilleffect2", effects},
        {"Character", "skilleffect3", effects},
        {"Character", "skilleffectmy1", effects},
        {"Character", "skilleffectmy2", effects},
        {"Character", "skilleffectmy3", effects},
        {"Costume", "prefab", models},
        {"Costume", "prefab", sprites, "Icon_{}"},
        {"Costume", "skilleffect1", effects},
        {"Costume", "skilleffect2", effects},
        {"Costume", "skilleffect3", effects},
        {"Pet", "prefab", models},
        {"Pet", "prefab", sprites, "Icon_{}"},
        {"Skill", "bufficon", sprites},
        {"Figure", "icon", sprites},
        {"Relic", "id", sprites, "R_{}"},
        {"Advancement", "id", sprites, "A_{}"},
        {"Event", "bg", sprites},
        {"RecommendGame", "icon", sprites},
    };
    const TableFileReader tables(Paths::Get().assets / "tables");
    for (const Column& column : columns)
        for (const auto& row : nlohmann::json::parse(tables.LoadTableText(column.table))) {
            const std::string word = Word(row.at(column.column));
            const std::string name = fmt::format(fmt::runtime(column.name), word);
            if (word != "0" && word != "none")
                EXPECT_TRUE(column.drawn.contains(name))
                    << column.table << ", " << column.column << ' ' << word << ": " << name << " isn't drawn";
        }
    for (const auto& banner : nlohmann::json::parse(tables.LoadTableText("SummonPickUp")))
        for (const char* part : {"", "_Bt"}) {
            const std::string name = fmt::format("Summon_{}_{}{}", banner.at("type") == "CHAR" ? "Char" : "Pet",
                                                 Word(banner.at("image")), part);
            EXPECT_TRUE(sprites.contains(name)) << "SummonPickUp " << banner.at("id") << ": " << name << " isn't drawn";
        }
}

TEST(Art, SpritesUsedByCodeExist)
{
    const Names& sprites = GetArt().sprites;
    const auto expect = [&](std::string_view name) { EXPECT_TRUE(sprites.contains(name)) << name; };
    for (int goods = 0; goods < ToInt(GoodsType::MAX); ++goods)
        if (const std::string_view icon = GetGoodsInfo(static_cast<GoodsType>(goods)).icon; !icon.empty())
            expect(icon);
    for (const DungeonInfo& dungeon : GetDungeonInfos())
        for (const std::string_view name : {dungeon.picture, dungeon.icon})
            expect(name);
    for (int stat = 0; stat < ToInt(StatType::MAX); ++stat)
        expect(GameUtil::GetStatIconName(static_cast<StatType>(stat)));
    for (int stat = 0; stat < ToInt(GrowStatType::MAX); ++stat)
        expect(GameUtil::GetGrowStatIconName(static_cast<GrowStatType>(stat)));
    for (int role = 0; role < ToInt(RoleType::MAX); ++role)
        expect(GameUtil::GetClassIconName(static_cast<RoleType>(role)));

    struct Family
    {
        const char* name;
        int first;
        int last;
    };
    const Family families[] = {{"Rarity{}", 0, 4},          {"RarityMark{}", 0, 4}, {"RarityArena{}", 1, 4},
                               {"RankIcon_{}", 1, 20},      {"Ranking_{}", 1, 4},   {"CharSkillBg{}", 1, 3},
                               {"Icon_Guild_Mark{}", 1, 7}, {"Icon_Dice_{}", 1, 6}, {"Icon_BossRaid_Card{}", 1, 6},
                               {"Story{}", 1, 6},           {"Prologue{}", 1, 4}};
    for (const auto& [name, first, last] : families)
        for (int number = first; number <= last; ++number)
            expect(fmt::format(fmt::runtime(name), number));
    for (const char* name :
         {"TitleENG", "TitleKOR", "TitleJAP", "TitleCHI", "TitleCHI_SIM", "Icon_Clover_Drop", "Icon_BossRaid_Card",
          "Icon_Stat_Grow", "Shop_AD", "CharItemBg_W", "LevelUp_Ef", "LevelUp_Ef_Fail"})
        expect(name);
}

TEST(Art, GroundPropsAreInTheAtlas)
{
    const nlohmann::json places = Read("grounds/grounds.json");
    for (const auto& [name, place] : places.items()) {
        const Names pictures = Keys(Read(fmt::format("atlas/full/{}.json", name)).at("sprites"));
        const auto expectAll = [&](const nlohmann::json& props) {
            EXPECT_FALSE(props.empty()) << name;
            for (const auto& prop : props)
                EXPECT_TRUE(pictures.contains(prop.at("picture").get<std::string>())) << name << ' ' << prop;
        };
        expectAll(place.at("props"));
        expectAll(place.at("air"));
        const std::vector<std::string> towns = place.value("towns", std::vector<std::string>());
        for (const std::string& town : towns)
            EXPECT_TRUE(pictures.contains(town)) << name << ' ' << town;
        for (const auto& stretch : place.value("stretches", nlohmann::json::array())) {
            expectAll(stretch.at("props"));
            ASSERT_EQ(stretch.at("outskirts").size(), towns.size()) << name;
            for (const auto& outskirts : stretch.at("outskirts"))
                if (stretch.at("town") == 1)
                    expectAll(outskirts);
            const std::string weather = stretch.at("weather");
            EXPECT_TRUE(weather.empty() || GetArt().effects.contains(weather)) << name << ' ' << weather;
        }
    }
}

TEST(Art, EveryModelPlaysTheClipsOfTheBattle)
{
    const nlohmann::json sizes = Read("models/sizes.json");
    EXPECT_EQ(Keys(sizes), GetArt().models);
    for (const auto& [model, size] : sizes.items()) {
        EXPECT_GT(size.at("body").at(0), 0.5) << model;
        EXPECT_GT(size.at("body").at(1), 0.5) << model;
        for (const char* clip : {"Idle", "Run", "Damage", "Win", "Die", "Skill01", "Skill02", "Skill03"})
            EXPECT_GT(size.at("clips").at(clip), 0.1) << model << ' ' << clip;
    }
}

} // namespace lantern
