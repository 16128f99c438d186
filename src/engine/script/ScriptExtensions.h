// The game's extensions of the script language: values, as in `expect GOLD >= 100`, and commands.
#pragma once

#include <functional>
#include <map>
#include <string>

namespace lantern {

// Getters of the values, by name.
inline std::map<std::string, std::function<std::string()>, std::less<>>& ScriptValues()
{
    static std::map<std::string, std::function<std::string()>, std::less<>> values;
    return values;
}

struct ScriptCommand
{
    std::string arguments; // for `help`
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
