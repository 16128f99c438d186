#include "engine/documents/DocumentJson.h"
#include "engine/documents/DocumentTransaction.h"

#include <gtest/gtest.h>
#include <limits>

namespace lantern {
namespace {

TEST(Document, KeepsNamesAscendingAndKindsApart)
{
    Document document{{"b", 2}, {"10", 2.0}, {"a", true}, {"9", "two"}};
    document.Set("b", 3);

    std::string names;
    for (const auto& [name, value] : document)
        names += name + " ";
    EXPECT_EQ(names, "10 9 a b ");
    EXPECT_EQ(*document.Find<int64_t>("b"), 3);
    EXPECT_FALSE(document.Find<int64_t>("10")) << "a fraction never reads as a whole number";
    EXPECT_EQ(document.Find("10")->AsNumber(), 2.0);
    EXPECT_FALSE(document.Find("a")->AsNumber());
    EXPECT_EQ(document.Get<std::string>("9", ""), "two");
    EXPECT_TRUE(document.GetMap("b").IsEmpty());
    EXPECT_NE(Value(2), Value(2.0));
}

struct MergeCase
{
    const char* what;
    Document stored, written, expected;
};

TEST(DocumentText, ComesBackExactly)
{
    using Whole = std::numeric_limits<int64_t>;
    using Fraction = std::numeric_limits<double>;
    Document inner{{"least", Whole::min()}, {"most", Whole::max()}, {"two", 2.0}, {"small", Fraction::denorm_min()}};
    inner.Set("large", Fraction::max()).Set("third", -1 / 3.0).Set("yes", true).Set("no", false);
    const Document document{{"", ""},
                            {"a \"name\" \\ of\nall", "등불 \\\" \x01 \x7f 🏮"},
                            {"none", Document()},
                            {"inner", Document{{"inner", inner}}}};
    EXPECT_EQ(ReadValue(WriteValue(document)), Value(document));
    // As people and other programs write it.
    EXPECT_EQ(ReadValue("\n{ \"a\" : -1e3 ,\t\"\\u00e9\": 18446744073709551615 } "),
              Value(Document{{"a", -1000.0}, {"é", 18446744073709551615.0}}));
    EXPECT_EQ(ReadValue(R"({"b":1,"c":2,"b":3,"a":4,"b":5})"), Value(Document{{"a", 4}, {"b", 5}, {"c", 2}}));
}

TEST(DocumentText, RefusesWhatIsNoValue)
{
    for (const char* text : {"", "{", "{\"a\":1,}", "{\"a\" 1}", "{a:1}", "{\"a\":1}}", "[1]", "null", "truer", "1 2",
                             "1.2.3", "1e999", "nan", "\"a", "\"a\\", "\"\\x\"", "\"\xff\""})
        EXPECT_THROW(ReadValue(text), StoreError) << text;
    std::string deep;
    for (int i = 0; i < 100000; ++i)
        deep += "{\"a\":";
    EXPECT_THROW(ReadValue(deep), StoreError);
}

TEST(Document, Merge)
{
    const MergeCase cases[] = {
        {"maps merge, other fields stay",
         {{"A", Document{{"x", 1}, {"y", 2}}}, {"B", 1}},
         {{"A", Document{{"y", 3}, {"z", 4}}}},
         {{"A", Document{{"x", 1}, {"y", 3}, {"z", 4}}}, {"B", 1}}},
        {"a value replaces a map", {{"A", Document{{"x", 1}}}}, {{"A", 5}}, {{"A", 5}}},
        {"a map replaces a value", {{"A", 5}}, {{"A", Document{{"x", 1}}}}, {{"A", Document{{"x", 1}}}}},
        {"a whole number becomes a fraction", {{"A", 2}}, {{"A", 2.0}}, {{"A", 2.0}}},
        {"an empty map makes sure of a map", {{"B", 1}}, {{"A", Document{}}}, {{"A", Document{}}, {"B", 1}}},
        {"an empty map deletes nothing", {{"A", Document{{"x", 1}}}}, {{"A", Document{}}}, {{"A", Document{{"x", 1}}}}},
        {"a mark deletes at any depth",
         {{"A", Document{{"x", 1}, {"y", 2}}}},
         {{"A", Document{{"x", DeleteField}}}, {"B", DeleteField}},
         {{"A", Document{{"y", 2}}}}},
        {"marks without a parent create nothing", {{"C", 1}}, {{"A", Document{{"x", DeleteField}}}}, {{"C", 1}}},
        {"marks leave a value in the parent's place alone",
         {{"A", 1}},
         {{"A", Document{{"x", DeleteField}}}},
         {{"A", 1}}},
        {"marks beside values never get stored",
         {},
         {{"A", Document{{"x", DeleteField}, {"y", Document{{"z", 1}, {"w", DeleteField}}}}}},
         {{"A", Document{{"y", Document{{"z", 1}}}}}}},
    };
    for (const MergeCase& test : cases) {
        Document document = test.stored;
        EXPECT_EQ(Merge(document, test.written), test.stored != test.expected) << test.what;
        EXPECT_EQ(document, test.expected) << test.what;
        EXPECT_FALSE(Merge(document, test.written)) << test.what << ", again";
    }
}

} // namespace
} // namespace lantern
