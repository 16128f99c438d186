/*
 * Checks TableManager with the shipped tables and with small ones made in memory. A source maps a
 * table name to JSON text, and Load reads the tables through it, so a test writes just the rows it
 * is about and the others count as empty lists. Errors in rows surface as TableError, while
 * lookups of unknown ids give empty results and mostly a log line.
 */
#include "tables/TableManager.h"

#include "core/LogUtil.h"
#include "core/TextId.h"
#include "engine/device/Paths.h"
#include "tables/GameText.h"
#include "tables/TableFileReader.h"
#include "tables/TableRow.h"

#include <gtest/gtest.h>

using namespace lantern;

namespace {

// Serves these tables; all others are empty.
TableManager::Source MakeSource(std::map<std::string, std::string> tables)
{
    // The map is captured by value because the source outlives this call, and the banner test
    // loads from the same source twice.
    return [tables](std::string_view name) {
        const auto table = tables.find(std::string(name));
        return table != tables.end() ? table->second : "[]";
    };
}

std::string GetLoadError(const std::string& table, const std::string& rows)
{
    try {
        // An empty list is valid for the other tables, so an error can come from the given rows
        // alone.
        TableManager().Load(LanguageType::ENG, MakeSource({{table, rows}}));
    } catch (const TableError& error) {
        return error.what();
    }
    return "no error";
}

} // namespace

TEST(TableManager, ShippedTablesLoad)
{
    Tables().Load(LanguageType::ENG);
    EXPECT_EQ(Tables().GetCharacter(40001).GetModelName(), "Wick");
    EXPECT_EQ(Tables().GetTranscendCost(0, 1), 20);
    EXPECT_EQ(Tables().GetShopProduct(50404)->GetLimitType(), ShopLimitType::MONTH_PACK);
    EXPECT_EQ(Tables().GetServer(ServerType::GLO2)->GetIndex(), 1);
    EXPECT_EQ(Tables().GetEvent(EventType::ROULETTE)->GetPassType(), PassType::ROULETTE);
    EXPECT_EQ(GetText(TextId::NotEnoughCrystals), "You don't have enough crystals.");
}

TEST(TableManager, TextsAreLocalized)
{
    const TableFileReader reader(Paths::Get().assets / "tables");
    // The rows are parsed once and then loaded in five languages.
    const nlohmann::json rows = ParseTable("Text", reader.LoadTableText("Text"));
    const std::pair<LanguageType, const char*> words[] = {{LanguageType::ENG, "Language"},
                                                          {LanguageType::KOR, "언어"},
                                                          {LanguageType::JAP, "言語"},
                                                          {LanguageType::CHI, "語言"},
                                                          {LanguageType::CHI_SIM, "语言"}};
    for (const auto& [language, word] : words) {
        TableText texts;
        texts.Load(rows, language);
        EXPECT_EQ(texts.GetText(static_cast<int>(TextId::Language)), word);
    }
}

TEST(TableManager, MissingTextsAreReplacedByNull)
{
    TableManager tables;
    // The cases differ: a row without a Thai cell gives six NULLs and doesn't fall back to
    // English, a cell that is null gives an empty text, and an unknown id gives a single NULL.
    tables.Load(LanguageType::Thai,
                MakeSource({{"Text", R"([{"id": -5, "english": "Yes"}, {"id": 6, "thai": null}])"}}));
    EXPECT_EQ(tables.GetText(-5), "NULL NULL NULL NULL NULL NULL");
    EXPECT_EQ(tables.GetText(6), "");
    EXPECT_EQ(tables.GetText(7), "NULL");
}

TEST(TableManager, ErrorsNameTableRowAndColumn)
{
    EXPECT_EQ(GetLoadError("Mission", R"([{"id": 82001, "progresstype": 1}])"),
              "Table Mission, row 0 (id 82001), column progress: missing.");
    EXPECT_EQ(GetLoadError("Mission", R"([{"id": 82001, "progresstype": "x", "progress": 1}])"),
              "Table Mission, row 0 (id 82001), column progresstype: \"x\" isn't a whole number.");
    // Numbers in quotes are accepted, in the key too. Rows count from 0, so the second copy of
    // this row is row 1.
    const std::string mission = R"({"id": "82001", "progresstype": 1, "progress": "5"})";
    EXPECT_EQ(GetLoadError("Mission", "[" + mission + "]"), "no error");
    EXPECT_EQ(GetLoadError("Mission", "[" + mission + "," + mission + "]"),
              "Table Mission, row 1 (id 82001): an earlier row has the same key.");
    // The row has no id, so the message leaves that part out.
    EXPECT_EQ(GetLoadError("Server", R"([{"country": "XYZ"}])"),
              "Table Server, row 0, column country: unknown value XYZ.");
    EXPECT_EQ(GetLoadError("Story", "[{]"), "Table Story is damaged: it isn't a list of rows.");
}

