// What a game adds to the language of scripts: values to ask for, `expect GOLD >= 100`, and words of its own.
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

struct ScriptCommand
{
    std::string arguments; // for the list of words
    std::string help;
    std::function<void(const std::string&)> run;
    std::function<bool()> isReady = {}; // what is said sooner waits a few seconds for it
};
inline std::map<std::string, ScriptCommand, std::less<>>& ScriptCommands()
{
    static std::map<std::string, ScriptCommand, std::less<>> commands;
    return commands;
}

} // namespace lantern
