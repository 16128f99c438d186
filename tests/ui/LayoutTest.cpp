// Layout files: attributes, errors, and hot reload.
#include "../core/TempFolder.h"
#include "core/TextId.h"
#include "engine/device/Log.h"
#include "engine/device/Paths.h"
#include "engine/draw/SpriteAtlas.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Button.h"
#include "engine/ui/LayoutNode.h"
#include "engine/ui/Layouts.h"
#include "engine/ui/RecyclingList.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Text.h"
#include "engine/ui/WidgetSources.h"

#include <algorithm>
#include <fstream>
#include <gtest/gtest.h>
#include <set>
#include <utility>

namespace lantern {
namespace {

namespace fs = std::filesystem;

// Gives each test its own folder for layout files, a root of 1080 x 1920 and a list of logged
// problems. The scene, the log sink and the widget sources are global, so TearDown resets them.
class LayoutTest : public testing::Test
{
protected:
    const TempFolder folder;
    SceneObject& root = Scene::Get().GetRoot();
    std::vector<std::string> problems;

    void SetUp() override
    {
        root.SetSizeDelta({1080, 1920});
        // The sink holds this fixture, so TearDown has to remove it before the fixture is
        // destroyed.
        SetLogSink([this](const std::string& problem) { problems.push_back(problem); });
        // The style lit passes dark on to the labels of its widgets. The style endless is based on
        // itself, which has to be reported instead of looping.
        Write("Styles", R"xml(<Styles>
            <Style name="lit" sprite="button_lit" margins="3 3 3 11" labels="dark"/>
            <Style name="dark" size="32" colour="#4a1f2e"/>
            <Style name="Text" size="30"/>
            <Style name="endless" style="endless"/>
        </Styles>)xml");
    }
    void TearDown() override
    {
        SetLogSink(nullptr);
        Scene::Get().Clear();
        root.SetSizeDelta({});
        WidgetSources::Get() = {};
    }

    void Write(const std::string& name, const std::string& text)
    {
        std::ofstream(folder.path / (name + ".xml")) << text;
    }

