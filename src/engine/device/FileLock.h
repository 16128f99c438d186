// An exclusive lock on a folder or a file, until this object or its process ends.
//
//     const FileLock lock(folder);                     // waits until it is free
//     if (const auto lock = FileLock::Try(file)) ...   // doesn't wait
#pragma once

#include <filesystem>
#include <memory>

namespace lantern {

class FileLock
{
public:
    explicit FileLock(const std::filesystem::path& path);                    // does nothing if `path` doesn't exist
    static std::unique_ptr<FileLock> Try(const std::filesystem::path& file); // creates the file if it is missing
    ~FileLock();
    FileLock(const FileLock&) = delete;
    FileLock& operator=(const FileLock&) = delete;

private:
    explicit FileLock(int handle) : m_handle(handle) {}

    const int m_handle;
};

} // namespace lantern
