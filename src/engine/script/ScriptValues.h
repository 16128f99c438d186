// What scripts may ask the game: `expect Gold >= 100`
#pragma once

#include <functional>
#include <map>
#include <string>

namespace lantern {

// Set by whoever owns a value, by the name that scripts write.
inline std::map<std::string, std::function<std::string()>, std::less<>>& ScriptValues()
{
    static std::map<std::string, std::function<std::string()>, std::less<>> values;
    return values;
}

} // namespace lantern
