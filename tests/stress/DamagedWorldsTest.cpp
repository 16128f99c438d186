// Worlds are damaged at random, and games are killed while they back up or restore one. No game crashes, and the data
// of the newest backup is there again.
#include "../documents/StoreFixture.h"
#include "engine/device/Paths.h"
#include "engine/documents/WorldBackups.h"
#include "Stress.h"

#include <cstdio>
#include <fstream>
#include <random>

namespace fs = std::filesystem;

namespace lantern {
namespace {

const DocumentReference User{"User", "u"};
const DocumentQuery Best = DocumentQuery("User", "Rating").Above(0).HighestBy("Rating").Limit(20);

WorldDefinition MakeWorld()
{
    return {.indexes = {{"User", "Rating"}}, .rules = std::make_shared<OpenRules>()};
}

void Fill(const fs::path& file)
{
    DocumentStore store(file, MakeWorld());
    WriteBatch batch;
    for (int i = 0; i < 300; ++i)
        batch.Merge({"User", std::to_string(i)},
                    {{"Rating", i}, {"Char", Document{{"Text", std::string(i * 7, 'a')}, {"Level", i / 7.0}}}});
    batch.Merge(User, {{"Gold", 1}});
    Finish(store.Commit(batch));
}

void Damage(const fs::path& file, std::mt19937_64& random)
{
    const auto size = static_cast<std::streamoff>(fs::file_size(file));
    if (random() % 8 == 0)
        return fs::resize_file(file, random() % size);
    std::fstream stream(file, std::ios::binary | std::ios::in | std::ios::out);
    const bool isRange = random() % 2;
    for (int times = 1 + random() % 40; times > 0; --times) {
        stream.seekp(random() % (random() % 4 ? size : 8192));
        stream << std::string(isRange ? random() % 3000 : 1, static_cast<char>(random()));
    }
}

// What the file says is wrong or is refused; anything but a StoreError ends the test.
template <class T>
int CountFailure(Task<T> task)
{
    try {
        Finish(std::move(task));
        return 0;
    } catch (const StoreError&) {
        return 1;
    }
}

TEST(DamagedWorlds, AreDetectedAndRestored)
{
    const int rounds = GetStressOptions().count ? GetStressOptions().count : 40;
    std::mt19937_64 random(GetStressOptions().seed);
    const TestFolder folder;
    const fs::path file = folder.path / "world.db";
    Fill(file);
    const WorldBackups backups(file);
    backups.Make();
    int failures = 0;
    for (int round = 0; round < rounds && !testing::Test::HasFailure(); ++round) {
        Damage(file, random);
        {
            DocumentStore store(file, MakeWorld());
            failures += CountFailure(store.Query(Best));
            failures += CountFailure(store.Merge({"User", "new"}, {{"Rating", 1}}));
            for (int i = 0; i < 300; i += 20) {
                failures += CountFailure(store.Get({"User", std::to_string(i)}));
                failures += CountFailure(store.Remove({"User", std::to_string(i + 1)}));
            }
        }
        const auto backup = backups.FindIntact();
        ASSERT_TRUE(backup);
        backups.Restore(backup->file);
        fs::remove_all(folder.path / "copies" / "replaced-1.db");
        DocumentStore store(file, MakeWorld());
        EXPECT_EQ(Finish(store.Query(Best)).front().id, "299") << "round " << round;
    }
    std::printf("%d damaged worlds, %d operations failed, seed %llu\n", rounds, failures,
                static_cast<unsigned long long>(GetStressOptions().seed));
}

// --- killed while copying ---

void BackUpAndRepair(std::span<const std::string> arguments)
{
    const fs::path file = arguments[0];
    const WorldBackups backups(file);
    for (;;) {
        backups.Make();
        std::puts("copied");
        std::fflush(stdout);
        std::fstream(file, std::ios::binary | std::ios::in | std::ios::out) << std::string(5000, '\0');
        backups.Repair(backups.FindIntact()->file);
        fs::remove_all(file.parent_path() / "copies" / "replaced-1.db");
    }
}
const bool g_added = AddStressProcess("copy and repair", BackUpAndRepair);

TEST(DamagedWorlds, AreRestoredAfterKilledBackup)
{
    const int kills = GetStressOptions().count ? GetStressOptions().count : 12;
    std::mt19937_64 random(GetStressOptions().seed);
    const TestFolder folder;
    const fs::path file = folder.path / "world.db";
    Fill(file);
    for (int round = 0; round < kills && !testing::Test::HasFailure(); ++round) {
        RunningProcess game("copy and repair", {file.string()});
        game.ReadLine();
        std::this_thread::sleep_for(std::chrono::microseconds(random() % 60'000));
        game.Kill();
        const WorldBackups backups(file);
        const auto backup = backups.FindIntact();
        ASSERT_TRUE(backup);
        if (CountFailure(DocumentStore(file, MakeWorld()).Get(User)))
            backups.Repair(backup->file);
        EXPECT_TRUE(Finish(DocumentStore(file, MakeWorld()).Get(User)).exists) << "round " << round;
    }
}

} // namespace
} // namespace lantern
