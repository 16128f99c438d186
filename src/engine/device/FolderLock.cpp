#include "engine/device/FolderLock.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

namespace lantern {

FolderLock::FolderLock(const std::filesystem::path& folder) : m_handle(open(folder.c_str(), O_RDONLY | O_CLOEXEC))
{
    if (m_handle >= 0)
        flock(m_handle, LOCK_EX);
}

FolderLock::~FolderLock()
{
    if (m_handle >= 0)
        close(m_handle);
}

} // namespace lantern
