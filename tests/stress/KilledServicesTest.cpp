// Services of one world are killed at random moments while games save through them, and begin anew under the same
// addresses. The games go on as if nothing had been: each save that was reported is there, and once.
#include "../core/FreePort.h"
#include "../documents/TestStore.h"
#include "cloud/WorldStore.h"
#include "engine/services/Accounts.h"
#include "Stress.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <deque>
#include <random>
#include <unistd.h>

namespace lantern {
namespace {

constexpr int Services = 2;
constexpr int ClientsPerService = 3;

// Runs one service in a process of its own, on the port that the test picked, until it is killed.
// "open" is printed only once the host has been constructed, and the test waits for that line
// before it makes the first clients.
void Serve(std::span<const std::string> arguments)
{
    const std::filesystem::path folder = arguments[0];
    ServiceSettings settings{
        .worldFile = folder / "world.db", .world = MakeWorldWithoutBots(), .listenAt = "127.0.0.1"};
    settings.port = static_cast<uint16_t>(std::stoi(arguments[1]));
    settings.certificate = folder / SelfSignedCertificateFile;
    settings.key = folder / SelfSignedKeyFile;
    settings.callsPerSecond = settings.signInsPerSecond = 0;
    const WorldHost host(settings);
    std::puts("open");
    // Standard output is a pipe here, so it is buffered in blocks. This process never returns from
    // the loop below, so without the flush the line would stay in the buffer and the test would
    // wait for it in vain.
    std::fflush(stdout);
    for (;;)
        pause();
}
const bool g_added = AddStressProcess("serve", Serve);

// Large enough that only what is new travels.
std::string MakeText(int64_t count)
{
    // Gives 2000 to 10999 letters. The length depends on the count alone, so Check can make the
    // same text again: 9 gives 2000 + 8973 letters, 10 gives 2000 + 970.
    return std::string(2000 + count * 997 % 9000, 'x');
}

// Counts up in a player's documents, and subscribes to them, as the player's other clients do.
class TestClient
{
public:
    TestClient(const WorldAddress& address, const std::filesystem::path& profile)
        : m_store([=](BackendStatus& status) { return OpenRemoteWorld(address, status, std::chrono::minutes(10)); }),
          m_accounts(m_store, profile),
          m_task(Play())
    {
    }

    // A task that is done ends the wait as well, because m_saved can't grow any more once Play has
    // ended.
    void SaveOnce()
    {
        const int64_t before = m_saved;
        EXPECT_TRUE(RunFramesUntil([&] { return m_saved > before || m_task.IsDone(); }));
    }

    void Stop()
    {
        // Play looks at this flag only between two saves, so a save that is under way is still
        // completed and counted. Only after that is m_saved final, which is why the listener's
        // last value is awaited after the task and not before.
        m_isStopping = true;
        EXPECT_NO_THROW(Finish(std::move(m_task)));
        EXPECT_TRUE(
            RunFramesUntil([&] { return m_received == std::to_string(m_saved) || testing::Test::HasFailure(); }));
    }

    // Call it after Stop, when no save is under way: the counts must then be equal, not just at
    // least as high. All three values were written by the same transaction, so a difference
    // between them means that it was applied in part.
    int64_t Check(DocumentReader& documents) const
    {
        const Document user = documents.Get({"2User", m_user}).data;
        EXPECT_EQ(ReadCount(user), m_saved);
        EXPECT_EQ(user.GetMap("Char").GetMap("1").Get<std::string>("Text", ""), MakeText(m_saved));
        const Document device = documents.Get({"2User", m_user + "DeviceID"}).data;
        EXPECT_EQ(device.Get<std::string>("DeviceID", ""), std::to_string(m_saved));
        return m_saved;
    }

private:
    static int64_t ReadCount(const Document& user) { return user.GetMap("AAUserData").Get<int64_t>("Count", 0); }

