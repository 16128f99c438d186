#include "engine/documents/StoreError.h"

#include <cerrno>

namespace lantern {

void ThrowFileError(int error, const std::string& text)
{
    switch (error) {
    case ENOSPC:
    case EDQUOT:
        throw DiskFull(text);
    case EACCES:
    case EPERM:
    case EROFS:
        throw NoRightToWrite(text);
    default:
        throw StoreError(text);
    }
}

} // namespace lantern
