#include "engine/documents/StoreError.h"

#include <cerrno>

namespace lantern {

void ThrowByCause(int cause, const std::string& text)
{
    switch (cause) {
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
