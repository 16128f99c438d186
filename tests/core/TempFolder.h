// A temporary folder with a unique name, deleted when the test ends.
#pragma once

#include <cerrno>
#include <cstdlib>
#include <filesystem>
#include <system_error>

namespace lantern {

class TempFolder
{
public:
    TempFolder() : path(Make()) {}
    TempFolder(const TempFolder&) = delete;
    ~TempFolder()
    {
        std::error_code ignored; // a process may still be writing
        std::filesystem::remove_all(path, ignored);
    }

    const std::filesystem::path path;

private:
    static std::filesystem::path Make()
    {
        std::string name = std::filesystem::temp_directory_path() / "lanternroad-XXXXXX";
        if (!mkdtemp(name.data()))
            throw std::system_error(errno, std::generic_category(), name);
        return name;
    }
};

} // namespace lantern
