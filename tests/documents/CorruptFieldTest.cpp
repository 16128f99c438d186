// A corrupt value affects only its own field.
#include "engine/device/Log.h"
#include "engine/documents/Sqlite.h"
#include "StoreFixture.h"

#include <algorithm>

namespace lantern {
namespace {

class CorruptFieldTest : public testing::Test
{
protected:
    CorruptFieldTest()
    {
        SetLogSink([this](const std::string& line) { log += line + "\n"; });
        for (const char* name : {"a", "b", "c"})
            Finish(store.Merge({"Guild", name}, {{"Data", Document{{"Rating", 5}, {"Text", "secret"}}}, {"Other", 1}}));
        Sqlite(folder.path / "kept.db")
            .RunScript("UPDATE field SET value = '{\"Text\":\"secret' WHERE name = 'Data' AND"
                       " document = (SELECT id FROM document WHERE name = 'b')");
    }
    ~CorruptFieldTest() override { SetLogSink({}); }

    std::string FindGuilds()
    {
        std::string names;
        const DocumentQuery query = DocumentQuery("Guild", "Data.Rating").Above(0).HighestBy("Data.Rating");
        for (const DocumentSnapshot& guild : Finish(store.Query(query)))
            names += guild.id;
        std::ranges::sort(names);
        return names;
    }

    const TestFolder folder;
    std::string log;
    DocumentStore store{folder.path / "kept.db",
                        {.indexes = {{"Guild", "Data.Rating"}}, .rules = std::make_shared<OpenRules>()}};
};

TEST_F(CorruptFieldTest, CorruptFieldIsSkippedAndLogged)
{
    EXPECT_EQ(FindGuilds(), "ac");
    EXPECT_NE(log.find("Guild/b"), std::string::npos) << log;
    EXPECT_EQ(log.find("secret"), std::string::npos) << log;

    const DocumentSnapshot guild = Finish(store.Get({"Guild", "b"}));
    EXPECT_FALSE(guild.isWhole);
    EXPECT_EQ(guild.data, (Document{{"Other", 1}}));

    std::vector<DocumentSnapshot> updates;
    const DocumentListener listener =
        store.Listen({"Guild", "b"}, [&](const DocumentSnapshot& state) { updates.push_back(state); });
    Finish(store.Merge({"Guild", "b"}, {{"Other", 2}}));
    ASSERT_TRUE(RunFramesUntil([&] { return updates.size() == 2; }));
    EXPECT_EQ(updates[1].data, (Document{{"Other", 2}}));
}

TEST_F(CorruptFieldTest, CanBeReplacedAndRemoved)
{
    const DocumentReference guild{"Guild", "b"};
    EXPECT_THROW(Finish(store.Merge(guild, {{"Data", Document{{"Rating", 7}}}})), ValueUnreadable)
        << "the rest of the map would be lost";
    Finish(store.Merge(guild, {{"Data", DeleteField}}));
    EXPECT_TRUE(Finish(store.Get(guild)).isWhole);
    Finish(store.Merge(guild, {{"Data", Document{{"Rating", 7}}}}));
    EXPECT_EQ(FindGuilds(), "abc");
}

TEST_F(CorruptFieldTest, DocumentsCanBeRemoved)
{
    Finish(store.Remove({"Guild", "b"}));
    EXPECT_FALSE(Finish(store.Get({"Guild", "b"})).exists);
    EXPECT_EQ(FindGuilds(), "ac");
}

TEST_F(CorruptFieldTest, IsNeverWritten)
{
    Document deep;
    for (int depth = 0; depth < 100; ++depth)
        deep = Document{{"a", deep}};
    EXPECT_THROW(Finish(store.Merge({"Guild", "d"}, {{"Data", deep}})), AccessDenied);
    EXPECT_FALSE(Finish(store.Get({"Guild", "d"})).exists);
    Finish(store.Merge({"Guild", "d"}, {{"Data", deep.GetMap("a")}}));
    EXPECT_TRUE(Finish(store.Get({"Guild", "d"})).isWhole);
    const std::string zero("a\0b", 3);
    EXPECT_THROW(Finish(store.Merge({"Guild", zero}, {{"A", 1}})), StoreError);
    EXPECT_THROW(Finish(store.Merge({"Guild", "d"}, {{zero, 1}})), StoreError);
}

} // namespace
} // namespace lantern
