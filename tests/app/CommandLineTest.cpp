// Command-line arguments, and the error messages for invalid ones.
#include "engine/app/CommandLine.h"

#include "engine/device/Clock.h"
#include "engine/device/Paths.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

namespace lantern {
namespace {

// What the arguments did, or the message about the first error.
std::string Read(const std::vector<std::string>& arguments)
{
    CommandLine line("Tests.");
    // Adds the common options, such as --seed and --date, to the line, so it has to be created
    // before the arguments are read.
    const CommonOptions common(line);
    int rounds = 1;
    bool quick = false;
    line.Add("--rounds", "N", "", rounds);
    line.AddFlag("--quick", "", quick);
    try {
        line.Read(arguments);
    } catch (const ArgumentError& error) {
        return error.what();
    }
    // A missing seed is printed as 0, so "1 false 0" means that all values kept their defaults.
    return fmt::format("{} {} {}", rounds, quick, common.seed.value_or(0));
}

TEST(CommandLineTest, ReadsOptions)
{
    EXPECT_EQ(Read({}), "1 false 0");
    // "-5" is accepted as a value despite its dash. The seed is 2^64 - 1, the largest that 64 bits
    // hold, so it mustn't pass through a signed or floating-point type.
    EXPECT_EQ(Read({"--rounds", "-5", "--quick", "--seed=18446744073709551615"}), "-5 true 18446744073709551615");
}

TEST(CommandLineTest, ExplainsInvalidArguments)
{
    EXPECT_EQ(Read({"--round", "5"}), "Unknown option --round; --help lists the options.");
    EXPECT_EQ(Read({"--rounds"}), "--rounds needs a value: N.");
    // Unlike "-5", the name of an option isn't taken as the value of the one before it.
    EXPECT_EQ(Read({"--rounds", "--quick"}), "--rounds needs a value: N.");
    EXPECT_EQ(Read({"--rounds", "5x"}), "--rounds expects a whole number, not \"5x\".");
    EXPECT_EQ(Read({"--quick=yes"}), "--quick takes no value.");
    EXPECT_EQ(Read({"5"}), "Unexpected argument \"5\"; --help lists the options.");
}

TEST(CommandLineTest, RejectsOptionsTheProgramDoesntUse)
{
    CommandLine line("Keeps a world.");
    // Only the listed forms are accepted: --seed is missing from the list, and --world is listed
    // with a folder, so an address is refused too.
    const CommonOptions common(line, {"--world FOLDER", "--date"});
    EXPECT_THROW(line.Read(std::vector<std::string>{"--seed", "1"}), ArgumentError);
    EXPECT_THROW(line.Read(std::vector<std::string>{"--world", "lantern://localhost:7373"}), ArgumentError);
    line.Read(std::vector<std::string>{"--world", "folder"});
    // A relative folder is made absolute while reading, so a later change of the working directory
    // doesn't affect it.
    EXPECT_EQ(Paths::Get().world, std::filesystem::absolute("folder"));
    EXPECT_EQ(Paths::Get().worldAddress, "");
}

TEST(CommandLineTest, SetsTheClock)
{
    using namespace std::chrono;
    EXPECT_EQ(Read({"--date", "2027-01-15T12:30"}), "1 false 0");
    EXPECT_EQ(Clock::Get().GetUtcNow(), sys_days(2027y / 1 / 15) + 12h + 30min);
    // 2028 is a leap year and 2027 isn't, so the same day is valid here and wrong in the list
    // below.
    EXPECT_EQ(Read({"--date", "2028-02-29"}), "1 false 0");
    EXPECT_EQ(Clock::Get().GetUtcNow(), sys_days(2028y / 2 / 29));
    EXPECT_EQ(Read({"--date", "2028-02-29T23:59:59"}), "1 false 0");
    EXPECT_EQ(Clock::Get().GetUtcNow(), sys_days(2028y / 3 / 1) - 1s);
    // Covers an empty value, a day that doesn't exist, a "T" without a time, hour 24, a month with
    // one digit and a word.
    for (const char* wrong : {"", "2027-02-29", "2027-01-15T", "2027-01-15T24:00", "2027-1-15", "soon"})
        EXPECT_TRUE(Read({"--date", wrong}).starts_with("--date expects a time")) << wrong;
}

} // namespace
} // namespace lantern
