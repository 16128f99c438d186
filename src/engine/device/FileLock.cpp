#include "engine/device/FileLock.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

namespace lantern {

FileLock::FileLock(const std::filesystem::path& path) : FileLock(open(path.c_str(), O_RDONLY | O_CLOEXEC))
{
    if (m_handle >= 0)
        flock(m_handle, LOCK_EX);
}

std::unique_ptr<FileLock> FileLock::Try(const std::filesystem::path& file)
{
    std::unique_ptr<FileLock> lock(new FileLock(open(file.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600)));
    return lock->m_handle >= 0 && flock(lock->m_handle, LOCK_EX | LOCK_NB) == 0 ? std::move(lock) : nullptr;
}

FileLock::~FileLock()
{
    if (m_handle >= 0)
        close(m_handle);
}

} // namespace lantern
