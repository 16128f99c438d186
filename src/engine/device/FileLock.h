// A folder or a file that one game has to itself, until this goes or its process ends, however it ends.
//
//     const FileLock lock(folder);                     // waits until nobody else has it
//     if (const auto lock = FileLock::Try(file)) ...   // does without it
#pragma once

#include <filesystem>
#include <memory>

namespace lantern {

class FileLock
{
public:
    explicit FileLock(const std::filesystem::path& place); // nobody waits where there is no such place
    static std::unique_ptr<FileLock> Try(const std::filesystem::path& file); // makes it when it isn't there
    ~FileLock();
    FileLock(const FileLock&) = delete;
    FileLock& operator=(const FileLock&) = delete;

private:
    explicit FileLock(int handle) : m_handle(handle) {}

    const int m_handle;
};

} // namespace lantern
