// Limits connections and memory, so that no client can take them from the others. Connections of clients that haven't
// signed in are limited by network and in all; beyond that the oldest one is closed. When messages take too much
// memory, the largest connections of the network that uses most of it are closed.
#pragma once

#include <atomic>
#include <chrono>
#include <cstddef>
#include <functional>
#include <memory>
#include <string>

namespace lantern {

struct ConnectionLimitSettings
{
    size_t maxUnauthenticatedPerNetwork = 0; // address, or network of IPv6; 0: any number
    size_t maxUnauthenticated = 5000;        // in all
    size_t maxMessageBytes = 256 << 20;      // of messages that are half read, worked on, or not taken yet
};

// All functions may be called on any thread.
class ConnectionLimits
{
public:
    explicit ConnectionLimits(const ConnectionLimitSettings& limits);
    ~ConnectionLimits(); // once all places are empty
    ConnectionLimits(const ConnectionLimits&) = delete;
    ConnectionLimits& operator=(const ConnectionLimits&) = delete;

    // Of one connection, for as long as there is one.
    class ConnectionSlot
    {
    public:
        // `end` hangs up, later and on the connection's own thread: whatever is under way there fails.
        ConnectionSlot(ConnectionLimits& limits, std::string network, std::function<void()> end);
        ~ConnectionSlot();
        ConnectionSlot(const ConnectionSlot&) = delete;
        ConnectionSlot& operator=(const ConnectionSlot&) = delete;

        const std::string& GetNetwork() const { return m_network; }
        void SetAuthenticated(); // and stay
        void End() const { m_end(); }

        void SetRead(size_t bytes);   // what it has sent, and nobody has done with yet
        void AddUnsent(size_t bytes); // what was kept for it
        void TakeUnsent(size_t bytes);
        // Whoever waits for the end of something isn't hung up on before he has it.
        void SetBusy(bool isBusy);
        bool IsBusy() const { return m_isBusy; }

    private:
        friend class ConnectionLimits;

        ConnectionLimits& m_limits;
        const std::string m_network;
        const std::function<void()> m_end;
        size_t m_read = 0;
        std::atomic<size_t> m_load = 0;
        std::atomic<bool> m_isBusy = false;
        size_t m_leaving = 0; // guarded by the room; its load when it had to go
    };

    // For one connection or for many. It counts once, until nobody holds it any more.
    std::shared_ptr<const std::string> TrackMessage(std::string message);

    // Nobody comes in any more, and everybody leaves once he has what he asked for, or when the time is over.
    void Close(std::chrono::milliseconds longest);
    bool IsClosed() const;
    bool IsDraining() const; // for those who leave

private:
    void Take(size_t bytes);
    void EndHeaviest();

    struct Parts;
    const std::unique_ptr<Parts> m_parts;
};

} // namespace lantern