    // Writes the text as Test.xml and builds it below the root. A second call in a test replaces
    // the file, and the folder is set again before the layout is created.
    SceneObject& Create(const std::string& text)
    {
        Write("Test", text);
        Layouts::Get().SetFolder(folder.path);
        return Layouts::Get().Create("Test", root);
    }
};

TEST_F(LayoutTest, PathsAndAnchorsPositionObjects)
{
    // A name is a path: Title becomes a child of Background, and A and B (1) are made although
    // they have no element. A rect gives offset and size from an anchor, which is the centre of
    // the parent by default.
    SceneObject& screen = Create(R"xml(<Screen>
        <Image name="Background" rect="0,20 1000x1200"/>
        <Text name="Background/Title" rect="10,500"/>
        <Object name="TopInfo" rect="0,-960 1080x1920 top"/>
        <Image name="TopInfo/Gauge" rect="100,0 200x20" pivot="0,0.5"/>
        <Object name="A/B (1)/2" rect="0,-30 -20x60 bottom-wide"/>
    </Screen>)xml");
    EXPECT_EQ(screen.Find("Background/Title")->GetCanvasPosition(), (Vec2{10, 520}));
    root.SetSizeDelta({1080, 2400}); // a longer phone
    EXPECT_EQ(screen.Find("Background")->GetCanvasPosition(), (Vec2{0, 20}));
    // The top edge is now at 1200, so the centre of TopInfo is at 1200 - 960 = 240. The rect gives
    // the centre of the gauge, but its position is that of its pivot: 100 - 200 / 2 = 0.
    EXPECT_EQ(screen.Find("TopInfo/Gauge")->GetCanvasPosition(), (Vec2{0, 240})); // its left end
    // With a wide anchor the width is relative to the parent: 1080 - 20 = 1060. The height stays
    // absolute, and the offset counts from the bottom edge: -1200 - 30 = -1230.
    EXPECT_EQ(screen.Find("A/B (1)/2")->GetSize(), (Vec2{1060, 60}));
    EXPECT_EQ(screen.Find("A/B (1)/2")->GetCanvasPosition(), (Vec2{0, -1230}));
    EXPECT_TRUE(problems.empty());
}

TEST_F(LayoutTest, StylesLabelsAndRepetitionsAreApplied)
{
    WidgetSources::Get().text = [](std::string_view name) { return "<" + std::string(name) + ">"; };
    SceneObject& screen = Create(R"xml(<Screen>
        <Repeat from="1" to="10" step="116,-112" columns="5">
          <Button name="Slot ({0})" rect="-232,56 104x96" style="lit" text="{0}" size="40"/>
        </Repeat>
        <Button name="btnAll" style="lit" button="-10" label="ButtonClaimAll"/>
    </Screen>)xml");
    EXPECT_EQ(screen.GetChildren().size(), 11u);
    // Slot 7 is the seventh of five columns, so it has column 1 and row 1, counted from 0: x is
    // -232 + 116 and y is 56 - 112.
    EXPECT_EQ(screen.Find("Slot (7)")->GetCanvasPosition(), (Vec2{-116, -56}));
    const auto& seven = *screen.Find("Slot (7)/Text")->GetComponent<Text>();
    EXPECT_EQ(seven.GetText(), "7");
    // The button's own size replaces the 32 of the style dark, while the colour still comes from
    // that style.
    EXPECT_EQ(seven.GetLook().style.size, 40);
    EXPECT_FLOAT_EQ(seven.GetColour().r, 0x4a / 255.0f);
    EXPECT_EQ(FindWidget<Text>(screen, "btnAll/Text").GetText(), "<ButtonClaimAll>");
    EXPECT_EQ(FindWidget<Button>(screen, "btnAll").GetNumber(), -10);

    // Labels are looked up whenever a layout is created, so a new source affects the next screen
    // without a reload of the file.
    WidgetSources::Get().text = [](std::string_view) { return "전체 받기"; };
    EXPECT_EQ(FindWidget<Text>(Layouts::Get().Create("Test", root), "btnAll/Text").GetText(), "전체 받기");
    EXPECT_TRUE(problems.empty());
}

TEST_F(LayoutTest, ClonesStartFromTheLayoutFile)
{
    Write("Row", R"xml(<Object rect="0,0 980x188">
        <Text name="Name" size="44" text="new"/>
        <Object name="Noti" active="no"/>
    </Object>)xml");
    // The list builds the Viewport and Content objects itself. The inner Text has the same name as
    // one in Row, so it changes that one's colour and leaves its other attributes alone.
    SceneObject& screen = Create(R"xml(<Screen>
        <List name="Scroll View" rect="0,0 1008x1000" list="vertical 200 10">
          <Use name="Item" layout="Row" active="no"><Text name="Name" colour="#000000"/></Use>
        </List>
    </Screen>)xml");
    SceneObject& item = *screen.Find("Scroll View/Viewport/Content/Item");
    FindWidget<Text>(item, "Name").SetText("changed");
    item.Find("Noti")->SetActive(true);
    // A clone is built from the file and not from the object's present state, so the changed text
    // and the shown Noti are not copied. This also holds for the clone of a clone. Clones are
    // active although the template isn't.
    SceneObject& first = Layouts::Get().Clone(item);
    SceneObject& second = Layouts::Get().Clone(first);
    EXPECT_EQ(FindWidget<Text>(second, "Name").GetText(), "new");
    EXPECT_EQ(FindWidget<Text>(second, "Name").GetLook().style.size, 44); // from the used layout
    EXPECT_FALSE(second.Find("Noti")->IsActive());
    EXPECT_TRUE(second.IsActive());
    Scene::Get().LateUpdate();
    // The list is 1000 high, so its top is at 500. The first row starts 10 below it and its centre
    // is another 188 / 2 = 94 down; the next row follows 200 later. The inactive template takes no
    // place.
    EXPECT_EQ(first.GetCanvasPosition(), (Vec2{0, 500 - 10 - 94}));
    EXPECT_EQ(second.GetCanvasPosition(), (Vec2{0, 500 - 210 - 94}));
    first.SetActive(false);
    // Places are given out in LateUpdate, so hiding a row closes the gap then and not at once.
    Scene::Get().LateUpdate();
    EXPECT_EQ(second.GetCanvasPosition(), (Vec2{0, 500 - 10 - 94}));
    EXPECT_TRUE(problems.empty());
}

TEST_F(LayoutTest, GridCentresTheLastRow)
{
    SceneObject& screen = Create(R"xml(<Screen>
        <Object name="Grid" rect="0,0 300x200" list="grid 3 100x80 0 middle">
          <Repeat from="1" to="5"><Object name="{0}" rect="0,0 90x80"/></Repeat>
        </Object>
    </Screen>)xml");
    // Runs the layout step first, because positions are stale until then, and returns the x of the
    // active cells in order.
    const auto findColumns = [&screen] {
        Scene::Get().LateUpdate();
        std::vector<float> columns;
        for (const auto& child : screen.Find("Grid")->GetChildren())
            if (child->IsActive())
                columns.push_back(child->GetCanvasPosition().x);
        return columns;
    };
    // Five cells fill a row of three and leave two, which are centred at -50 and 50. With one cell
    // hidden, the remaining one moves to 0.
    EXPECT_EQ(findColumns(), (std::vector<float>{-100, 0, 100, -50, 50}));
    screen.Find("Grid/2")->SetActive(false);
    EXPECT_EQ(findColumns(), (std::vector<float>{-100, 0, 100, 0}));
}

TEST_F(LayoutTest, RecyclingListsUpdateOnlyVisibleRows)
{
    SceneObject& screen = Create(R"xml(<Screen>
        <List name="List" rect="0,0 500x400" recycled="vertical 100 10"><Text name="Row" rect="0,0 500x90"/></List>
    </Screen>)xml");
    auto& list = FindWidget<RecyclingList>(screen, "List");
    std::vector<int> updated;
    list.SetOnUpdateItem([&](SceneObject& row, int index) {
        updated.push_back(index);
        row.GetComponent<Text>()->SetText(std::to_string(index));
    });
    list.SetItemCount(1000);
    // Row i starts at 10 + 100 * i, so row 4 would start at 410, below the view of 400. Taking the
    // list out with exchange leaves it empty for the next step.
    EXPECT_EQ(std::exchange(updated, {}), (std::vector<int>{0, 1, 2, 3}));
    auto& view = FindWidget<ScrollView>(screen, "List");
    view.SetScroll(100);
    Scene::Get().LateUpdate();
    // The view now covers 100 to 500. Row 0 ends at 100 and is free for row 4; the rows that stay
    // visible aren't updated again.
    EXPECT_EQ(std::exchange(updated, {}), (std::vector<int>{4}));
    list.ScrollToItem(5000);
    // The index is limited to the last item, and the scroll position to the end of the content: 10
    // + 1000 * 100 - 400 = 99610.
    EXPECT_EQ(view.GetScroll(), 99610);
    EXPECT_EQ(std::exchange(updated, {}), (std::vector<int>{996, 997, 998, 999}));
    // Row 999 ends 10 above the lower edge of the view at -200, and its centre is half of its 90
    // higher.
    for (const auto& row : view.GetContent().GetChildren())
        if (row->IsActive() && row->GetComponent<Text>()->GetText() == "999")
            EXPECT_FLOAT_EQ(row->GetCanvasPosition().y, -200 + 10 + 45);
    // The list is far beyond its new end, so it has to scroll back and show row 0 again.
    list.SetItemCount(1);
    EXPECT_EQ(updated, (std::vector<int>{0}));
    // Rows are reused: a thousand items must not leave more than a few objects behind.
    EXPECT_LE(view.GetContent().GetChildren().size(), 7u);
}

TEST_F(LayoutTest, ErrorsNameFileAndLineAndTheRestLoads)
{
    SceneObject& screen = Create(R"xml(<Screen>
        <Image name="Good" colour="#ffffff80"/>
        <Image name="Bad" colour="blue" colr="#123456" style="nothing"/>
        <Knob name="Odd"/>
        <Use name="Gone" layout="Popup/Gone"/>
        <Use name="Self" layout="Test"/>
        <Text/>
        <Image name="Endless" style="endless"/>
    </Screen>)xml");
    const std::string file = (folder.path / "Test.xml").string();
    // Order doesn't matter here, just that each message is present with the right line. A layout
    // that uses itself counts as unknown, which stops endless nesting.
    for (const char* expected :
         {":3: unknown style \"nothing\"", ":3: colour: \"blue\" isn't a colour",
          ":3: <Image> has no attribute \"colr\"", ":4: unknown widget <Knob>", ":5: unknown layout \"Popup/Gone\"",
          ":6: unknown layout \"Test\"", ":7: <Text> has no name"})
        EXPECT_NE(std::ranges::find(problems, file + expected), problems.end()) << expected;
    EXPECT_EQ(problems.size(), 9u); // and the file of the missing layout
    EXPECT_TRUE(problems.back().ends_with("Styles.xml:5: unknown style \"endless\"")) << problems.back();
    EXPECT_TRUE(screen.Find("Bad") && screen.Find("Odd") && screen.Find("Gone"));

    problems.clear();
    SceneObject& broken = Create("<Screen>\n<Text name='a'>\n</Screen>");
    ASSERT_EQ(problems.size(), 1u);
    EXPECT_TRUE(problems[0].starts_with(file + ":3: ")) << problems[0];
    // The widget doesn't exist, so FindWidget logs this and adds an invisible one at that path.
    // The next search finds the same widget, so callers can keep the reference.
    FindWidget<Text>(broken, "Background/TextTitle").SetText("nobody sees it");
    EXPECT_EQ(problems.size(), 3u);
    EXPECT_EQ(&FindWidget<Text>(broken, "Background/TextTitle"),
              broken.Find("Background/TextTitle")->GetComponent<Text>());
    EXPECT_EQ(broken.Find("Background")->GetOpacity(), 0);
}

TEST_F(LayoutTest, HotReloadKeepsTextsSetByCode)
{
    SceneObject& screen = Create(R"xml(<Screen><Text name="Gold" rect="0,0" size="30" text="0"/></Screen>)xml");
    Text& gold = FindWidget<Text>(screen, "Gold");
    gold.SetText("1,280");
    Write("Test", R"xml(<Screen><Text name="Gold" rect="5,0" size="40" text="0"/><Button name="New"/></Screen>)xml");
    // The two writes may be too close for the file time to differ, so the time is moved ahead to
    // make the change visible.
    fs::last_write_time(folder.path / "Test.xml", fs::file_time_type::clock::now() + std::chrono::seconds(5));
    for (int i = 0; i < 4; ++i)
        Layouts::Get().ReloadChangedFiles();
    // The reload updates objects in place, so this reference stays valid. Size and position follow
    // the file, but the text set by code wins over the attribute.
    EXPECT_EQ(gold.GetText(), "1,280");
    EXPECT_EQ(gold.GetLook().style.size, 40);
    EXPECT_EQ(gold.GetObject().GetCanvasPosition().x, 5);
    EXPECT_TRUE(screen.Find("New")->GetComponent<Button>());
}

bool IsAmount(std::string_view label) // "x27000", "+1000"
{
    // The search starts behind the prefix, and npos means that nothing but digits was found. A
    // lone x or + passes too.
    return (label.starts_with('x') || label.starts_with('+')) && label.find_first_not_of("0123456789", 1) == label.npos;
}

// Collects sprites and texts that a layout uses, but that don't exist.
void CheckNames(const LayoutNode& node, std::set<std::string>& missing)
{
    // The name white is exempt from the search, and a sprite may be in either of the two atlases.
    if (node.image)
        for (const std::string& sprite : {node.image->sprite, node.image->pressed})
            if (!sprite.empty() && sprite != "white" && !SpriteAtlas::Get("Lobby").Find(sprite) &&
                !SpriteAtlas::Get("Emoticon").Find(sprite))
                missing.insert(sprite);
    // Labels that start with "text " and amounts are accepted as they are; others have to name a
    // TextId.
    if (node.text && !node.text->label.empty() && !node.text->label.starts_with("text ") &&
        !IsAmount(node.text->label) && !ParseEnum<TextId>(node.text->label))
        missing.insert(node.text->label);
    // Children are checked with the same set, so a name that is missing in many places is listed
    // once.
    for (const LayoutNode& child : node.children)
        CheckNames(child, missing);
}

TEST_F(LayoutTest, GameLayoutsLoadWithoutErrors)
{
    const fs::path game = Paths::Get().assets / "ui";
    Layouts::Get().SetFolder(game);
    size_t count = 0;
    std::set<std::string> missing;
    for (const fs::directory_entry& file : fs::recursive_directory_iterator(game)) {
        // Layouts are named by their path below the folder without the extension, with subfolders
        // included, as in Popup/Gone. Styles.xml lies in the same folder but isn't a layout.
        const std::string name = fs::relative(file.path(), game).replace_extension().string();
        if (file.path().extension() != ".xml" || name == "Styles")
            continue;
        ++count;
        // A layout that can't be found is skipped here; the comparison of the logged problems at
        // the end is there to catch it.
        if (const auto layout = Layouts::Get().Find(name))
            CheckNames(*layout, missing);
    }
    // Without a minimum, the test would pass on a folder that has no layouts in it.
    EXPECT_GT(count, 150u);
    // Comparing whole collections instead of their sizes makes a failure print the missing names.
    EXPECT_EQ(missing, std::set<std::string>());
    EXPECT_EQ(problems, std::vector<std::string>());
}

} // namespace
} // namespace lantern
