// Who looks after a world's file: one game or service at a time, until this goes or its process ends, however it ends.
// So it also tells whether somebody is in the world.
#pragma once

#include <filesystem>

namespace lantern {

class UpkeepLock
{
public:
    explicit UpkeepLock(const std::filesystem::path& world) : m_file(world.string() + ".lock") {}
    ~UpkeepLock();
    UpkeepLock(const UpkeepLock&) = delete;
    UpkeepLock& operator=(const UpkeepLock&) = delete;

    bool Take(); // false while somebody else has it

private:
    const std::filesystem::path m_file;
    int m_handle = -1;
};

} // namespace lantern
