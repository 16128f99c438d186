// The arguments of a program. The game and all tools read them in the same way, and share the options that they have in
// common:
//
//     CommandLine line("Fights a battle and prints how it ended.");
//     CommonOptions common(line); // --world, --seed, --date and so on
//     int rounds = 1;
//     line.Add("--rounds", "N", "how many battles", rounds);
//     line.Parse(argc, argv); // --help, or a sentence about a mistake, ends the program here
#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <optional>
#include <span>
#include <stdexcept>
#include <string>
#include <vector>

namespace lantern {

// What is wrong with an argument, as a sentence.
struct ArgumentError : std::runtime_error
{
    using std::runtime_error::runtime_error;
};

class CommandLine
{
public:
    explicit CommandLine(std::string purpose) : m_purpose(std::move(purpose)) {}

    // An option with a value; `value` names it in the help.
    void Add(std::string name, std::string value, std::string help, std::function<void(const std::string&)> take);
    void Add(std::string name, std::string value, std::string help, std::string& target);
    void Add(std::string name, std::string value, std::string help, std::filesystem::path& target);
    void Add(std::string name, std::string value, std::string help, int& target);
    void Add(std::string name, std::string value, std::string help, double& target);
    void AddFlag(std::string name, std::string help, bool& target);
    // Arguments without an option before them. Programs that don't ask for them refuse them.
    void AddPositional(std::string value, std::string help, std::vector<std::string>& target);

    void Parse(int argc, char** argv);
    void Read(std::span<const std::string> arguments); // throws ArgumentError

private:
    struct Option
    {
        std::string name;
        std::string value; // empty for a flag
        std::string help;
        std::function<void(const std::string&)> take;
    };
    void PrintHelp(const std::string& program) const;

    std::string m_purpose;
    std::vector<Option> m_options;
    std::optional<Option> m_names;
};

struct PixelSize
{
    int width = 0;
    int height = 0;
};
std::optional<PixelSize> ParseSize(const std::string& text); // "540x960"

// Player, world and date: the same options for the game and for every tool that opens a player or a world. Places and
// date take effect at once, in Paths and Clock.
struct CommonOptions
{
    // All of them, or by their names those that do something for this program. "--world FOLDER" is for one that keeps
    // the world itself: it takes no address.
    explicit CommonOptions(CommandLine& line, const std::vector<std::string>& chosen = {});
    CommonOptions(const CommonOptions&) = delete; // the command line writes into this one

    bool namesWorld = false;
    std::string player; // a file with a player's documents, or one that is built in by name
    std::optional<uint64_t> seed;
    std::string language;
};

} // namespace lantern
