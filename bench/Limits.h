// Speed figures, each with its limit. Every bench/*.cpp file adds its own:
//
//     static void LobbyFrame(benchmark::State& state)
//     {
//         Lobby lobby;
//         for (auto _ : state)
//             lobby.Frame();
//     }
//     LIMIT(LobbyFrame, 1.0, "ms"); // CPU time of one round, of the thread that measures
//
//     LIMIT(LobbyMemory, 250, "MB");          // any other unit: what the function wrote to state.counters["MB"]
//     LIMIT_RATIO(LobbyDraw, BareDraw, 1.5);  // at most 1.5 times as long as BareDraw, measured in turns with it
//
// Build and run them, alone on the machine: `. tools/prepare.sh; build build Release bench; build/bench [NAME...]`.
// Of several runs the least counts.
#pragma once

#include <benchmark/benchmark.h>
#include <string>

namespace lantern {

using Measurement = void (*)(benchmark::State&);

bool AddLimit(std::string name, Measurement measure, double most, std::string unit);
bool AddRatioLimit(std::string name, Measurement measure, std::string other, Measurement measureOther, double most);

} // namespace lantern

#define LIMIT(FUNCTION, MOST, UNIT)                                                                                    \
    [[maybe_unused]] static const bool FUNCTION##Limited = ::lantern::AddLimit(#FUNCTION, FUNCTION, MOST, UNIT)
#define LIMIT_RATIO(FUNCTION, OTHER, MOST)                                                                             \
    [[maybe_unused]] static const bool FUNCTION##To##OTHER =                                                           \
        ::lantern::AddRatioLimit(#FUNCTION, FUNCTION, #OTHER, OTHER, MOST)
