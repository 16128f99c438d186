// Settings: nothing that is written gets lost, whatever happens to the file.
#include "engine/device/Preferences.h"

#include "../core/TempFolder.h"
#include "engine/device/Log.h"
#include "engine/device/Paths.h"

#include <gtest/gtest.h>

using namespace std::string_view_literals;

namespace lantern {
namespace {

class PreferencesTest : public testing::Test
{
protected:
    void SetUp() override
    {
        SetLogSink([this](const std::string& message) { m_log += message + "\n"; });
    }
    void TearDown() override { SetLogSink(nullptr); }

    const TempFolder m_folder;
    const std::filesystem::path m_file = m_folder.path / "profile" / "preferences.txt";
    std::string m_log;
};

TEST_F(PreferencesTest, KeepsTypedValues)
{
    Preferences preferences(m_file);
    preferences.Write("volume", 0.7f);
    preferences.Write("terms", 1);
    preferences.Write("shake", true);
    preferences.Write("a \"name\": with marks", "two\nlines, \"quoted\" 한국어");
    preferences.Write("gone", 5);
    preferences.Remove("gone");
    for (const Preferences& read : {preferences, Preferences(m_file)}) {
        EXPECT_EQ(read.Read("volume", 0.0f), 0.7f);
        EXPECT_EQ(read.Read("terms", 0), 1);
        EXPECT_TRUE(read.Read("shake", false));
        EXPECT_EQ(read.Read("a \"name\": with marks", ""), "two\nlines, \"quoted\" 한국어");
        EXPECT_EQ(read.Read("gone", -1), -1);
        EXPECT_EQ(read.Read("volume", 3), 3) << "a default stands in for another type";
    }
}

TEST_F(PreferencesTest, TwoGamesKeepEachOthersSettings)
{
    Preferences one(m_file);
    Preferences two(m_file);
    one.Write("a", 1);
    two.Write("b", 2);
    one.Write("c", 3);
    const Preferences both(m_file);
    EXPECT_EQ(both.Read("a", 0) * 100 + both.Read("b", 0) * 10 + both.Read("c", 0), 123);
}

TEST_F(PreferencesTest, BrokenLineCostsNoOtherSetting)
{
    MakePrivateFolder(m_file.parent_path());
    ReplaceFile(m_file, "\"a\": 1\n\"b\": {[\n\0\xff\n\"c\": 3\n\"d\": \"cut o"sv);
    Preferences preferences(m_file);
    preferences.Write("e", 5);
    const Preferences again(m_file);
    EXPECT_EQ(again.Read("a", 0) * 100 + again.Read("c", 0) * 10 + again.Read("e", 0), 135);
    EXPECT_NE(m_log.find("preferences.txt:2:"), std::string::npos) << m_log;
}

TEST_F(PreferencesTest, WritesLaterWhatTheDiskRefused)
{
    ReplaceFile(m_folder.path / "profile", "a file where the folder should be");
    Preferences preferences(m_file);
    preferences.Write("a", 1);
    EXPECT_EQ(preferences.Read("a", 0), 1);
    EXPECT_NE(m_log, "");

    std::filesystem::remove(m_folder.path / "profile");
    preferences.Write("b", 2);
    EXPECT_EQ(Preferences(m_file).Read("a", 0), 1);
}

} // namespace
} // namespace lantern
