// Runs the benchmarks whose names contain one of the arguments, or all, and compares each with its limit.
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
constexpr double SecondsPerRun = 0.02; // of CPU time on the benchmark's thread
// One iteration before all runs loads fonts and tables. Without it, the first iteration can be slow enough to fill a
// whole run; then every run has only one iteration, and measures a first frame.
constexpr double WarmUpSeconds = 1e-9;
constexpr double BusyCores = 0.5; // used by other programs: more of them make results unreliable

struct Limit
{
    std::string name;
    std::string baseline; // for a ratio; empty otherwise
    double value;
    std::string unit;
};

struct Registry
{
    std::vector<Limit> limits;
    std::map<std::string, Benchmark> benchmarks;
};

Registry& GetRegistry()
{
    static Registry registry;
    return registry;
}

// Empty if the run succeeded. Google Benchmark 1.8 renamed the member.
std::string GetError(const auto& run)
{
    if constexpr (requires { run.skip_message; })
        return run.skip_message;
    else
        return run.error_message;
}

// Keeps the best result of each benchmark, by unit.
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
            if (const std::string error = GetError(run); !error.empty()) {
                m_errors[name] = error;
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
        const auto found = m_best.find({name, unit});
        return found == m_best.end() ? NAN : found->second;
    }

private:
    void Add(const std::string& name, const std::string& unit, double value)
    {
        const auto [best, isFirst] = m_best.try_emplace({name, unit}, value);
        if (!isFirst)
            best->second = std::min(best->second, value);
    }

    std::map<std::pair<std::string, std::string>, double> m_best;
    std::map<std::string, std::string> m_errors;
};

// CPU seconds that other programs have used since the machine started.
double ReadOtherProgramsTime()
{
    std::ifstream file("/proc/stat");
    std::string word;
    double user = 0, nice = 0, system = 0;
    file >> word >> user >> nice >> system;
    double own = 0;
    for (const int processes : {RUSAGE_SELF, RUSAGE_CHILDREN}) {
        rusage usage{};
        getrusage(processes, &usage);
        for (const timeval& time : {usage.ru_utime, usage.ru_stime})
            own += static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_usec) / 1e6;
    }
    return (user + nice + system) / static_cast<double>(sysconf(_SC_CLK_TCK)) - own;
}

// Prints a line. False when the result exceeds its limit.
bool Report(const Limit& limit, const BestOfRuns& results)
{
    for (const std::string& name : {limit.name, limit.baseline})
        if (const std::string error = results.FindError(name); !error.empty()) {
            fmt::print("{:32} failed: {}\n", name, error);
            return false;
        }
    double value = results.Get(limit.name, limit.unit);
    std::string unit = limit.unit;
    if (!limit.baseline.empty()) {
        value /= results.Get(limit.baseline, limit.unit);
        unit = "times " + limit.baseline;
    }
    const bool isWithin = value <= limit.value;
    fmt::print("{:32} {:>10.3f} {:24} limit {:<8} {}\n", limit.name, value, unit, limit.value,
               isWithin ? "ok" : "over");
    return isWithin;
}

// Runs one benchmark. False when it exceeds its limit.
bool Measure(const Limit& limit)
{
    std::map<std::string, Benchmark> benchmarks;
    for (const std::string& name : {limit.name, limit.baseline})
        if (!name.empty())
            benchmarks[name] = GetRegistry().benchmarks.at(name);
    for (const auto& [name, run] : benchmarks)
        benchmark::RegisterBenchmark(name.c_str(), run)
            ->Repetitions(Runs)
            ->MinWarmUpTime(WarmUpSeconds)
            ->MinTime(SecondsPerRun);

    // Alternates the runs, so that a slow moment of the machine doesn't affect only one of the two.
    std::string arguments[] = {"bench", "--benchmark_enable_random_interleaving=true"};
    char* argv[] = {arguments[0].data(), arguments[1].data(), nullptr};
    int count = 2;
    benchmark::Initialize(&count, argv);

    BestOfRuns results;
    const auto start = std::chrono::steady_clock::now();
    const double othersBefore = ReadOtherProgramsTime();
    benchmark::RunSpecifiedBenchmarks(&results);
    const double seconds = std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
    const double otherCores = (ReadOtherProgramsTime() - othersBefore) / seconds;

    const bool isWithin = Report(limit, results);
    if (otherCores > BusyCores)
        fmt::print("The machine was busy: other programs used {:.1f} cores. Run this alone.\n", otherCores);
    return isWithin;
}

// Runs the benchmark in its own process, so that it starts without the state of earlier ones.
bool MeasureInChildProcess(const Limit& limit)
{
    std::fflush(nullptr);
    const pid_t child = fork();
    if (child == 0)
        std::exit(Measure(limit) ? 0 : 1);
    int status = 0;
    waitpid(child, &status, 0);
    if (!WIFEXITED(status))
        fmt::print("{:32} failed: ended by a signal\n", limit.name);
    return WIFEXITED(status) && WEXITSTATUS(status) == 0;
}

int Main(int argc, char** argv)
{
    const std::vector<std::string> filters(argv + 1, argv + argc);
    std::vector<Limit> chosen;
    for (const Limit& limit : GetRegistry().limits)
        if (filters.empty() || std::ranges::any_of(filters, [&](const std::string& filter) {
                return limit.name.find(filter) != std::string::npos;
            }))
            chosen.push_back(limit);
    if (chosen.empty()) {
        fmt::print(stderr, "Usage: bench [NAME...]; a part of a name is enough. Without names, all run:\n");
        for (const Limit& limit : GetRegistry().limits)
            fmt::print(stderr, "  {}\n", limit.name);
        return 2;
    }

    bool allWithin = true;
    for (const Limit& limit : chosen)
        allWithin &= MeasureInChildProcess(limit);
    return allWithin ? 0 : 1;
}

} // namespace

bool AddLimit(std::string name, Benchmark run, double limit, std::string unit)
{
    GetRegistry().benchmarks[name] = run;
    GetRegistry().limits.push_back({std::move(name), "", limit, std::move(unit)});
    return true;
}

bool AddRatioLimit(std::string name, Benchmark run, std::string baseline, Benchmark runBaseline, double limit)
{
    GetRegistry().benchmarks[name] = run;
    GetRegistry().benchmarks[baseline] = runBaseline;
    GetRegistry().limits.push_back({std::move(name), std::move(baseline), limit, "ms"});
    return true;
}

} // namespace lantern

int main(int argc, char** argv)
{
    return lantern::Main(argc, argv);
}
