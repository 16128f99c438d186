#include "net/HangingCalls.h"

#include <algorithm>
#include <arpa/inet.h>
#include <array>
#include <charconv>
#include <condition_variable>
#include <filesystem>
#include <fmt/format.h>
#include <linux/tcp.h>
#include <sys/socket.h>
#include <vector>

namespace lantern {

namespace {

constexpr std::chrono::milliseconds ShortestPause{50}, LongestPause{1000};
constexpr int Leisure = 100;        // times as long as a look takes: with thousands of connections, some milliseconds
constexpr size_t RequestHead = 300; // bytes that come along with each
constexpr size_t Unnoticed = 4096;  // part of all, for what a connection sends to keep itself going

// As the library names who is at the other end of a connection.
std::string GetPeer(int connection)
{
    sockaddr_storage address{};
    socklen_t size = sizeof(address);
    if (getpeername(connection, reinterpret_cast<sockaddr*>(&address), &size) != 0)
        return {};
    const auto& number4 = reinterpret_cast<const sockaddr_in&>(address);
    const auto& number6 = reinterpret_cast<const sockaddr_in6&>(address);
    std::array<char, INET6_ADDRSTRLEN> text{};
    if (address.ss_family == AF_INET6 && !IN6_IS_ADDR_V4MAPPED(&number6.sin6_addr)) {
        inet_ntop(AF_INET6, &number6.sin6_addr, text.data(), text.size());
        return fmt::format("ipv6:%5B{}%5D:{}", text.data(), ntohs(number6.sin6_port));
    }
    const bool isMapped = address.ss_family == AF_INET6;
    const void* number = isMapped ? static_cast<const void*>(&number6.sin6_addr.s6_addr[12]) : &number4.sin_addr;
    inet_ntop(AF_INET, number, text.data(), text.size());
    return fmt::format("ipv4:{}:{}", text.data(), ntohs(isMapped ? number6.sin6_port : number4.sin_port));
}

} // namespace

HangingCalls::HangingCalls(size_t mostBytes, std::chrono::seconds longest)
    : m_mostBytes(mostBytes),
      m_longest(longest),
      m_thread([this](std::stop_token stop) { Work(stop); })
{
}

void HangingCalls::Work(std::stop_token stop)
{
    std::mutex mutex;
    std::unique_lock lock(mutex);
    std::condition_variable_any wake;
    while (!stop.stop_requested()) {
        const auto begin = Time::now();
        const Time::duration leisure = Look() ? Time::duration() : Leisure * (Time::now() - begin);
        wake.wait_for(lock, stop, std::clamp<Time::duration>(leisure, ShortestPause, LongestPause),
                      [] { return false; });
    }
}

void HangingCalls::AddReader(Call& call)
{
    Add(call, {0, Time::now() + m_longest});
}

void HangingCalls::AddWriter(Call& call, size_t bytes)
{
    Add(call, {bytes, Time::now() + m_longest});
}

void HangingCalls::AddStream(Call& call)
{
    Add(call, {0, Time::time_point::max()});
}

void HangingCalls::Add(Call& call, const Hanging& hanging)
{
    const std::lock_guard lock(m_mutex);
    m_calls.insert_or_assign(&call, hanging);
}

void HangingCalls::CountRequest(Call& call, size_t bytes)
{
    const std::string peer = call.peer();
    const std::lock_guard lock(m_mutex);
    m_whole[peer] += bytes + RequestHead;
}

void HangingCalls::Remove(Call& call)
{
    const std::lock_guard lock(m_mutex);
    m_calls.erase(&call);
}

HangingCalls::Connections HangingCalls::CountReceived()
{
    Connections received;
    std::error_code error;
    for (const auto& file : std::filesystem::directory_iterator("/proc/self/fd", error)) {
        const std::string name = file.path().filename();
        int connection = -1;
        std::from_chars(name.data(), name.data() + name.size(), connection);
        tcp_info info{};
        socklen_t size = sizeof(info);
        if (getsockopt(connection, IPPROTO_TCP, TCP_INFO, &info, &size) == 0 && info.tcpi_bytes_received > 0)
            received[GetPeer(connection)] = info.tcpi_bytes_received;
    }
    return received;
}

bool HangingCalls::Look()
{
    struct Connection
    {
        size_t bytes = 0; // that belong to no whole request, and of answers
        std::vector<Call*> calls;
    };
    const size_t upkeep = m_mostBytes / Unnoticed;
    const Connections received = CountReceived();
    const std::lock_guard lock(m_mutex);
    std::erase_if(m_whole, [&](const auto& entry) { return !received.contains(entry.first); });
    std::unordered_map<std::string, Connection> connections;
    std::vector<Call*> ended;
    for (const auto& [call, hanging] : m_calls) {
        Connection& connection = connections[call->peer()];
        connection.bytes += hanging.bytes;
        connection.calls.push_back(call);
        if (hanging.end < Time::now())
            ended.push_back(call);
    }
    std::vector<const Connection*> smallestFirst;
    for (auto& [peer, connection] : connections) {
        const auto all = received.find(peer);
        const auto whole = m_whole.find(peer);
        const uint64_t known = whole != m_whole.end() ? whole->second : 0;
        if (all != received.end() && all->second > known + upkeep)
            connection.bytes += all->second - known - upkeep;
        smallestFirst.push_back(&connection);
    }
    std::ranges::sort(smallestFirst, {}, &Connection::bytes);
    size_t bytes = 0;
    for (const Connection* connection : smallestFirst)
        if (bytes += connection->bytes; bytes > m_mostBytes)
            ended.insert(ended.end(), connection->calls.begin(), connection->calls.end());
    for (Call* call : ended)
        if (m_calls.contains(call))
            call->TryCancel();
    return bytes > m_mostBytes / 2;
}

} // namespace lantern
