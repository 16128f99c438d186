// Calls that wait for their games: for the rest of a request, or until an answer is taken. Whoever leaves many of them
// hanging would fill the memory, since the library takes in a request whatever its size and tells nobody before it is
// whole. So all together hold no more than a certain amount: those on the connection that holds most are ended first.
#pragma once

#include <chrono>
#include <cstdint>
#include <grpcpp/grpcpp.h>
#include <mutex>
#include <string>
#include <thread>
#include <unordered_map>

namespace lantern {

class HangingCalls
{
public:
    using Call = grpc::CallbackServerContext;

    HangingCalls(size_t mostBytes, std::chrono::seconds longest); // all together, and each of them

    void AddReader(Call& call);                  // its request is on the way
    void AddWriter(Call& call, size_t bytes);    // so is its answer
    void AddStream(Call& call);                  // it may say something at any time
    void CountRequest(Call& call, size_t bytes); // that has come whole
    void Remove(Call& call);

private:
    using Time = std::chrono::steady_clock;
    using Connections = std::unordered_map<std::string, uint64_t>; // bytes by peer
    struct Hanging
    {
        size_t bytes;
        Time::time_point end;
    };

    void Add(Call& call, const Hanging& hanging);
    void Work(std::stop_token stop);
    bool Look(); // whether it should look again soon
    static Connections CountReceived();

    const size_t m_mostBytes;
    const std::chrono::seconds m_longest;
    std::recursive_mutex m_mutex;               // a call that is ended may say so at once
    std::unordered_map<Call*, Hanging> m_calls; // guarded
    Connections m_whole;                        // guarded; what has come in whole requests
    std::jthread m_thread;                      // last: ends first
};

} // namespace lantern
