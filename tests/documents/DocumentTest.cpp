#include "engine/documents/Document.h"

#include <gtest/gtest.h>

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
