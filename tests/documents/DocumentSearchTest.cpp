#include "DocumentStoreFixture.h"

#include <algorithm>
#include <set>
#include <string>
#include <utility>
#include <vector>

namespace lantern {
namespace {

using DocumentSearchTest = DocumentStoreFixture;

std::string Names(const std::vector<DocumentSnapshot>& found)
{
    std::string names;
    for (const DocumentSnapshot& snapshot : found)
        names += snapshot.id + " ";
    return names;
}

TEST_F(DocumentSearchTest, FindsByTextExactly)
{
    Finish(store.Merge({"Names", "a"}, {{"Name", "bob"}}));
    Finish(store.Merge({"Names", "b"}, {{"Name", "bobby"}}));
    Finish(store.Merge({"Names_2", "c"}, {{"Name", "bob"}}));
    Finish(store.Merge({"Names", "d"}, {{"Name", Document{{"Name", "bob"}}}}));
    EXPECT_EQ(Names(Finish(otherGame.Query(DocumentQuery("Names", "Name").Equals("bob")))), "a ");
    EXPECT_EQ(Names(Finish(otherGame.Query(DocumentQuery("Names", "Name").Equals("BOB")))), "");

    Finish(store.Merge({"Names", "a"}, {{"Name", "rob"}}));
    Finish(store.Remove({"Names", "b"}));
    EXPECT_EQ(Names(Finish(otherGame.Query(DocumentQuery("Names", "Name").Equals("bob")))), "");
    EXPECT_EQ(Names(Finish(otherGame.Query(DocumentQuery("Names", "Name").Equals("rob")))), "a ");
    EXPECT_THROW(Finish(store.Query(DocumentQuery("Names", "Other").Equals("bob"))), StoreError);

    Finish(store.Merge({"Names", "b"}, {{"Name", "bob\xFF"}})); // a broken letter
    const auto broken = Finish(otherGame.Query(DocumentQuery("Names", "Name").Equals("bob\xFF")));
    EXPECT_EQ(Names(broken), "b ");
    EXPECT_EQ(Names(Finish(otherGame.Query(
                  DocumentQuery("Names", "Name").Equals(broken.at(0).data.Get<std::string>("Name", ""))))),
              "b ")
        << "as it is stored";
}

TEST_F(DocumentSearchTest, FindsNumbersBetweenBounds)
{
    const std::pair<const char*, Value> ratings[] = {{"a", 1000},   {"b", 1000.5}, {"c", 1500}, {"d", 1500.0},
                                                     {"e", 2000.0}, {"f", "1500"}, {"g", true}};
    for (const auto& [id, rating] : ratings)
        Finish(store.Merge({"Arena", id}, {{"Rating", rating}}));
    auto found = Finish(store.Query(DocumentQuery("Arena", "Rating").Above(1000.0).Below(2000)));
    std::sort(found.begin(), found.end(), [](auto& left, auto& right) { return left.id < right.id; });
    EXPECT_EQ(Names(found), "b c d ") << "both bounds are left out; whole numbers and fractions compare by value";
}

TEST_F(DocumentSearchTest, LimitedQueriesDontAlwaysOfferTheLowest)
{
    for (int i = 0; i < 50; ++i)
        Finish(store.Merge({"Guild", std::to_string(i)}, {{"Week_20261227", Document{{"Rating", i}}}}));
    const auto query = DocumentQuery("Guild", "Week_20261227.Rating").Above(-1).Below(50).Limit(10);
    const std::string first = Names(Finish(store.Query(query)));
    EXPECT_NE(first, Names(Finish(store.Query(query))));
    EXPECT_EQ(std::count(first.begin(), first.end(), ' '), 10);
}

// With more matches than the limit, each has a chance to be returned, and none from outside the bounds.
TEST_F(DocumentSearchTest, LimitedQueryCanReturnAnyMatch)
{
    for (int rating = 1000; rating < 1050; ++rating) {
        WriteBatch teams;
        for (int i = 0; i < 20; ++i)
            teams.Merge({"Arena", std::to_string(20 * rating + i)}, {{"Rating", rating}});
        Finish(store.Commit(std::move(teams)));
    }
    std::set<std::string> names;
    for (int i = 0; i < 100; ++i)
        for (const DocumentSnapshot& team :
             Finish(store.Query(DocumentQuery("Arena", "Rating").Above(1004).Below(1045).Limit(20)))) {
            const auto rating = team.data.Get<int64_t>("Rating", 0);
            EXPECT_TRUE(rating > 1004 && rating < 1045) << rating;
            names.insert(team.id);
        }
    EXPECT_GT(names.size(), 600u) << "of 800";
}

TEST_F(DocumentSearchTest, OrdersByAnotherField)
{
    const auto guild = [](int free, int64_t time) { return Document{{"Free", free}, {"Time", time}}; };
    Finish(store.Merge({"Guild", "old"}, {{"Data", guild(3, 100)}}));
    Finish(store.Merge({"Guild", "full"}, {{"Data", guild(0, 500)}}));
    Finish(store.Merge({"Guild", "new"}, {{"Data", guild(1, 400)}}));
    Finish(store.Merge({"Guild", "middle"}, {{"Data", guild(2, 300)}}));
    Finish(store.Merge({"Guild", "timeless"}, {{"Data", Document{{"Free", 5}}}}));
    const auto query = DocumentQuery("Guild", "Data.Free").AtLeast(1).HighestBy("Data.Time");
    EXPECT_EQ(Names(Finish(store.Query(query))), "new middle old ");
    EXPECT_EQ(Names(Finish(store.Query(DocumentQuery(query).Limit(2)))), "new middle ");

    // However many newer ones are full.
    for (int i = 0; i < 1000;) {
        WriteBatch full;
        for (int end = i + 20; i < end; ++i)
            full.Merge({"Guild", std::to_string(i)}, {{"Data", guild(0, 1000 + i)}});
        Finish(store.Commit(std::move(full)));
    }
    Finish(store.Merge({"Guild", "newest"}, {{"Data", guild(1, 2000)}}));
    const std::string found = Names(Finish(store.Query(DocumentQuery(query).Limit(3))));
    EXPECT_TRUE(found.starts_with("newest ")) << found;
    EXPECT_EQ(std::ranges::count(found, ' '), 3) << found;
}

} // namespace
} // namespace lantern
