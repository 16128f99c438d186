// Counts what a service does, and writes it down in the text form that monitoring reads.
#pragma once

#include <array>
#include <chrono>
#include <cstdint>
#include <map>
#include <mutex>
#include <string>
#include <string_view>
#include <vector>

namespace lantern {

class ServiceMetrics
{
public:
    // `call` and `outcome` are names from the program, never words of a player.
    void Count(std::string_view call, std::string_view outcome, std::chrono::duration<double> time);

    struct Gauge
    {
        std::string_view name;
        std::string_view help;
        double value;
    };
    std::string Write(const std::vector<Gauge>& gauges) const; // these and all that was counted

private:
    static constexpr std::array Steps{0.001, 0.0025, 0.005, 0.01, 0.025, 0.05, 0.1, 0.25, 1.0, 5.0}; // seconds
    struct Times
    {
        std::array<uint64_t, Steps.size()> upTo{};
        uint64_t count = 0;
        double sum = 0;
    };

    mutable std::mutex m_mutex;
    std::map<std::string_view, Times> m_calls;                                    // guarded
    std::map<std::pair<std::string_view, std::string_view>, uint64_t> m_outcomes; // guarded; by call and outcome
};

} // namespace lantern
