// Several games open a world at the moment in which the first of them makes it. All of them get in.
#include "../documents/StoreFixture.h"
#include "cloud/WorldStore.h"
#include "engine/documents/DatabaseWorld.h"
#include "Stress.h"

#include <cstdio>
#include <sys/wait.h>
#include <unistd.h>

namespace lantern {
namespace {

constexpr int Clients = 8;
constexpr std::chrono::microseconds StartInterval{700}; // about as long as the first game needs

// What a game does in a process of its own; ends it.
void Open(const std::filesystem::path& file, std::chrono::steady_clock::time_point start)
{
    std::this_thread::sleep_until(start);
    try {
        DatabaseWorld world(file, MakeWorldWithoutBots());
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        _exit(1);
    }
    _exit(0);
}

TEST(ConcurrentCreation, ClientsCanOpenWorldWhileItIsCreated)
{
    const int rounds = GetStressOptions().count ? GetStressOptions().count : 10;
    for (int round = 0; round < rounds && !HasFailure(); ++round) {
        const TestFolder folder;
        const auto start = std::chrono::steady_clock::now() + std::chrono::milliseconds(8);
        for (int game = 0; game < Clients; ++game)
            if (fork() == 0)
                Open(folder.path / "world.db", start + game * StartInterval);
        for (int status = 0; wait(&status) > 0;)
            EXPECT_EQ(status, 0);
    }
}

} // namespace
} // namespace lantern
