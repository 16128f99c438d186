// How many connections a process may have.
#pragma once

#include <sys/resource.h>

namespace lantern {

// Each connection is an open file; systems begin with few.
inline void RaiseOpenFileLimit()
{
    rlimit files{};
    getrlimit(RLIMIT_NOFILE, &files);
    files.rlim_cur = files.rlim_max;
    setrlimit(RLIMIT_NOFILE, &files);
}

} // namespace lantern
