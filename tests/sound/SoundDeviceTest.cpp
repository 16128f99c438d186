// Loses the sound device, and brings it back. SDL writes the sound into a named pipe, which stands for the sound
// server: the device can be opened while the pipe is read, blocks while it isn't, and is lost when the reader ends.
#include "../core/TempFolder.h"
#include "engine/device/Log.h"
#include "engine/sound/Mixer.h"

#include <algorithm>
#include <csignal>
#include <cstdlib>
#include <fcntl.h>
#include <gtest/gtest.h>
#include <optional>
#include <string>
#include <sys/ioctl.h>
#include <sys/stat.h>
#include <thread>
#include <unistd.h>
#include <vector>

namespace lantern {
namespace {

class SoundServer
{
public:
    explicit SoundServer(std::filesystem::path path) : m_path(std::move(path))
    {
        std::filesystem::create_directories(m_path.parent_path());
        mkfifo(m_path.c_str(), 0600);
    }
    ~SoundServer()
    {
        Read();                                            // ends an attempt to open the pipe
        std::filesystem::remove_all(m_path.parent_path()); // SDL would create a file in the folder
        close(m_pipe);
    }
    SoundServer(const SoundServer&) = delete;
    SoundServer& operator=(const SoundServer&) = delete;

    // The loudest sample that has arrived since the last call, or nothing if none has.
    std::optional<int> Read()
    {
        if (m_pipe < 0)
            m_pipe = open(m_path.c_str(), O_RDONLY | O_NONBLOCK | O_CLOEXEC);
        std::vector<int16_t> samples(4096);
        const ssize_t size = read(m_pipe, samples.data(), samples.size() * sizeof(int16_t));
        if (size <= 0)
            return {};
        samples.resize(static_cast<size_t>(size) / sizeof(int16_t));
        return *std::ranges::max_element(samples);
    }

    bool IsPipeFull() const
    {
        int unread = 0;
        ioctl(m_pipe, FIONREAD, &unread);
        return unread > fcntl(m_pipe, F_GETPIPE_SZ) - 4096;
    }

private:
    std::filesystem::path m_path;
    int m_pipe = -1;
};

class SoundDeviceTest : public testing::Test
{
protected:
    void SetUp() override
    {
        if (!Mixer::CanRecord())
            GTEST_SKIP() << "The installed SDL can't write into a pipe.";
        SetLogSink([this](const std::string& message) { m_log.push_back(message); });
        std::signal(SIGPIPE, SIG_IGN);
        setenv("SDL_AUDIODRIVER", "disk", 1);
        setenv("SDL_DISKAUDIOFILE", m_path.c_str(), 1);
        setenv("SDL_DISKAUDIODELAY", "0", 1);
    }
    void TearDown() override
    {
        m_server.reset();
        Mixer::Get().Close();
        unsetenv("SDL_AUDIODRIVER");
        SetLogSink(nullptr);
    }

    void RunFrame()
    {
        Mixer::Get().Advance(1.0 / 60);
        std::this_thread::yield();
    }
    void RunUntilSoundIsHeard()
    {
        while (m_server->Read().value_or(0) < 500)
            RunFrame();
    }

    const TempFolder m_folder;
    const std::filesystem::path m_path = m_folder.path / "server" / "sound";
    std::optional<SoundServer> m_server;
    std::vector<std::string> m_log;
};

TEST_F(SoundDeviceTest, MusicAndEffectsReturnWithTheSoundServer)
{
    m_server.emplace(m_path);
    Mixer::Get().Open(false);
    EXPECT_TRUE(Mixer::Get().PlayMusic("BGM_BATTLE"));
    RunUntilSoundIsHeard();

    m_server.reset();
    while (Mixer::Get().PlayEffect("Effect/Bomb"))
        RunFrame();
    Mixer::Get().SetMusicVolume(0);
    m_server.emplace(m_path);
    for (int blocks = 0; blocks < 50; RunFrame())
        if (const auto loudest = m_server->Read()) {
            EXPECT_EQ(*loudest, 0);
            ++blocks;
        }
    Mixer::Get().SetMusicVolume(1);
    RunUntilSoundIsHeard();

    Mixer::Get().StopMusic();
    while (m_server->Read() != 0)
        RunFrame();
    EXPECT_TRUE(Mixer::Get().PlayEffect("Effect/Bomb"));
    RunUntilSoundIsHeard();
}

TEST_F(SoundDeviceTest, MusicStartsWithTheFirstDevice)
{
    Mixer::Get().Open(false);
    EXPECT_TRUE(Mixer::Get().PlayMusic("BGM_LOBBY"));
    while (m_log.empty())
        RunFrame();
    m_server.emplace(m_path);
    RunUntilSoundIsHeard();
    EXPECT_EQ(m_log.size(), 1u);
}

// If one of these calls waited for the server, the test would never end.
TEST_F(SoundDeviceTest, SoundServerThatHangsBlocksNothing)
{
    m_server.emplace(m_path); // it isn't read
    Mixer::Get().Open(false);
    RunFrame();
    Mixer::Get().Close();

    Mixer::Get().Open(false);
    Mixer::Get().PlayMusic("BGM_BATTLE");
    RunUntilSoundIsHeard();
    while (!m_server->IsPipeFull())
        RunFrame();
    Mixer::Get().PlayEffect("Effect/Bomb");
    Mixer::Get().StopMusic();
    Mixer::Get().Close();
}

} // namespace
} // namespace lantern
