// What a game adds to the language of scripts: values to ask for, `expect GOLD >= 100`, and words of its own.
#pragma once

#include <functional>
#include <map>
#include <string>

namespace lantern {

// Getters by the names that scripts use; the code that owns a value registers it.
inline std::map<std::string, std::function<std::string()>, std::less<>>& ScriptValues()
{
    static std::map<std::string, std::function<std::string()>, std::less<>> values;
    return values;
}

struct ScriptCommand
{
    std::string arguments; // for the list of words
    std::string help;
    std::function<void(const std::string&)> run;
    std::function<bool()> isReady = {}; // the command waits for this, a few seconds at most
};
inline std::map<std::string, ScriptCommand, std::less<>>& ScriptCommands()
{
    static std::map<std::string, ScriptCommand, std::less<>> commands;
    return commands;
}

} // namespace lantern
