// Measures the mixer's output in the WAV file that it records.
#include "engine/sound/Mixer.h"

#include "../core/TempFolder.h"
#include "engine/device/Log.h"
#include "engine/device/Paths.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <cstring>
#include <gtest/gtest.h>
#include <numeric>
#include <set>
#include <unistd.h>

namespace lantern {
namespace {

class MixerTest : public testing::Test
{
protected:
    void SetUp() override
    {
        if (!Mixer::CanRecord())
            GTEST_SKIP() << "The installed SDL can't record.";
        SetLogSink([this](const std::string& message) { m_log += message + "\n"; });
        Mixer::Get().OpenFile(m_file);
    }
    void TearDown() override
    {
        Mixer::Get().Close();
        SetLogSink(nullptr);
    }

    void RunFrames(int count)
    {
        for (int i = 0; i < count; ++i)
            Mixer::Get().Advance(1.0 / 60);
    }

    std::vector<int16_t> StopAndReadSamples()
    {
        Mixer::Get().Close();
        const std::string bytes = ReadFile(m_file).value_or("").substr(44);
        std::vector<int16_t> samples(bytes.size() / 2);
        std::memcpy(samples.data(), bytes.data(), samples.size() * 2);
        return samples;
    }

    // Loudness of each tenth of a second.
    std::vector<int> StopAndMeasureLoudness()
    {
        const std::vector<int16_t> samples = StopAndReadSamples();
        std::vector<int> loudness;
        for (size_t start = 0; start + 8820 <= samples.size(); start += 8820) {
            double sum = 0;
            for (size_t i = start; i < start + 8820; ++i)
                sum += double(samples[i]) * samples[i];
            loudness.push_back(static_cast<int>(std::sqrt(sum / 8820)));
        }
        return loudness;
    }

    // The loudness of nine tenths of a second together.
    static double AddLoudness(const std::vector<int>& loudness, int tenth)
    {
        return std::sqrt(std::inner_product(&loudness[tenth], &loudness[tenth] + 9, &loudness[tenth], 0.0));
    }

