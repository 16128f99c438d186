// Runs the speed figures whose names contain one of the arguments, or all, and prints each beside its limit.
#include "Limits.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <fmt/format.h>
#include <fstream>
#include <map>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>
#include <vector>

namespace lantern {
namespace {

constexpr int Runs = 5;
constexpr double SecondsPerRun = 0.02; // of CPU time; where others fill the pixels it takes much longer
// One round before all runs reads fonts and tables. Otherwise it can be so slow that it passes for a whole run; then
// all runs have only one round, and their figure is that of a first frame.
constexpr double WarmUpSeconds = 1e-9;
constexpr double BusyCores = 0.5; // of other programs; from here on figures are not to be trusted

struct Limit
{
    std::string name;
    std::string other; // measured beside it, for a ratio
    double most;
    std::string unit;
};

struct Figures
{
    std::vector<Limit> limits;
    std::map<std::string, Measurement> measurements;
};

Figures& GetFigures()
{
    static Figures figures;
    return figures;
}

// Keeps the least result of each measurement, by unit.
class BestOfRuns : public benchmark::BenchmarkReporter
{
public:
    bool ReportContext(const Context&) override { return true; }
    void ReportRuns(const std::vector<Run>& runs) override
    {
        for (const Run& run : runs) {
            if (run.run_type != Run::RT_Iteration)
                continue;
            const std::string name = run.run_name.function_name;
            if (run.error_occurred) {
                m_errors[name] = run.error_message;
                continue;
            }
            Add(name, "ms", run.cpu_accumulated_time / static_cast<double>(run.iterations) * 1000);
            for (const auto& [unit, counter] : run.counters)
                Add(name, unit, counter.value);
        }
    }

    std::string FindError(const std::string& name) const { return m_errors.contains(name) ? m_errors.at(name) : ""; }
    double Get(const std::string& name, const std::string& unit) const
    {
        const auto found = m_least.find({name, unit});
        return found == m_least.end() ? NAN : found->second;
    }

private:
    void Add(const std::string& name, const std::string& unit, double value)
    {
        const auto [place, isFirst] = m_least.try_emplace({name, unit}, value);
        if (!isFirst)
            place->second = std::min(place->second, value);
    }

    std::map<std::pair<std::string, std::string>, double> m_least;
    std::map<std::string, std::string> m_errors;
};

// Seconds of processor time that other programs took since the machine started.
double ReadForeignTime()
{
    std::ifstream file("/proc/stat");
    std::string word;
    double user = 0, nice = 0, system = 0;
    file >> word >> user >> nice >> system;
    double own = 0;
    for (const int who : {RUSAGE_SELF, RUSAGE_CHILDREN}) {
        rusage usage{};
        getrusage(who, &usage);
        for (const timeval& time : {usage.ru_utime, usage.ru_stime})
            own += static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_usec) / 1e6;
    }
    return (user + nice + system) / static_cast<double>(sysconf(_SC_CLK_TCK)) - own;
}

// Prints a line and tells whether the figure keeps its limit.
bool Report(const Limit& limit, const BestOfRuns& results)
{
    for (const std::string& name : {limit.name, limit.other})
        if (const std::string error = results.FindError(name); !error.empty()) {
            fmt::print("{:32} failed: {}\n", name, error);
            return false;
        }
    double value = results.Get(limit.name, limit.unit);
    std::string unit = limit.unit;
    if (!limit.other.empty()) {
        value /= results.Get(limit.other, limit.unit);
        unit = "times " + limit.other;
    }
    const bool kept = value <= limit.most;
    fmt::print("{:32} {:>10.3f} {:24} limit {:<8} {}\n", limit.name, value, unit, limit.most, kept ? "ok" : "over");
    return kept;
}

// Measures one figure and tells whether it keeps its limit.
bool Measure(const Limit& limit)
{
    std::map<std::string, Measurement> measurements;
    for (const std::string& name : {limit.name, limit.other})
        if (!name.empty())
            measurements[name] = GetFigures().measurements.at(name);
    for (const auto& [name, measure] : measurements)
        benchmark::RegisterBenchmark(name.c_str(), measure)
            ->Repetitions(Runs)
            ->MinWarmUpTime(WarmUpSeconds)
            ->MinTime(SecondsPerRun);

    // In turns, so that a slow moment of the machine does not hit one of them alone.
    std::string arguments[] = {"bench", "--benchmark_enable_random_interleaving=true"};
    char* words[] = {arguments[0].data(), arguments[1].data(), nullptr};
    int count = 2;
    benchmark::Initialize(&count, words);

    BestOfRuns results;
    const auto start = std::chrono::steady_clock::now();
    const double foreignBefore = ReadForeignTime();
    benchmark::RunSpecifiedBenchmarks(&results);
    const double seconds = std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
    const double foreignCores = (ReadForeignTime() - foreignBefore) / seconds;

    const bool kept = Report(limit, results);
    if (foreignCores > BusyCores)
        fmt::print("The machine was busy: other programs used {:.1f} cores. Run this alone.\n", foreignCores);
    return kept;
}

// In a process of its own, so that no figure finds what another one has left behind.
bool MeasureApart(const Limit& limit)
{
    std::fflush(nullptr);
    const pid_t child = fork();
    if (child == 0)
        std::exit(Measure(limit) ? 0 : 1);
    int status = 0;
    waitpid(child, &status, 0);
    if (!WIFEXITED(status))
        fmt::print("{:32} failed: it ended by a signal\n", limit.name);
    return WIFEXITED(status) && WEXITSTATUS(status) == 0;
}

int Main(int argc, char** argv)
{
    const std::vector<std::string> wanted(argv + 1, argv + argc);
    std::vector<Limit> chosen;
    for (const Limit& limit : GetFigures().limits)
        if (wanted.empty() || std::ranges::any_of(wanted, [&](const std::string& part) {
                return limit.name.find(part) != std::string::npos;
            }))
            chosen.push_back(limit);
    if (chosen.empty()) {
        fmt::print(stderr, "Unknown benchmark. There are:\n");
        for (const Limit& limit : GetFigures().limits)
            fmt::print(stderr, "  {}\n", limit.name);
        return 2;
    }

    bool allKept = true;
    for (const Limit& limit : chosen)
        allKept &= MeasureApart(limit);
    return allKept ? 0 : 1;
}

} // namespace

bool AddLimit(std::string name, Measurement measure, double most, std::string unit)
{
    GetFigures().measurements[name] = measure;
    GetFigures().limits.push_back({std::move(name), "", most, std::move(unit)});
    return true;
}

bool AddRatioLimit(std::string name, Measurement measure, std::string other, Measurement measureOther, double most)
{
    GetFigures().measurements[name] = measure;
    GetFigures().measurements[other] = measureOther;
    GetFigures().limits.push_back({std::move(name), std::move(other), most, "ms"});
    return true;
}

} // namespace lantern

int main(int argc, char** argv)
{
    return lantern::Main(argc, argv);
}
