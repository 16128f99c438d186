// Registers benchmarks, each with its limit. Every bench/*.cpp file adds its own:
//
//     static void LobbyFrame(benchmark::State& state)
//     {
//         Lobby lobby;
//         for (auto _ : state)
//             lobby.Frame();
//     }
//     LIMIT(LobbyFrame, 1.0, "ms"); // CPU time of one iteration, on the benchmark's thread
//
//     LIMIT(LobbyMemory, 250, "MB");          // any other unit: the value of state.counters["MB"]
//     LIMIT_RATIO(LobbyDraw, BareDraw, 1.5);  // at most 1.5 times the CPU time of BareDraw; their runs alternate
//
// Build and run them, alone on the machine: `. tools/prepare.sh; build build Release bench; build/bench [NAME...]`.
// The best of several runs counts.
#pragma once

#include <benchmark/benchmark.h>
#include <string>

namespace lantern {

using Benchmark = void (*)(benchmark::State&);

bool AddLimit(std::string name, Benchmark run, double limit, std::string unit);
bool AddRatioLimit(std::string name, Benchmark run, std::string baseline, Benchmark runBaseline, double limit);

} // namespace lantern

#define LIMIT(FUNCTION, VALUE, UNIT)                                                                                   \
    [[maybe_unused]] static const bool FUNCTION##Limited = ::lantern::AddLimit(#FUNCTION, FUNCTION, VALUE, UNIT)
#define LIMIT_RATIO(FUNCTION, OTHER, VALUE)                                                                            \
    [[maybe_unused]] static const bool FUNCTION##To##OTHER =                                                           \
        ::lantern::AddRatioLimit(#FUNCTION, FUNCTION, #OTHER, OTHER, VALUE)
