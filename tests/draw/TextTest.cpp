#include "engine/draw/LineBreaks.h"
#include "engine/draw/TextLayout.h"
#include "engine/draw/TextTags.h"
#include "engine/draw/Window.h"

#include <gtest/gtest.h>

namespace lantern {
namespace {

// Lines may end at the bars.
TEST(Text, BreaksLinesInEveryScript)
{
    for (const std::u32string marked :
         {U"A |light, |3-4 |heroes |re-|lit |1/2 |of |HP", U"Бой — |и |в |путь", U"En |route ! |« À |table » |Prêt ?",
          U"Người |hùng |bước |tới", U"등불을 |든 |영웅들!", U"「光」を|守る。|ダンジョン",
          U"もうお出かけ？ |英雄は|10回取り戻す", U"真ん中に|引っ越す", U"ダンジョン：|経験値 |10勝",
          U"挑|战|（第|3关）！", U"走|吧|——”|然后。", U"ผู้|กล้า|ถือ|โคม|ไฟ", U"คน|อื่น ๆ |มา |10 ครั้ง"}) {
        std::u32string text;
        std::vector<size_t> wanted;
        for (char32_t character : marked)
            if (character == U'|')
                wanted.push_back(text.size());
            else
                text += character;
        std::vector<char> breaks;
        FindLineBreaks(text, breaks);
        std::u32string found;
        for (size_t i = 0; i < text.size(); ++i)
            found += (breaks[i] ? U"|" : U"") + std::u32string(1, text[i]);
        EXPECT_EQ(found, marked);
    }
}

TEST(Text, UnknownAndDisabledTagsStayInTheText)
{
    std::u32string characters;
    std::vector<TextSpan> spans;
    ReadTags("a<color=#00ff00>b<size=40>c</size></color> < d <x>", 30, true, characters, spans);
    EXPECT_EQ(characters, U"abc < d <x>");
    ASSERT_EQ(spans.size(), 4u);
    EXPECT_EQ(spans[1].begin, 1u);
    EXPECT_EQ(spans[1].colour, (Colour{0, 1, 0, 1}));
    EXPECT_EQ(spans[2].size, 40);
    EXPECT_EQ(spans[2].colour, (Colour{0, 1, 0, 1}));
    EXPECT_EQ(spans[3].size, 30);
    EXPECT_EQ(spans[3].colour, Colour());

    ReadTags("<size=400>\xff", 30, false, characters, spans);
    EXPECT_EQ(characters, U"<size=400>\uFFFD");
    EXPECT_EQ(spans.size(), 1u);
}

TEST(Text, MeasuresWithoutAWindow)
{
    const float line = MeasureText("x", {}).y;
    struct Case
    {
        const char* text;
        float width;
        int lines;
    };
    for (const Case& c :
         {Case{"", 0, 1}, Case{"one\ntwo", 0, 2}, Case{"\n\ntwo", 0, 3}, Case{"words that go over the edge", 200, 3},
          Case{"Donaudampfschifffahrtsgesellschaft", 200, 3}, // no break, so anywhere
          Case{"trailing space            ", 230, 1}}) {
        const TextLayout layout = LayoutText(c.text, {.width = c.width});
        EXPECT_EQ(layout.lineCount, c.lines) << c.text;
        EXPECT_FLOAT_EQ(layout.size.y, line * static_cast<float>(c.lines)) << c.text;
        if (c.width > 0)
            EXPECT_LE(layout.size.x, c.width + 0.1f) << c.text;
    }
    // The fast path for numbers has the same result.
    EXPECT_NEAR(MeasureText("18.4K", {}).x + MeasureText("AB", {}).x, MeasureText("18.4KAB", {}).x, 0.5f);
}

TEST(Text, ShrinksOnlyUntilItFits)
{
    const float line = MeasureText("x", {}).y;
    const std::string word = "Donaudampfschifffahrtsgesellschaft";
    const float whole = MeasureText(word, {}).x;
    struct Case
    {
        const char* situation;
        std::string text;
        float width;
        Vec2 room;
        float fontSize;
        int lines;
    };
    for (const Case& c :
         {Case{"all fits", word, 0, {whole, 0}, 30, 1}, Case{"one line", word, 0, {whole / 2, 0}, 15, 1},
          Case{"hopeless", word, 0, {whole / 9, 0}, 10, 1},
          Case{"the next smaller one", word, 0, {whole * 0.98f, 0}, 29, 1},
          Case{"fewer lines", "words that go over the edge", 200, {200, 2 * line}, 28, 2},
          Case{"a word stays whole", word, whole * 0.8f, {whole * 0.8f, 9 * line}, 24, 1},
          Case{"for that it would get too small", word, whole / 2, {whole / 2, 9 * line}, 21, 2},
          Case{"tags, too", "<size=60>" + word + "</size>", 0, {whole, 0}, 15, 1}}) {
        const TextStyle style{.width = c.width, .shrinkToFit = c.room};
        const TextLayout layout = LayoutText(c.text, style);
        EXPECT_EQ(layout.fontSize, c.fontSize) << c.situation;
        EXPECT_EQ(layout.lineCount, c.lines) << c.situation;
    }
}

TEST(Text, LongTextEndsInEllipsis)
{
    const std::string text = "Who joins the Little Lamps?";
    const auto cut = [&](float width) { return MeasureText(text, {.width = width, .ellipsis = true}).x; };
    const float whole = MeasureText(text, {}).x;
    EXPECT_FLOAT_EQ(cut(whole + 1), whole) << "nothing is missing";
    EXPECT_NEAR(cut(MeasureText("Who joins…", {}).x + 1), MeasureText("Who joins…", {}).x, 0.5f);
    EXPECT_NEAR(cut(MeasureText("Who joins …", {}).x + 1), MeasureText("Who joins…", {}).x, 0.5f) << "no space before";
    EXPECT_FLOAT_EQ(MeasureText("שלום", {.width = 300, .ellipsis = true}).x, MeasureText("שלום", {}).x);
}

TEST(Text, CentredLinesAreBalanced)
{
    const std::string text = "monsters walk through the dark and sing it";
    const float word = MeasureText("it", {}).x;
    const TextStyle left{.width = MeasureText("monsters walk through the dark and sing", {}).x + word / 2};
    const float longest = MeasureText(text, left).x;
    TextStyle centred = left;
    centred.align = TextAlign::Centre;
    const TextLayout even = LayoutText(text, centred);
    EXPECT_EQ(even.lineCount, 2);
    EXPECT_LT(even.size.x, longest * 0.7f);
    // Words aren't cut for it.
    const std::string compound = "Donaudampfschifffahrtsgesellschaft";
    centred.width = MeasureText(compound, {}).x + 1;
    EXPECT_FLOAT_EQ(MeasureText(compound + " it", centred).x, MeasureText(compound, {}).x);
}

TEST(Text, LayoutIsOutdatedAfterTheWindowIsResized)
{
    Window::Get().Open({.width = 540, .height = 960, .headless = true});
    TextLayout layout = LayoutText("18.4K", {.size = 40, .outline = 4});
    ASSERT_EQ(layout.glyphs.size(), 10u);
    EXPECT_TRUE(layout.IsCurrent());
    Window::Get().BeginFrame();
    EXPECT_TRUE(layout.IsCurrent());
    Window::Get().SetSize(270, 480);
    Window::Get().BeginFrame().DrawText(layout, {}); // harmless
    EXPECT_FALSE(layout.IsCurrent());
    // In a tinted text, outlines and characters with a colour tag keep their colour.
    layout = LayoutText("1<color=#00ff00>2</color>", {.size = 40, .outline = 4});
    ASSERT_EQ(layout.glyphs.size(), 4u);
    EXPECT_TRUE(layout.glyphs[0].keepsColour && layout.glyphs[1].keepsColour);
    EXPECT_FALSE(layout.glyphs[2].keepsColour);
    EXPECT_TRUE(layout.glyphs[3].keepsColour);
    Window::Get().Close();
}

TEST(Text, LayoutIsOutdatedOnceWhenGlyphsFillTooManyPages)
{
    Window::Get().Open({.width = 540, .height = 960, .headless = true});
    TextLayout layout = LayoutText("18.4K", {});
    for (float size = 600; layout.IsCurrent() && size < 700; ++size) {
        LayoutText("ABCDEFGHIJKLMNOPQRSTUVWXYZ", {.size = size});
        Window::Get().BeginFrame();
    }
    EXPECT_FALSE(layout.IsCurrent());
    layout = LayoutText("18.4K", {});
    Window::Get().BeginFrame();
    EXPECT_TRUE(layout.IsCurrent());
    Window::Get().Close();
}

} // namespace
} // namespace lantern
