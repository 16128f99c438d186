// Records the mixer's output into a WAV file. The mixer writes into a pipe that is read once a frame, so the sound is
// in sync with the frames.
#pragma once

#include <cstdint>
#include <filesystem>
#include <fstream>
#include <string>

namespace lantern {

class WavRecorder
{
public:
    static constexpr int Rate = 44100;
    static constexpr int FrameSize = 4; // stereo, 16 bits each

    explicit WavRecorder(const std::filesystem::path& file); // throws std::runtime_error if it can't be written
    ~WavRecorder();
    WavRecorder(const WavRecorder&) = delete;
    WavRecorder& operator=(const WavRecorder&) = delete;

    std::string GetPipePath() const; // to which the mixer writes
    void CaptureAudio(double seconds);

private:
    void WriteHeader();

    std::ofstream m_file;
    int m_writeEnd = -1; // of the pipe
    int m_readEnd = -1;
    double m_seconds = 0;
    uint32_t m_size = 0; // bytes
};

} // namespace lantern
