// Root maintains a world that another user owns.
#include "engine/device/PrivilegeDrop.h"

#include "../core/TempFolder.h"
#include "engine/device/Paths.h"
#include "engine/documents/DocumentDatabase.h"
#include "engine/documents/WorldBackups.h"
#include "engine/documents/WorldTransfer.h"
#include "net/WorldHost.h"

#include <cstdlib>
#include <gtest/gtest.h>
#include <map>
#include <sys/stat.h>
#include <unistd.h>

namespace lantern {
namespace {

class PrivilegeDropTest : public testing::Test
{
protected:
    void SetUp() override
    {
        if (getuid() != 0)
            GTEST_SKIP() << "needs root";
        std::filesystem::permissions(folder.path, std::filesystem::perms(0711));
        for (const auto& [home, owner] : owners) {
            std::filesystem::create_directory(home);
            std::filesystem::permissions(home, std::filesystem::perms(0700));
            ASSERT_EQ(chown(home.c_str(), owner, owner), 0);
        }
    }

    const TempFolder folder;
    const std::filesystem::path old = folder.path / "old";
    const std::filesystem::path home = folder.path / "home";
    const std::map<std::filesystem::path, uid_t> owners{{old, 12345}, {home, 12346}};
};

TEST_F(PrivilegeDropTest, OwnsWhatRootMakesThere)
{
    {
        const PrivilegeDrop drop(old);
        EnsureSelfSignedCertificate(old);
        DocumentDatabase(old / "world.db", {});
        const auto copyCertificate = PrepareCertificateCopy(old);
        TransferWorld(old / "world.db", home / "world.db", [&] { copyCertificate(home); });
        WorldBackups(old / "world.db").Make();
    }
    {
        const PrivilegeDrop drop(home / "not" / "there");
        const WorldBackups backups(home / "world.db");
        backups.Restore(backups.Make().file);
    }
    for (const auto& [path, owner] : owners) {
        int count = 0;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(path)) {
            struct stat file{};
            EXPECT_EQ(lstat(entry.path().c_str(), &file), 0);
            EXPECT_EQ(file.st_uid, owner) << entry.path();
            ++count;
        }
        EXPECT_GE(count, 6) << "the world, its lock, its certificate, the key, and a copy in a folder";
    }
}

TEST_F(PrivilegeDropTest, SymlinksDontExposeRootsFiles)
{
    ReplaceFile(folder.path / "secret", "root's own");
    std::filesystem::create_symlink(folder.path / "secret", home / "link");
    std::filesystem::create_symlink(folder.path, home / "world");
    ASSERT_EQ(lchown((home / "world").c_str(), owners.at(home), owners.at(home)), 0);
    for (const auto& world : {home, home / "world", home / "world" / "new"}) {
        const PrivilegeDrop drop(world);
        EXPECT_FALSE(ReadFile(home / "link")) << world;
    }
    EXPECT_TRUE(ReadFile(home / "link")) << "the privileges are restored";
}

TEST_F(PrivilegeDropTest, PermanentDropCantBeUndone)
{
    const auto stay = [this] {
        const PrivilegeDrop drop(home);
        drop.MakePermanent();
        std::_Exit(seteuid(0) == 0 || setegid(0) == 0);
    };
    EXPECT_EXIT(stay(), testing::ExitedWithCode(0), "");
}

TEST_F(PrivilegeDropTest, TellsOthersWhoseItIs)
{
    const auto come = [this](const std::filesystem::path& world) {
        try {
            std::_Exit(setuid(owners.at(home)) == 0 && (PrivilegeDrop(world), true) ? 0 : 2);
        } catch (const std::exception& error) {
            std::fputs(error.what(), stderr);
            std::_Exit(1);
        }
    };
    for (const auto& world : {old, old / "world"})
        EXPECT_EXIT(come(world), testing::ExitedWithCode(1), "old belongs to 12345;");
    for (const auto& world : {home, home / "not" / "there"})
        EXPECT_EXIT(come(world), testing::ExitedWithCode(0), "");
}

TEST_F(PrivilegeDropTest, ErrorNamesFileThatOnlyRootCanRead)
{
    EnsureSelfSignedCertificate(old);
    const PrivilegeDrop drop(old);
    try {
        EnsureSelfSignedCertificate(old);
        ADD_FAILURE();
    } catch (const StoreError& error) {
        EXPECT_TRUE(
            std::string(error.what()).starts_with((old / SelfSignedCertificateFile).string() + " can't be read"))
            << error.what();
    }
}

} // namespace
} // namespace lantern
