#include "engine/documents/DocumentStore.h"

#include "DocumentStoreFixture.h"
#include "engine/documents/DocumentJson.h"

#include <cmath>
#include <fmt/format.h>
#include <limits>
#include <map>
#include <set>
#include <sstream>
#include <thread>

namespace lantern {
namespace {

using DocumentStoreTest = DocumentStoreFixture;

TEST_F(DocumentStoreTest, GetReturnsOnlyRequestedFields)
{
    Finish(store.Merge({"User", "ann"}, {{"Gold", 5}, {"Name", "Ann"}}));
    Finish(store.Get({"User", "ann"})); // all of it is known from here on
    const Document chosen = Finish(store.Transact(
        [](DocumentTransaction& documents) { return documents.Get({"User", "ann"}, {"Gold", "Block"}).data; }));
    EXPECT_EQ(chosen, (Document{{"Gold", 5}}));
}

TEST_F(DocumentStoreTest, KeepsEveryValueAsItWas)
{
    const Document written{
        {"whole", std::numeric_limits<int64_t>::max()},
        {"smallest", std::numeric_limits<int64_t>::min()},
        {"fraction", 2.0},
        {"third", 1.0 / 3},
        {"huge", std::numeric_limits<double>::max()},
        {"tiny", std::numeric_limits<double>::denorm_min()},
        {"no", false},
        {"text", "밤길 \"등불\"\n\\ \x01"},
        {"63902000000:O'Brien; DROP TABLE document--.a.b*", Document{{"", Document{}}, {"한", 1}}},
        {"zero", std::string("\0", 1)},
    };
    const DocumentReference document{"Odd'names\"", "Größe; --"};
    EXPECT_FALSE(Finish(store.Get(document)).exists);
    Finish(store.Merge(document, written));

    const DocumentSnapshot read = Finish(otherGame.Get(document));
    EXPECT_TRUE(read.exists);
    EXPECT_EQ(read.id, document.id);
    EXPECT_EQ(read.data, written);
}

TEST_F(DocumentStoreTest, RejectsNanAndInfinity)
{
    const DocumentReference document{"Arena", "a"};
    Finish(store.Merge(document, {{"Rating", 1}}));
    for (const double number : {std::nan(""), std::numeric_limits<double>::infinity()})
        EXPECT_THROW(Finish(store.Merge(document, {{"A", 1}, {"Rating", number}})), StoreError);
    EXPECT_EQ(Get(document), (Document{{"Rating", 1}})) << "a refused write leaves nothing behind";
}

TEST_F(DocumentStoreTest, RejectsInvalidUtf8AndZeroBytes)
{
    Finish(store.Merge({"Names", "a"}, {{"Name", "한"}}));
    const std::string texts[] = {{"a\0b", 3}, "a\xFF", "\xED\xA0\x80", "\xC0\xAF", "\xF4\x90\x80\x80", "cut \xED\x95"};
    for (const std::string& text : texts) {
        SCOPED_TRACE(testing::PrintToString(text));
        EXPECT_THROW(Finish(store.Get({text, "a"})), AccessDenied);
        EXPECT_THROW(Finish(store.Get({"Names", text})), AccessDenied);
        EXPECT_THROW(Finish(store.Merge({text, "a"}, {{"A", 1}})), AccessDenied);
        EXPECT_THROW(Finish(store.Merge({"Names", text}, {{"A", 1}})), AccessDenied);
        EXPECT_THROW(Finish(store.Remove({"Names", text})), AccessDenied);
        EXPECT_THROW(Finish(store.Query(DocumentQuery("Names", "Name").Equals("한").Select({text}))), AccessDenied);
        EXPECT_THROW(Finish(store.Query(DocumentQuery("Names" + text, "Name").Equals("한"))), AccessDenied);
        EXPECT_THROW(Finish(store.Query(DocumentQuery("Guild", "Week_" + text + ".Rating").Above(0))), AccessDenied);
        if (IsBehindService() && text != texts[0])
            continue; // the client replaces invalid UTF-8 before
        EXPECT_THROW(Finish(store.Merge({"Names", "a"}, {{text, 1}})), AccessDenied);
        EXPECT_THROW(Finish(store.Merge({"Names", "a"}, {{text, DeleteField}})), AccessDenied);
    }
    EXPECT_THROW(Finish(store.Merge({"Names", "a"}, {{"Name", texts[0]}})), AccessDenied)
        << "the index holds only its beginning";
    EXPECT_EQ(Get({"Names", "a"}), (Document{{"Name", "한"}}));
}

TEST_F(DocumentStoreTest, MergesAndRemoves)
{
    const DocumentReference document{"User", "u"};
    Finish(store.Merge(document, {{"A", Document{{"old", DeleteField}}}, {"B", DeleteField}}));
    EXPECT_FALSE(Finish(store.Get(document)).exists) << "marks for deletion make no document";

    Finish(store.Merge(document, {{"A", Document{{"x", 1}, {"y", 2}}}, {"B", 1}}));
    Finish(otherGame.Merge(document, {{"A", Document{{"x", DeleteField}, {"z", 3}}}, {"B", Document{}}}));
    EXPECT_EQ(Get(document), (Document{{"A", Document{{"y", 2}, {"z", 3}}}, {"B", Document{}}}));

    Finish(store.Remove(document));
    Finish(store.Remove(document));
    EXPECT_FALSE(Finish(otherGame.Get(document)).exists);
}

TEST_F(DocumentStoreTest, AppendOnlyDocumentKeepsNewestFields)
{
    for (int i = 1000; i < 1100; ++i)
        Finish(store.Merge({"Chat", "KOREAN"}, {{std::to_string(i), i}}));
    const Document chat = Get({"Chat", "KOREAN"});
    EXPECT_GE(chat.Size(), 20u);
    EXPECT_LT(chat.Size(), 40u);
    EXPECT_EQ(chat.Get<int64_t>("1099", 0), 1099);
}

TEST_F(DocumentStoreTest, WriterAndReaderSeeSameVersion)
{
    const DocumentReference document{"User", "ann"};
    DocumentDatabase database(file, MakeOpenWorld());
    const auto write = [&](std::initializer_list<Document> steps) {
        DocumentVersion version;
        database.Write([&](DocumentTransaction& documents) {
            for (const Document& step : steps)
                documents.Merge(document, step);
            documents.Get(document);
            version = database.GetVersion(document);
        });
        return version;
    };
    const auto read = [&] {
        DocumentVersion version;
        database.Read([&](DocumentReader&) { version = database.GetVersion(document); });
        return version;
    };
    const DocumentVersion first = write({{{"Gold", 1}}});
    const DocumentVersion second = write({{{"Gold", 2}}, {{"Gold", 3}}});
    EXPECT_NE(first, second);
    EXPECT_EQ(read(), second);
    EXPECT_EQ(write({{{"Gold", 3}}}), second) << "nothing has changed";
}

// The last writer knows the size, and measures again after another one has changed the document.
TEST_F(DocumentStoreTest, ChangesReportStoredSize)
{
    DocumentDatabase database(file, MakeOpenWorld()), elsewhere(file, MakeOpenWorld());
    const auto expectSize = [&](DocumentDatabase& writer, const DocumentReference& document, const Document& fields) {
        size_t bytes = 0;
        writer.Write([&](DocumentTransaction& documents) {
            documents.Merge(document, fields);
            bytes = writer.MeasureChanges().front().bytes;
        });
        SqlRows stored = writer.GetSql().Select("SELECT sum(octet_length(field.name) + octet_length(value) + 40)"
                                                " FROM field JOIN document ON document.id = document"
                                                " WHERE document.name = ?",
                                                document.id);
        ASSERT_TRUE(stored.Next());
        EXPECT_EQ(bytes, stored.GetInteger(0)) << WriteFields(fields);
    };
    const DocumentReference user{"User", "ann"};
    expectSize(database, user, {{"Gold", 1}, {"Name", "한"}});
    expectSize(database, user, {{"Gold", 1000}, {"Map", Document{{"a", "x"}}}});
    expectSize(elsewhere, user, {{"Map", Document{{"b", std::string(1000, 'y')}}}});
    expectSize(database, user, {{"Map", Document{{"a", DeleteField}}}, {"Name", DeleteField}});
    expectSize(database, user, {{"Gold", 2}});
    for (int i = 1000; i < 1100; ++i) // a document that loses its beginning
        expectSize(database, {"Chat", "KOREAN"}, {{std::to_string(i), i}});
}

TEST_F(DocumentStoreTest, ConcurrentAppendsLoseNothingAndLeaveNoOrphans)
{
    constexpr int Speakers = 4, Lines = 40;
    const DocumentReference channel{"Chat", "KOREAN"};
    WorldDefinition world = MakeOpenWorld();
    world.appendOnlyRules[0].kept = Speakers * Lines;
    DocumentDatabase database(file, world);
    const auto talk = [&](int speaker) {
        DocumentDatabase own(file, world);
        for (int i = 0; i < Lines; ++i) {
            const Document line{{std::to_string(i) + ":" + std::to_string(speaker), "hi"}};
            own.Write([&](DocumentTransaction& documents) { documents.Merge(channel, line); }, Durability::ProcessEnd,
                      {{channel}});
        }
    };
    const auto letAllTalk = [&](const std::function<void()>& meanwhile) {
        std::vector<std::jthread> speakers;
        for (int speaker = 0; speaker < Speakers; ++speaker)
            speakers.emplace_back(talk, speaker);
        meanwhile();
    };
    letAllTalk([] {});
    EXPECT_EQ(Get(channel).Size(), Speakers * Lines);
    database.Read([&](DocumentReader&) { EXPECT_EQ(database.GetVersion(channel).change, Speakers * Lines); });

    letAllTalk([&] {
        for (int i = 0; i < 10; ++i)
            database.Write([&](DocumentTransaction& documents) { documents.Remove(channel); });
    });
    SqlRows lost = database.GetSql().Select(
        "SELECT count(*) FROM field WHERE NOT EXISTS (SELECT 1 FROM document WHERE id = field.document)");
    ASSERT_TRUE(lost.Next());
    EXPECT_EQ(lost.GetInteger(0), 0);
}

TEST_F(DocumentStoreTest, SeveralAreReadAtOnce)
{
    Finish(store.Merge({"User", "a"}, {{"Gold", 1}, {"Text", "x"}}));
    Finish(store.Merge({"User_2", "a"}, {{"Gold", 2}}));
    const auto read = [](DocumentTransaction& documents) {
        return documents.GetAll({{"User_2", "a"}, {"User", "none"}, {"User", "a"}, {"User_2", "a"}}, {"Gold"});
    };
    const std::vector<DocumentSnapshot> found = Finish(otherGame.Transact(read));
    ASSERT_EQ(found.size(), 4u);
    EXPECT_EQ(found[0].data, (Document{{"Gold", 2}}));
    EXPECT_FALSE(found[1].exists);
    EXPECT_EQ(found[2].data, (Document{{"Gold", 1}}));
    EXPECT_EQ(found[3].data, found[0].data);
}

TEST_F(DocumentStoreTest, ATransactionSeesTheFieldsThatItAsksFor)
{
    const DocumentReference user{"User", "u"};
    Finish(store.Merge(user, {{"A", 1}, {"B", 2}, {"C", 3}}));
    const auto read = [=](DocumentTransaction& documents) {
        const Document whole = documents.Get(user).data; // known from here on
        documents.Merge(user, {{"B", 4}, {"C", 5}});
        return Document{{"whole", whole}, {"some", documents.Get(user, {"B", "Missing"}).data}};
    };
    EXPECT_EQ(Finish(store.Transact(read)),
              (Document{{"whole", Document{{"A", 1}, {"B", 2}, {"C", 3}}}, {"some", Document{{"B", 4}}}}));
}

// Whatever one transaction does to a few documents, in whichever order.
TEST_F(DocumentStoreTest, RandomTransactionsMatchModel)
{
    DocumentDatabase database(file, MakeOpenWorld());
    std::minstd_rand random(1);
    const auto pick = [&](int count) { return static_cast<int>(random() % count); };
    const std::string ids[] = {"a", "b", "c"};
    const std::string names[] = {"Name", "Data", "Week_1"};
    const auto makeValue = [&](const std::string& name) -> Value {
        if (pick(4) == 0)
            return DeleteField;
        if (name == "Name" || pick(5) == 0)
            return pick(5);
        const char* inner = name == "Data" ? "Time" : "Rating";
        return Document{{inner, pick(3) == 0 ? Value(DeleteField) : Value(pick(5))},
                        {std::to_string(pick(3)), pick(3)}};
    };
    const auto findAll = [](DocumentReader& documents, const char* path) {
        std::string found;
        for (const DocumentSnapshot& guild : documents.Query(DocumentQuery("Guild", path).AtLeast(0).HighestBy(path)))
            found += fmt::format("{}{} ", guild.id, *guild.data.FindPath(path)->AsNumber());
        return found;
    };
    std::map<std::string, Document> expected; // those that are there
    const auto check = [&](DocumentReader& documents) {
        for (const std::string& id : ids) {
            const DocumentSnapshot read = documents.Get({"Guild", id});
            EXPECT_EQ(read.exists, expected.contains(id));
            EXPECT_EQ(read.data, read.exists ? expected[id] : Document());
        }
        for (const char* path : {"Data.Time", "Week_1.Rating"}) {
            std::set<std::string> ranked;
            for (const auto& [id, content] : expected)
                if (const Value* value = content.FindPath(path); value && value->AsNumber())
                    ranked.insert(fmt::format("{}{}", id, *value->AsNumber()));
            std::istringstream found(findAll(documents, path));
            EXPECT_EQ(std::set<std::string>(std::istream_iterator<std::string>(found), {}), ranked) << path;
        }
    };
    for (int round = 0; round < 300 && !HasFailure(); ++round) {
        const std::map<std::string, Document> before = expected;
        database.Write([&](DocumentTransaction& documents) {
            expected = before; // others may have been faster
            for (int step = pick(8); step >= 0; --step) {
                const std::string id = ids[pick(3)], name = names[pick(3)];
                if (pick(6) == 0) {
                    documents.Remove({"Guild", id});
                    expected.erase(id);
                } else if (pick(6) == 0) {
                    check(documents);
                } else {
                    const Document fields{{name, makeValue(name)}, {"Other", pick(2)}};
                    documents.Merge({"Guild", id}, fields);
                    Merge(expected[id], fields);
                }
            }
            for (const DocumentChange& change : database.MeasureChanges()) {
                size_t bytes = 0;
                for (const auto& [name, value] :
                     expected.contains(change.document.id) ? expected[change.document.id] : Document())
                    bytes += name.size() + WriteValue(value).size() + 40;
                EXPECT_EQ(change.bytes, bytes);
            }
        });
        const std::vector<DocumentChange> changes = database.GetChanges();
        database.Read(check);
        for (const DocumentChange& change : changes) {
            const auto found = before.find(change.document.id);
            Document content = found == before.end() ? Document() : found->second;
            for (const auto& [name, value] : change.before)
                EXPECT_EQ(*content.Find(name), value);
            for (const auto& [name, value] : change.before)
                content.Erase(name);
            for (const auto& [name, value] : change.after)
                content.Set(name, value);
            EXPECT_EQ(content, expected.contains(change.document.id) ? expected[change.document.id] : Document());
        }
    }
}

TEST_F(DocumentStoreTest, AppliesWritesInTheirOrder)
{
    for (int i = 1; i <= 200; ++i)
        store.Merge({"User", "u"}, {{"Count", i}}).Forget();
    EXPECT_EQ(Get({"User", "u"}), (Document{{"Count", 200}}));
}

// --- several at once ---

TEST_F(DocumentStoreTest, BatchesHappenAsAWhole)
{
    Finish(store.Merge({"User", "old"}, {{"A", 1}}));
    WriteBatch batch;
    batch.Merge({"User", "a"}, {{"A", 1}}).Remove({"User", "old"}).Merge({"User", "b"}, {{"A", std::nan("")}});
    EXPECT_THROW(Finish(store.Commit(batch)), StoreError);
    EXPECT_FALSE(Finish(store.Get({"User", "a"})).exists);
    EXPECT_TRUE(Finish(store.Get({"User", "old"})).exists);
}

TEST_F(DocumentStoreTest, TransactionsDontOverlap)
{
    const auto addOne = [](DocumentTransaction& documents) {
        const int64_t count = documents.Get({"User", "u"}).data.Get<int64_t>("Count", 0);
        documents.Merge({"User", "u"}, {{"Count", count + 1}});
        return count + 1;
    };
    std::vector<Task<int64_t>> tasks;
    for (int i = 0; i < 100; ++i) {
        tasks.push_back(store.Transact(addOne));
        tasks.push_back(otherGame.Transact(addOne));
    }
    std::set<int64_t> results;
    for (Task<int64_t>& task : tasks)
        results.insert(Finish(std::move(task)));
    EXPECT_EQ(results.size(), 200u);
    EXPECT_EQ(*results.rbegin(), 200);
}

// --- listening ---

TEST_F(DocumentStoreTest, ListenersHearOfEveryChangeFromAnyGame)
{
    const DocumentReference chat{"Chat", "KOREAN"};
    std::vector<DocumentSnapshot> updates;
    DocumentListener listener = store.Listen(chat, [&](const DocumentSnapshot& state) { updates.push_back(state); });
    EXPECT_TRUE(updates.empty());
    ASSERT_TRUE(RunFramesUntil([&] { return updates.size() == 1; }));
    EXPECT_FALSE(updates[0].exists);

    Finish(otherGame.Merge(chat, {{"1:Bob", "hello"}}));
    ASSERT_TRUE(RunFramesUntil([&] { return updates.size() == 2; }));
    Finish(store.Merge(chat, {{"2:Ann", "hi"}}));
    ASSERT_TRUE(RunFramesUntil([&] { return updates.size() == 3; }));
    EXPECT_EQ(updates[2].data, (Document{{"1:Bob", "hello"}, {"2:Ann", "hi"}}));

    Finish(otherGame.Merge(chat, {{"1:Bob", "hello"}})); // changes nothing
    Finish(otherGame.Merge({"Chat", "ENGLISH"}, {{"1:Bob", "hello"}}));
    Finish(otherGame.Remove(chat));
    ASSERT_TRUE(RunFramesUntil([&] { return updates.size() == 4; }));
    EXPECT_FALSE(updates[3].exists);
}

TEST_F(DocumentStoreTest, FailingListenerDoesntAffectOthers)
{
    int errors = 0;
    Scheduler::Get().SetErrorSink([&](std::exception_ptr) { ++errors; });
    const auto fail = [](const DocumentSnapshot&) { throw std::runtime_error("can't read this"); };
    const DocumentListener failing = store.Listen({"Chat", "a"}, fail);
    EXPECT_TRUE(RunFramesUntil([&] { return errors == 1; }));
    EXPECT_FALSE(Finish(store.Get({"Chat", "a"})).exists);
    Scheduler::Get().SetErrorSink({});
}

TEST_F(DocumentStoreTest, NothingArrivesAfterAListenerHasStopped)
{
    int updates = 0;
    DocumentListener listener;
    const DocumentListener first = store.Listen({"Chat", "a"}, [&](const DocumentSnapshot& state) {
        if (!state.exists)
            return;
        // The second listener's update is queued when it stops: the store notifies all listeners before it answers.
        store.Get({"Chat", "a"}).Forget();
        Scheduler::Get().WaitForWork();
        listener.Stop();
    });
    listener = store.Listen({"Chat", "a"}, [&](const DocumentSnapshot&) { ++updates; });
    ASSERT_TRUE(RunFramesUntil([&] { return updates == 1; }));
    Finish(store.Merge({"Chat", "a"}, {{"x", 1}}));
    ASSERT_TRUE(RunFramesUntil([&] { return !listener; }));
    Finish(store.Merge({"Chat", "a"}, {{"x", 2}}));
    Finish(store.Get({"Chat", "a"}));
    EXPECT_EQ(updates, 1);
}

} // namespace
} // namespace lantern
