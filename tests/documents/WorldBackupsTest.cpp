// What is left of a world after a disk fault.
#include "engine/documents/WorldBackups.h"

#include "engine/device/Paths.h"
#include "StoreFixture.h"

#include <fstream>

namespace fs = std::filesystem;

namespace lantern {
namespace {

const WorldDefinition World{.rules = std::make_shared<OpenRules>()};
const DocumentReference User{"User", "u"};

void Overwrite(const fs::path& file, std::streamoff from, std::size_t count, char letter)
{
    std::fstream stream(file, std::ios::binary | std::ios::in | std::ios::out);
    stream.seekp(from);
    stream << std::string(count, letter);
}

class WorldBackupsTest : public testing::Test
{
protected:
    // Enough for many pages.
    void Save(int day)
    {
        DocumentStore store(file, World);
        WriteBatch batch;
        for (int i = 0; i < 200; ++i)
            batch.Merge({"User", std::to_string(i)}, {{"Name", std::string(500, 'a')}});
        Finish(store.Commit(batch));
        Finish(store.Merge(User, {{"Day", day}}));
    }

    std::int64_t ReadDay() { return Finish(DocumentStore(file, World).Get(User)).data.Get<std::int64_t>("Day", 0); }

    const TestFolder folder;
    const fs::path file = folder.path / "copied.db";
    WorldBackups backups{file};
};

TEST_F(WorldBackupsTest, DamagedWorldIsRestored)
{
    const struct
    {
        const char* what;
        std::function<void(const fs::path&)> damage;
    } cases[] = {
        {"emptied", [](const fs::path& file) { fs::resize_file(file, 0); }},
        {"gone", [](const fs::path& file) { fs::remove(file); }},
        {"cut in half", [](const fs::path& file) { fs::resize_file(file, fs::file_size(file) / 2); }},
        {"its beginning is zero", [](const fs::path& file) { Overwrite(file, 0, 4096, '\0'); }},
        {"something else", [](const fs::path& file) { std::ofstream(file) << std::string(100'000, 'P'); }},
        {"its first table is zero", [](const fs::path& file) { Overwrite(file, 4096, 20'000, '\0'); }},
        {"flipped letters",
         [](const fs::path& file) {
             for (std::streamoff offset = 100; offset < std::streamoff(fs::file_size(file)); offset += 999)
                 Overwrite(file, offset, 1, 'x');
         }},
    };
    for (const auto& [what, damage] : cases) {
        SCOPED_TRACE(what);
        fs::remove_all(folder.path);
        Save(1);
        backups.Make();
        Save(2);
        damage(file);
        EXPECT_THROW(ReadDay(), WorldUnreadable);
        const auto backup = backups.FindIntact();
        ASSERT_TRUE(backup);
        backups.Repair(backup->file);
        EXPECT_EQ(ReadDay(), 1);
        EXPECT_EQ(CheckWorldFile(file), std::vector<std::string>());
        Save(3);
        backups.Repair(backup->file); // too late: another client has repaired it
        EXPECT_EQ(ReadDay(), 3);
    }
}

TEST_F(WorldBackupsTest, DamagedWorldWithoutBackupStartsEmpty)
{
    Save(1);
    Overwrite(file, 0, 4096, '\0');
    EXPECT_THROW(ReadDay(), WorldUnreadable);
    const std::optional<std::string> damaged = ReadFile(file);
    backups.Repair({});
    EXPECT_EQ(ReadDay(), 0);
    EXPECT_EQ(ReadFile(folder.path / "copies" / "replaced-1.db"), damaged);
}

TEST_F(WorldBackupsTest, KeepsNewestAndSkipsDamagedWorld)
{
    for (int day = 1; day <= 6; ++day) {
        Save(day);
        backups.Make();
    }
    const std::vector<WorldBackups::Backup> kept = backups.List();
    ASSERT_EQ(kept.size(), 4u);
    EXPECT_EQ(kept.front().number, 6);

    Overwrite(file, 4096, 20'000, '\0');
    EXPECT_THROW(backups.Make(), WorldUnreadable);
    EXPECT_EQ(backups.List().size(), 4u);
    Overwrite(kept.front().file, 0, 4096, '\0');
    EXPECT_EQ(backups.FindIntact()->number, 5);
}

TEST_F(WorldBackupsTest, RestoreFailsWhileWorldIsInUse)
{
    Save(1);
    const WorldBackups::Backup backup = backups.Make();
    Save(2);
    {
        const auto game = backups.TryLockMaintenance();
        ASSERT_TRUE(game);
        EXPECT_THROW(backups.Restore(backup.file), StoreError);
        EXPECT_EQ(ReadDay(), 2);
    }
    backups.Restore(backup.file);
    EXPECT_EQ(ReadDay(), 1);
}

TEST_F(WorldBackupsTest, BacksUpOncePerDay)
{
    WorldDefinition world = World;
    world.maintenance = {[](DocumentReader&, UtcTime) { return MaintenanceSteps(); }};
    const UtcTime begin = Clock::Get().GetUtcNow();
    for (int day = 1; day <= 3; ++day) {
        Clock::Get().SetUtcNow(begin + std::chrono::days(day));
        DocumentStore game(file, world);
        Finish(game.Merge(User, {{"Day", day}, {"Text", std::string(1'000'000, 'a')}}));
        ASSERT_TRUE(RunFramesUntil([&] { return backups.List().size() == static_cast<std::size_t>(day); }));
        Finish(game.Merge(User, {{"Day", -day}}));
    }
    Clock::Get().SetUtcNow(begin);
    EXPECT_EQ(ReadDay(), -3);
    backups.Restore(backups.List().at(1).file);
    EXPECT_EQ(ReadDay(), 2);
}

TEST_F(WorldBackupsTest, WritesContinueDuringBackup)
{
    Save(1);
    DocumentStore game(file, World);
    std::atomic<bool> isRunning = true;
    std::thread backingUp([&] {
        for (int i = 0; i < 20; ++i)
            backups.Make();
        isRunning = false;
    });
    int day = 1;
    while (isRunning)
        Finish(game.Merge(User, {{"Day", ++day}}));
    backingUp.join();
    EXPECT_GT(day, 20);
    EXPECT_EQ(ReadDay(), day);
}

} // namespace
} // namespace lantern
