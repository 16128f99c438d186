// Whoever else wants the folder waits until this goes, in other games too.
#pragma once

#include <filesystem>

namespace lantern {

class FolderLock
{
public:
    explicit FolderLock(const std::filesystem::path& folder); // nobody waits where there is no such folder
    ~FolderLock();
    FolderLock(const FolderLock&) = delete;
    FolderLock& operator=(const FolderLock&) = delete;

private:
    const int m_handle;
};

} // namespace lantern