    const TempFolder m_folder;
    const std::filesystem::path m_file = m_folder.path / "heard.wav";
    std::string m_log;
};

TEST_F(MixerTest, PlaysEffectsInTheirFrame)
{
    RunFrames(60);
    EXPECT_TRUE(Mixer::Get().PlayEffect("Effect/Slash"));
    RunFrames(60);
    const std::vector<int> loudness = StopAndMeasureLoudness();
    ASSERT_GE(loudness.size(), 19u);
    EXPECT_EQ(*std::max_element(loudness.begin(), loudness.begin() + 10), 0);
    EXPECT_GT(std::max(loudness[10], loudness[11]), 300);
    EXPECT_EQ(loudness[15], 0);
}

TEST_F(MixerTest, ManyEqualEffectsAreNotLouderThanThree)
{
    Mixer::Get().PlayEffect("Effect/Bomb");
    RunFrames(120);
    for (int i = 0; i < 20; ++i)
        Mixer::Get().PlayEffect("Effect/Bomb");
    RunFrames(60);
    const std::vector<int> loudness = StopAndMeasureLoudness();
    EXPECT_GT(AddLoudness(loudness, 0), 300);
    EXPECT_LT(AddLoudness(loudness, 20), AddLoudness(loudness, 0) * 3.1);
}

TEST_F(MixerTest, EffectsThatRepeatQuicklyAreQuieter)
{
    for (const int repeats : {1, 8, 1}) {
        for (int i = 0; i < repeats; ++i) {
            Mixer::Get().PlayEffect("Effect/Hit");
            RunFrames(6);
        }
        RunFrames(60 - 6 * repeats);
    }
    const std::vector<int> loudness = StopAndMeasureLoudness();
    EXPECT_GT(AddLoudness(loudness, 0), 300);
    EXPECT_LT(AddLoudness(loudness, 10), AddLoudness(loudness, 0) * 1.8); // not sqrt(8)
    EXPECT_GT(AddLoudness(loudness, 20), AddLoudness(loudness, 0) * 0.7);
}

TEST_F(MixerTest, RepeatedEffectsAlternateTakes)
{
    for (int i = 0; i < 3; ++i) {
        Mixer::Get().PlayEffect("Effect/Hit");
        RunFrames(60);
    }
    const std::vector<int16_t> samples = StopAndReadSamples();
    std::set<int> peaks;
    for (size_t second = 0; second < 3; ++second)
        peaks.insert(*std::max_element(&samples[second * 88200], &samples[second * 88200] + 44100));
    EXPECT_EQ(peaks.size(), 3u);
}

TEST_F(MixerTest, MusicLoopsUntilItIsStopped)
{
    Mixer::Get().SetMusicVolume(0.5f);
    EXPECT_TRUE(Mixer::Get().PlayMusic("BGM_BATTLE"));
    RunFrames(70 * 60); // it is 68.6 s long
    Mixer::Get().StopMusic();
    RunFrames(60);
    const std::vector<int> loudness = StopAndMeasureLoudness();
    EXPECT_GT(loudness[699], 300);
    EXPECT_EQ(loudness.back(), 0);
}

TEST_F(MixerTest, InterruptedMusicGoesOn)
{
    const auto play = [this](const char* music, int seconds) {
        Mixer::Get().PlayMusic(music);
        RunFrames(60 * seconds);
    };
    play("BGM_LOBBY", 8);
    Mixer::Get().StopMusic(); // it begins anew
    RunFrames(60);
    play("BGM_LOBBY", 3);
    play("BGM_BATTLE", 2);
    play("BGM_LOBBY", 0); // less than a frame
    play("BGM_BATTLE", 2);
    play("BGM_LOBBY", 3);
    const std::vector<int16_t> samples = StopAndReadSamples();
    const auto found = std::search(samples.begin(), samples.begin() + 8 * 88200, samples.end() - 1000, samples.end());
    EXPECT_NEAR(double(found - samples.begin()) / 88200, 3 + 2.5, 0.2);
}

TEST_F(MixerTest, LeadingEffectsDuckTheMusic)
{
    Mixer::Get().PlayMusic("BGM_BATTLE");
    Mixer::Get().SetEffectVolume(0.01f); // only the music is measured
    RunFrames(240);
    Mixer::Get().PlayEffect("Effect/BossEnter", true);
    RunFrames(360);
    Mixer::Get().SetEffectVolume(0); // muted effects don't duck the music
    Mixer::Get().PlayEffect("Effect/BossEnter", true);
    RunFrames(120);
    Mixer::Get().SetEffectVolume(1);
    const std::vector<int> loudness = StopAndMeasureLoudness();
    const auto loudnessFrom = [&](int tenth) { return std::accumulate(&loudness[tenth], &loudness[tenth] + 15, 0); };
    EXPECT_LT(loudnessFrom(43), loudnessFrom(20) * 0.7);
    EXPECT_GT(loudnessFrom(80), loudnessFrom(20) * 0.7);
    EXPECT_GT(loudnessFrom(103), loudnessFrom(20) * 0.7);
}

TEST_F(MixerTest, RecordsWhateverDriverTheEnvironmentNames)
{
    setenv("SDL_AUDIODRIVER", "none", 1);
    EXPECT_NO_THROW(Mixer::Get().OpenFile(m_file));
    unsetenv("SDL_AUDIODRIVER");
}

TEST_F(MixerTest, MissingSoundsAreSilent)
{
    EXPECT_FALSE(Mixer::Get().PlayEffect("Effect/None"));
    EXPECT_FALSE(Mixer::Get().PlayMusic("BGM_NONE"));
    EXPECT_NE(m_log.find("Effect/None"), std::string::npos);
    EXPECT_NE(m_log.find("BGM_NONE"), std::string::npos);
}

} // namespace
} // namespace lantern
