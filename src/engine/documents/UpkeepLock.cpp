#include "engine/documents/UpkeepLock.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

namespace lantern {

UpkeepLock::~UpkeepLock()
{
    if (m_handle >= 0)
        close(m_handle);
}

bool UpkeepLock::Take()
{
    if (m_handle < 0)
        m_handle = open(m_file.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    return m_handle >= 0 && flock(m_handle, LOCK_EX | LOCK_NB) == 0;
}

} // namespace lantern
