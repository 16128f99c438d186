// What is on the disk after a power cut: only what was synced. The disk is played by copies of the files, taken
// whenever the database has one synced.
#include "StoreFixture.h"

#include <dlfcn.h>
#include <unistd.h>

namespace fs = std::filesystem;

namespace {
std::atomic<const fs::path*> g_disk = nullptr; // where the copies go
} // namespace

// Stands before the system's function of this name.
extern "C" int fdatasync(int file)
{
    if (const fs::path* disk = g_disk) {
        std::error_code error;
        const fs::path name = fs::read_symlink("/proc/self/fd/" + std::to_string(file), error);
        if (fs::is_directory(name, error)) { // files that were removed are gone for good
            for (const fs::directory_entry& copy : fs::directory_iterator(*disk, error))
                if (!fs::exists(name / copy.path().filename(), error))
                    fs::remove(copy, error);
        } else {
            fs::copy_file(name, *disk / name.filename(), fs::copy_options::overwrite_existing, error);
        }
    }
    static const auto syncFile = reinterpret_cast<int (*)(int)>(dlsym(RTLD_NEXT, "fdatasync"));
    return syncFile(file);
}

namespace lantern {
namespace {

TEST(PowerCut, SyncedBatchesOutliveIt)
{
    const TestFolder folder;
    const TestFolder disk;
    g_disk = &disk.path;
    const DocumentWorld world{.rules = std::make_shared<OpenRules>()};
    DocumentStore store(folder.path / "synced.db", world);
    Finish(store.Merge({"User", "u"}, {{"Gold", 1}}));
    WriteBatch batch;
    batch.Merge({"User", "u"}, {{"Gold", 100}}).Merge({"User", "uReceiptID"}, {{"GPA.1", "gold"}});
    Finish(store.Commit(batch, Durability::PowerCut));
    Finish(store.Merge({"User", "u"}, {{"Gold", 99}}));
    g_disk = nullptr;

    DocumentStore after(disk.path / "synced.db", world);
    EXPECT_EQ(Finish(after.Get({"User", "u"})).data, (Document{{"Gold", 100}}));
    EXPECT_TRUE(Finish(after.Get({"User", "uReceiptID"})).exists);
}

} // namespace
} // namespace lantern
