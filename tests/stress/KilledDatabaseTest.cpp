// PostgreSQL is killed at random moments while many save. It restarts, all writers go on, and what was reported as
// saved is there. Needs a server of its own: tests/with_postgres build/test/test_stress
#include "../documents/StoreFixture.h"
#include "engine/documents/DocumentDatabase.h"
#include "Stress.h"

#include <csignal>
#include <fstream>
#include <random>

namespace lantern {
namespace {

constexpr int Writers = 8;

// Counts up in two documents at once, without end.
class Writer
{
public:
    Writer(const std::filesystem::path& world, int number) : m_name(std::to_string(number))
    {
        m_thread = std::jthread([=, this](std::stop_token stop) { Save(world, stop); });
    }

    void Stop()
    {
        m_thread.request_stop();
        m_thread.join();
    }
    const std::string& GetName() const { return m_name; }
    int64_t CountSaved() const { return m_saved; }

private:
    void Save(const std::filesystem::path& world, std::stop_token stop)
    {
        std::optional<DocumentDatabase> database;
        while (!stop.stop_requested()) {
            const int64_t next = m_saved + 1;
            try {
                if (!database) // the server may be killed while this is opened, too
                    database.emplace(world, WorldDefinition());
                database->Write([&](DocumentTransaction& documents) {
                    documents.Merge({"User", m_name}, {{"Count", next}});
                    documents.Merge({"Receipts", m_name}, {{"Count", next}});
                });
            } catch (const ConnectionLost&) {
                continue; // it may have been saved; repeating it does no harm
            }
            m_saved = next;
        }
    }

    const std::string m_name;
    std::atomic<int64_t> m_saved = 0;
    std::jthread m_thread;
};

// By the folder in its address.
pid_t FindServer()
{
    const std::string address = GetTestDatabase();
    std::ifstream file(address.substr(address.find("host=") + 5) + "/data/postmaster.pid");
    pid_t id = 0;
    file >> id;
    return id;
}

TEST(KilledDatabase, KeepsReportedSaves)
{
    if (!GetTestDatabase())
        GTEST_SKIP() << "needs a PostgreSQL server";
    const int kills = GetStressOptions().count ? GetStressOptions().count : 6;
    std::mt19937_64 random(GetStressOptions().seed);
    const TestFolder folder;
    const std::filesystem::path world = folder.path / "world.db";
    DocumentDatabase(world, {}); // makes it

    std::deque<Writer> writers;
    for (int number = 0; number < Writers; ++number)
        writers.emplace_back(world, number);
    for (int kill = 0; kill < kills; ++kill) {
        std::this_thread::sleep_for(std::chrono::milliseconds(200 + random() % 500));
        pid_t server = 0; // it may still be on its way back
        ASSERT_TRUE(RunFramesUntil([&] { return (server = FindServer()) > 0; }));
        ::kill(server, std::array{SIGKILL, SIGQUIT, SIGINT}[kill % 3]); // killed, crashed, restarted by its operator
        const int64_t before = writers.front().CountSaved();
        EXPECT_TRUE(RunFramesUntil([&] { return writers.front().CountSaved() > before + 1; }))
            << "no more saves succeed";
    }
    const auto read = [&](const std::function<void(DocumentReader&)>& work) {
        const auto isRead = [&] {
            try {
                DocumentDatabase(world, {}).Read(work);
                return true;
            } catch (const ConnectionLost&) { // the server is still on its way back
                return false;
            }
        };
        EXPECT_TRUE(RunFramesUntil(isRead));
    };
    int64_t saves = 0;
    for (Writer& writer : writers) {
        writer.Stop();
        saves += writer.CountSaved();
        read([&](DocumentReader& documents) {
            const auto count = documents.Get({"User", writer.GetName()}).data.Get<int64_t>("Count", 0);
            EXPECT_GE(count, writer.CountSaved()) << "lost what was reported as saved";
            EXPECT_EQ(documents.Get({"Receipts", writer.GetName()}).data.Get<int64_t>("Count", 0), count);
        });
    }
    std::printf("%d times killed, %lld saves reported\n", kills, static_cast<long long>(saves));
}

} // namespace
} // namespace lantern
