#include "engine/sound/WavRecorder.h"

#include <csignal>
#include <fcntl.h>
#include <fmt/format.h>
#include <stdexcept>
#include <unistd.h>
#include <vector>

namespace lantern {

WavRecorder::WavRecorder(const std::filesystem::path& file) : m_file(file, std::ios::binary)
{
    if (!m_file)
        throw std::runtime_error(fmt::format("{} could not be written.", file.string()));
    WriteHeader();
    int ends[2];
    if (pipe2(ends, O_CLOEXEC) != 0)
        throw std::runtime_error("Can't create a pipe for the sound.");
    m_readEnd = ends[0];
    m_writeEnd = ends[1];
    fcntl(m_writeEnd, F_SETPIPE_SZ, 4096); // a larger pipe would delay the sound
    std::signal(SIGPIPE, SIG_IGN);         // the mixer may still write after this is destroyed
}

WavRecorder::~WavRecorder()
{
    close(m_writeEnd);
    close(m_readEnd);
    m_file.seekp(0);
    WriteHeader();
}

std::string WavRecorder::GetPipePath() const
{
    return fmt::format("/proc/self/fd/{}", m_writeEnd);
}

void WavRecorder::CaptureAudio(double seconds)
{
    m_seconds += seconds;
    const auto size = static_cast<uint32_t>(m_seconds * Rate) * FrameSize;
    std::vector<char> samples(size - m_size);
    for (size_t filled = 0; filled < samples.size();) {
        const ssize_t count = read(m_readEnd, samples.data() + filled, samples.size() - filled);
        if (count <= 0)
            break;
        filled += static_cast<size_t>(count);
    }
    m_file.write(samples.data(), static_cast<std::streamsize>(samples.size()));
    m_size = size;
}

void WavRecorder::WriteHeader()
{
    const auto put = [this](auto value) { m_file.write(reinterpret_cast<const char*>(&value), sizeof(value)); };
    m_file << "RIFF";
    put(uint32_t(36 + m_size));
    m_file << "WAVEfmt ";
    put(uint32_t(16));
    put(uint16_t(1)); // PCM
    put(uint16_t(2));
    put(uint32_t(Rate));
    put(uint32_t(Rate * FrameSize));
    put(uint16_t(FrameSize));
    put(uint16_t(16));
    m_file << "data";
    put(m_size);
}

} // namespace lantern