    static int64_t CountUp(DocumentTransaction& documents, const std::string& user)
    {
        // A new player has no count yet and reads as 0, so the first save is number 1. Reading and
        // writing in one transaction makes a repeated save visible as a skipped number.
        const int64_t count = ReadCount(documents.Get({"2User", user}, {"AAUserData"}).data) + 1;
        documents.Merge({"2User", user}, {{"AAUserData", Document{{"Count", count}}},
                                          {"Char", Document{{"1", Document{{"Text", MakeText(count)}}}}}});
        documents.Merge({"2User", user + "DeviceID"}, {{"DeviceID", std::to_string(count)}});
        return count;
    }

    Task<> Play()
    {
        m_user = (co_await m_accounts.SignInAsGuest()).userId;
        m_listener = m_store.Listen({"2User", m_user + "DeviceID"}, [this](const DocumentSnapshot& device) {
            m_received = device.data.Get<std::string>("DeviceID", "");
        });
        while (!m_isStopping) {
            const int64_t count = co_await m_store.Transact(
                [user = m_user](DocumentTransaction& documents) { return CountUp(documents, user); });
            // With m_saved at 5, the transaction must find 5 and return 6. Had the fifth save been
            // lost, it would find 4 and return 5; had it been applied twice, it would return 7.
            EXPECT_EQ(count, m_saved + 1) << "a save was lost, or happened twice";
            m_saved = count;
        }
    }

    DocumentStore m_store;
    Accounts m_accounts;
    DocumentListener m_listener;
    std::string m_user;
    int64_t m_saved = 0;
    std::string m_received;
    bool m_isStopping = false;
    Task<> m_task; // last: all else is there when it begins
};

TEST(KilledServices, NeitherLoseNorRepeatSaves)
{
    const int kills = GetStressOptions().count ? GetStressOptions().count : 6;
    std::mt19937_64 random(GetStressOptions().seed);
    const TestFolder folder;
    WorldAddress address{"127.0.0.1"};
    address.fingerprint = EnsureSelfSignedCertificate(folder.path);

    std::array<uint16_t, Services> ports;
    std::array<std::optional<RunningProcess>, Services> services;
    const auto start = [&](int number) {
        // Replacing the process first destroys the old one, which kills it and waits for its end.
        // Only then does the new one start, with the same folder and port, so the clients'
        // addresses stay valid.
        services[number].emplace("serve", std::vector{folder.path.string(), std::to_string(ports[number])});
    };
    // Tasks and callbacks keep pointers to their client, and a deque leaves its elements in place
    // as it grows.
    std::deque<TestClient> clients;
    for (int number = 0; number < Services; ++number) {
        address.port = ports[number] = FindFreePort();
        start(number);
        EXPECT_EQ(services[number]->ReadLine(), "open");
        for (int i = 0; i < ClientsPerService; ++i)
            clients.emplace_back(address, folder.path / ("player" + std::to_string(clients.size())));
    }
    for (int kill = 0; kill < kills && !HasFailure(); ++kill) {
        // Every client must get a save through before the next kill, which shows that it has
        // recovered from the last one. The delay of up to 60 ms then moves the kill to a random
        // point of the saves that follow.
        std::ranges::for_each(clients, &TestClient::SaveOnce);
        const auto moment = std::chrono::steady_clock::now() + std::chrono::microseconds(random() % 60'000);
        RunFramesUntil([&] { return std::chrono::steady_clock::now() > moment; });
        start(kill % Services); // which ends the one before
    }
    std::ranges::for_each(clients, &TestClient::Stop);
    int64_t saves = 0;
    DocumentDatabase(folder.path / "world.db", MakeWorldWithoutBots()).Read([&](DocumentReader& documents) {
        // Begins at 0 inside the work, so that the sum stays right even if the work is run more
        // than once.
        saves = 0;
        for (const TestClient& client : clients)
            saves += client.Check(documents);
    });
    std::printf("%d services killed, %lld saves reported, seed %llu\n", kills, static_cast<long long>(saves),
                static_cast<unsigned long long>(GetStressOptions().seed));
}

} // namespace
} // namespace lantern
