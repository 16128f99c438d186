#include "net/ServiceMetrics.h"

#include <fmt/format.h>

namespace lantern {

void ServiceMetrics::Count(std::string_view call, std::string_view outcome, std::chrono::duration<double> time)
{
    std::lock_guard lock(m_mutex);
    Histogram& histogram = m_calls[call];
    for (size_t i = 0; i < Buckets.size(); ++i)
        histogram.counts[i] += time.count() <= Buckets[i];
    ++histogram.count;
    histogram.sum += time.count();
    ++m_outcomes[{call, outcome}];
}

std::string ServiceMetrics::Write(const std::vector<Gauge>& gauges) const
{
    std::string text;
    const auto writeHeader = [&](std::string_view name, std::string_view help, std::string_view type) {
        text += fmt::format("# HELP lanternroad_{0} {1}\n# TYPE lanternroad_{0} {2}\n", name, help, type);
    };
    for (const Gauge& gauge : gauges) {
        writeHeader(gauge.name, gauge.help, "gauge");
        text += fmt::format("lanternroad_{} {}\n", gauge.name, gauge.value);
    }
    std::lock_guard lock(m_mutex);
    writeHeader("call_seconds", "Response times, by call.", "histogram");
    for (const auto& [call, histogram] : m_calls) {
        for (size_t i = 0; i < Buckets.size(); ++i)
            text += fmt::format("lanternroad_call_seconds_bucket{{call=\"{}\",le=\"{}\"}} {}\n", call, Buckets[i],
                                histogram.counts[i]);
        text += fmt::format("lanternroad_call_seconds_bucket{{call=\"{0}\",le=\"+Inf\"}} {1}\n"
                            "lanternroad_call_seconds_sum{{call=\"{0}\"}} {2}\n"
                            "lanternroad_call_seconds_count{{call=\"{0}\"}} {1}\n",
                            call, histogram.count, histogram.sum);
    }
    writeHeader("calls_total", "Calls by outcome: ok, refused by a rule, busy (rate limit or overload), fault.",
                "counter");
    for (const auto& [names, count] : m_outcomes)
        text +=
            fmt::format("lanternroad_calls_total{{call=\"{}\",outcome=\"{}\"}} {}\n", names.first, names.second, count);
    return text;
}

} // namespace lantern
