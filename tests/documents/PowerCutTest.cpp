// What is on the disk after a power cut: only what was synced, under the names that were.
#include "engine/device/Paths.h"
#include "engine/services/SecretFile.h"
#include "StoreFixture.h"

#include <dlfcn.h>
#include <map>
#include <mutex>
#include <sys/stat.h>
#include <unistd.h>

namespace fs = std::filesystem;

namespace lantern {
namespace {

// Watches one folder being synced.
class Disk
{
public:
    explicit Disk(fs::path folder) : m_folder(std::move(folder)) { s_watching = this; }
    ~Disk() { s_watching = nullptr; }

    static void OnSync(const fs::path& path)
    {
        if (Disk* disk = s_watching; disk && (path == disk->m_folder || path.parent_path() == disk->m_folder))
            disk->Sync(path);
    }

    // Puts there what a machine finds that is started again.
    void CutPower(const fs::path& folder)
    {
        s_watching = nullptr;
        for (const auto& [name, file] : m_names)
            ReplaceFile(folder / name, m_contents[file], false);
    }

private:
    static ino_t GetNumber(const fs::path& file)
    {
        struct stat about = {};
        stat(file.c_str(), &about);
        return about.st_ino;
    }

    void Sync(const fs::path& path)
    {
        const std::lock_guard lock(m_mutex);
        if (path == m_folder) {
            m_names.clear();
            for (const fs::directory_entry& file : fs::directory_iterator(m_folder))
                m_names[file.path().filename()] = GetNumber(file);
        } else { // the name of a new file comes with it
            m_contents[GetNumber(path)] = ReadFile(path).value_or("");
            m_names.try_emplace(path.filename(), GetNumber(path));
        }
    }

    static inline std::atomic<Disk*> s_watching = nullptr;
    const fs::path m_folder;
    std::mutex m_mutex;
    std::map<ino_t, std::string> m_contents;
    std::map<fs::path, ino_t> m_names;
};

} // namespace
} // namespace lantern

// Stands before the system's function of this name.
extern "C" int fdatasync(int file)
{
    std::error_code error;
    lantern::Disk::OnSync(fs::read_symlink("/proc/self/fd/" + std::to_string(file), error));
    static const auto syncFile = reinterpret_cast<int (*)(int)>(dlsym(RTLD_NEXT, "fdatasync"));
    return syncFile(file);
}

namespace lantern {
namespace {

TEST(PowerCut, SyncedBatchesOutliveIt)
{
    const TestFolder folder;
    const TestFolder after;
    Disk disk(folder.path);
    const WorldDefinition world{.rules = std::make_shared<OpenRules>()};
    DocumentStore store(folder.path / "synced.db", world);
    Finish(store.Merge({"User", "u"}, {{"Gold", 1}}));
    WriteBatch batch;
    batch.Merge({"User", "u"}, {{"Gold", 100}}).Merge({"User", "uReceiptID"}, {{"GPA.1", "gold"}});
    Finish(store.Commit(batch, Durability::PowerCut));
    Finish(store.Merge({"User", "u"}, {{"Gold", 99}}));
    disk.CutPower(after.path);

    DocumentStore found(after.path / "synced.db", world);
    EXPECT_EQ(Finish(found.Get({"User", "u"})).data, (Document{{"Gold", 100}}));
    EXPECT_TRUE(Finish(found.Get({"User", "uReceiptID"})).exists);
}

TEST(PowerCut, KeysOutliveIt)
{
    const TestFolder folder;
    const TestFolder after;
    Disk disk(folder.path);
    ReplaceFile(folder.path / "session.key", "old");
    ReplaceFile(folder.path / "session.key", "new");
    const std::string secret = LoadOrCreateSecret(folder.path / "guest.key");
    disk.CutPower(after.path);

    EXPECT_EQ(ReadFile(after.path / "session.key"), "new");
    EXPECT_EQ(ReadFile(after.path / "guest.key"), secret);
}

} // namespace
} // namespace lantern
