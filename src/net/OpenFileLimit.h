// Raises the limit on open files, and so on connections.
#pragma once

#include <sys/resource.h>

namespace lantern {

// Each connection is an open file, and the default limit is low.
inline void RaiseOpenFileLimit()
{
    rlimit files{};
    getrlimit(RLIMIT_NOFILE, &files);
    files.rlim_cur = files.rlim_max;
    setrlimit(RLIMIT_NOFILE, &files);
}

} // namespace lantern
