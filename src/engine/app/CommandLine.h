// Parser of command-line arguments, and the options that the game and its tools share:
//
//     CommandLine line("Fights a battle and prints how it ended.");
//     CommonOptions common(line); // --world, --seed, --date and so on
//     int rounds = 1;
//     line.Add("--rounds", "N", "how many battles", rounds);
//     line.Parse(argc, argv); // prints --help or an error, and ends the program then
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

// An invalid argument, with a message for the user.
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
    // Positional arguments. Without this call they are refused.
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
    std::optional<Option> m_positional;
};

struct PixelSize
{
    int width = 0;
    int height = 0;
};
std::optional<PixelSize> ParseSize(const std::string& text); // "540x960"

// Player, world and date: options of the game and of every tool that opens a player or a world. Folders and date take
// effect at once, in Paths and Clock.
struct CommonOptions
{
    // All of them, or only those that are named. "--world FOLDER" is for programs that need a local world: it accepts
    // no address.
    explicit CommonOptions(CommandLine& line, const std::vector<std::string>& chosen = {});
    CommonOptions(const CommonOptions&) = delete; // the command line writes into this one

    bool hasWorld = false; // --world was given
    std::string player;    // a file with a player's documents, or the name of a built-in player
    std::optional<uint64_t> seed;
    std::string language;
};

} // namespace lantern
