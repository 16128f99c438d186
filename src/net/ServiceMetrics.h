// Counts calls and their response times, and writes metrics in the Prometheus text format.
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
    // `call` and `outcome` must be constants, never text from a client.
    void Count(std::string_view call, std::string_view outcome, std::chrono::duration<double> time);

    struct Gauge
    {
        std::string_view name;
        std::string_view help;
        double value;
    };
    std::string Write(const std::vector<Gauge>& gauges) const; // these and all that was counted

private:
    static constexpr std::array Buckets{0.001, 0.0025, 0.005, 0.01, 0.025, 0.05, 0.1, 0.25, 1.0, 5.0}; // seconds
    struct Histogram
    {
        std::array<uint64_t, Buckets.size()> counts{}; // of calls up to this time
        uint64_t count = 0;
        double sum = 0;
    };

    mutable std::mutex m_mutex;
    std::map<std::string_view, Histogram> m_calls;                                // guarded
    std::map<std::pair<std::string_view, std::string_view>, uint64_t> m_outcomes; // guarded; by call and outcome
};

} // namespace lantern
