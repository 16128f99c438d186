#include "engine/device/Paths.h"

#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <fcntl.h>
#include <fmt/format.h>
#include <fstream>
#include <sys/stat.h>
#include <system_error>
#include <unistd.h>

namespace fs = std::filesystem;

namespace lantern {

namespace {

fs::path FindAssets()
{
    std::error_code error;
    const fs::path program = fs::read_symlink("/proc/self/exe", error).parent_path();
    // Programs of a checked build are in a subfolder of the release build, and share its assets.
    for (const fs::path& folder : {program, program.parent_path()})
        if (fs::exists(folder / "assets" / "tables" / "key", error))
            return folder / "assets";
    return program / "assets";
}

fs::path FindDataFolder()
{
    if (const char* folder = std::getenv("XDG_DATA_HOME"); folder && *folder == '/')
        return fs::path(folder) / "lanternroad";
    if (const char* home = std::getenv("HOME"); home && *home == '/')
        return fs::path(home) / ".local" / "share" / "lanternroad";
    return fs::temp_directory_path() / fmt::format("lanternroad-{}", getuid());
}

[[noreturn]] void Fail(const fs::path& file)
{
    throw std::system_error(errno, std::generic_category(), fmt::format("{} could not be written", file.string()));
}

// On a full disk, write() may store only a part without an error.
bool WriteAll(int handle, std::string_view content)
{
    while (!content.empty()) {
        const ssize_t count = write(handle, content.data(), content.size());
        if (count < 0 && errno != EINTR)
            return false;
        content.remove_prefix(std::max<ssize_t>(count, 0));
    }
    return true;
}

} // namespace

Paths& Paths::Get()
{
    static Paths paths;
    return paths;
}

Paths::Paths() : assets(FindAssets()), profile(FindDataFolder() / "profile"), world(FindDataFolder() / "world") {}

void MakePrivateFolder(const fs::path& folder)
{
    std::error_code error;
    if (folder.empty() || fs::is_directory(folder, error))
        return;
    MakePrivateFolder(folder.parent_path());
    if (mkdir(folder.c_str(), 0700) != 0 && errno != EEXIST)
        Fail(folder);
    SyncFolder(folder.parent_path());
}

void SyncFolder(const fs::path& folder)
{
    const int handle = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (handle < 0)
        return;
    fdatasync(handle); // some file systems neither support nor need it
    close(handle);
}

void ReplaceFile(const fs::path& file, std::string_view content, bool survivesPowerCut)
{
    MakePrivateFolder(file.parent_path());
    std::string draft = file.string() + ".XXXXXX";
    const int handle = mkstemp(draft.data()); // readable by its owner only
    if (handle < 0)
        Fail(file);
    const bool written = WriteAll(handle, content) && (!survivesPowerCut || fdatasync(handle) == 0);
    if (close(handle) != 0 || !written || rename(draft.c_str(), file.c_str()) != 0) {
        const int reason = errno;
        unlink(draft.c_str());
        errno = reason;
        Fail(file);
    }
    if (survivesPowerCut)
        SyncFolder(file.parent_path()); // the name too
}

std::optional<std::string> ReadFile(const fs::path& file)
{
    std::ifstream stream(file, std::ios::binary);
    if (!stream)
        return std::nullopt;
    std::string content;
    for (char block[16384]; stream.read(block, sizeof(block)), stream.gcount() > 0;)
        content.append(block, static_cast<size_t>(stream.gcount()));
    return stream.bad() ? std::nullopt : std::optional(std::move(content));
}

} // namespace lantern
