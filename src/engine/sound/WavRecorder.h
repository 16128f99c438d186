// Keeps in a WAV file what the mixer would send to a sound card. Sound is made only as fast as it is fetched, so the
// file keeps in step with the frames.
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

    explicit WavRecorder(const std::filesystem::path& file); // throws std::runtime_error when it can't be written
    ~WavRecorder();
    WavRecorder(const WavRecorder&) = delete;
    WavRecorder& operator=(const WavRecorder&) = delete;

    std::string GetInput() const; // a file that takes the samples
    void CaptureAudio(double seconds);

private:
    void WriteHeader();

    std::ofstream m_file;
    int m_input = -1; // both ends of a pipe
    int m_output = -1;
    double m_seconds = 0;
    uint32_t m_size = 0;
};

} // namespace lantern