TEST(TableManager, FailedLoadKeepsPreviousTables)
{
    TableManager tables;
    tables.Load(LanguageType::ENG, MakeSource({{"NickName", R"([{"a": "Moth"}])"}}));
    // The list is valid JSON, but its row is a number instead of an object. With one nickname
    // loaded before, the random pick can give nothing but Moth.
    EXPECT_THROW(tables.Load(LanguageType::ENG, MakeSource({{"NickName", "[1]"}})), TableError);
    EXPECT_EQ(tables.GetRandomNickName(), "Moth");
}

TEST(TableManager, UnknownIdsReturnEmptyRowsAndAreLogged)
{
    std::vector<std::string> messages;
    // The sink refers to a local vector, so it has to be removed before the test ends.
    LogUtil::SetSink([&](const std::string& message) { messages.push_back(message); });
    // Nothing has been loaded: lookups work on an empty manager as well.
    const TableManager tables;
    // Lookups that return a row give an empty one with id 0, and those that return a pointer give
    // null, which callers have to check.
    EXPECT_EQ(tables.GetCharacter(7).GetId(), 0);
    EXPECT_EQ(tables.GetNotice(3).GetId(), 0);
    EXPECT_EQ(tables.GetTranscendCost(2, 11), 0);
    EXPECT_EQ(tables.GetShopProduct(9), nullptr);
    // This lookup logs nothing, so four messages are expected for five lookups.
    EXPECT_EQ(tables.GetTower(9), nullptr);
    LogUtil::SetSink(nullptr);
    EXPECT_EQ(messages, (std::vector<std::string>{"TableCharacter Null Key: 7", "Notice Index 가 없음: 3",
                                                  "TableTranscend Null RarityType: 2, Transcend: 11",
                                                  "TableShop Type, ID Null: 9"}));
}

TEST(TableManager, ExpiredBannersAreRemovedUntilNextLoad)
{
    // Date 0 means no end. A list may be a JSON array or a string that holds one. Rewards come in
    // threes that start with threshold and reward id, so six values make two choices. Ids repeat
    // between types: CHAR and PET both have a banner 2.
    const auto source = MakeSource({{"SummonPickUp", R"([
        {"type": "CHAR", "id": 1, "image": 1, "date": 0, "charid": [], "reward": []},
        {"type": "CHAR", "id": 2, "image": 2, "date": 20270115, "charid": [40402], "reward": [10, 40003, 1, 30, 40004, 2]},
        {"type": "PET", "id": 2, "image": 2, "date": 20270114, "charid": "[60001]", "reward": "[]"}])"}});
    TableManager tables;
    tables.Load(LanguageType::ENG, source);
    const SummonPickUpRow* banner = tables.GetSummonPickUp(SummonType::CHAR, 2);
    ASSERT_EQ(banner->GetChoices().size(), 2u);
    EXPECT_EQ(banner->GetChoices()[1].GetThreshold(), 30);
    EXPECT_EQ(banner->GetChoices()[1].GetRewardId(), 40004);

    // A banner still runs on its last day: the one dated 20270115 stays and the one dated 20270114
    // goes. The removed rows can still be read through the returned pointers.
    const auto removed = tables.RemoveExpiredPickUps(20270115);
    ASSERT_EQ(removed.size(), 1u);
    EXPECT_EQ(removed[0]->GetType(), SummonType::PET);
    EXPECT_EQ(tables.GetSummonPickUps(SummonType::CHAR).size(), 2u);
    EXPECT_EQ(tables.GetSummonPickUps(SummonType::PET).size(), 0u);

    // Removal affects the loaded rows and not the source, so loading again brings the expired
    // banner back.
    tables.Load(LanguageType::ENG, source);
    EXPECT_EQ(tables.GetSummonPickUps(SummonType::PET).size(), 1u);
    EXPECT_EQ(banner->GetId(), 2); // rows of the last load are still there
}
