// What stress programs share. They run for some seconds among the tests, and for as long as one likes by hand:
//
//     build/test/test_stress --count 1000 --seed 7 --gtest_filter='KilledWriters*'
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <sys/types.h>
#include <vector>

namespace lantern {

struct StressOptions
{
    int count = 0; // of rounds; 0 leaves it to the program
    uint64_t seed = 1;
};
const StressOptions& GetStressOptions();

// A part of a stress program that runs as a process of its own, so that it can be killed.
using StressProcess = void (*)(std::span<const std::string> arguments);
bool AddStressProcess(std::string name, StressProcess run);

class RunningProcess
{
public:
    RunningProcess(const std::string& name, std::vector<std::string> arguments);
    RunningProcess(const RunningProcess&) = delete;
    ~RunningProcess();

    std::string ReadLine(); // waits for one; empty once the process has ended and all is read
    void Kill();            // at once, whatever it is doing

private:
    pid_t m_id = 0;
    int m_output = -1;
    std::string m_read;
};

} // namespace lantern
