// A folder of a test's own, gone when the test ends. One that a killed run left behind is never met again.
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
        std::error_code ignored; // somebody may still be writing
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
