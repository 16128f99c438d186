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
    size_t maxUnauthenticatedPerNetwork = 0; // see GetRateLimitKey; 0: neither this limit nor the next
    size_t maxUnauthenticated = 5000;        // in all
    size_t maxMessageBytes = 256 << 20;      // of messages that are being received, processed or sent
};

// All functions may be called on any thread.
class ConnectionLimits
{
public:
    explicit ConnectionLimits(const ConnectionLimitSettings& limits);
    ~ConnectionLimits(); // all slots must have been destroyed
    ConnectionLimits(const ConnectionLimits&) = delete;
    ConnectionLimits& operator=(const ConnectionLimits&) = delete;

    // Held by a connection while it is open.
    class ConnectionSlot
    {
    public:
        // `close` closes the connection, later and on its own thread: pending operations fail.
        ConnectionSlot(ConnectionLimits& limits, std::string rateLimitKey, std::function<void()> close);
        ~ConnectionSlot();
        ConnectionSlot(const ConnectionSlot&) = delete;
        ConnectionSlot& operator=(const ConnectionSlot&) = delete;

        const std::string& GetRateLimitKey() const { return m_rateLimitKey; }
        void SetAuthenticated(); // lifts the limits on unauthenticated connections
        void Close() const { m_close(); }

        void SetReceived(size_t bytes); // received and not processed yet
        void AddUnsent(size_t bytes);   // queued for sending
        void RemoveUnsent(size_t bytes);
        // ConnectionLimits::Close lets a busy connection finish first.
        void SetBusy(bool isBusy);
        bool IsBusy() const { return m_isBusy; }

    private:
        friend class ConnectionLimits;

        ConnectionLimits& m_limits;
        const std::string m_rateLimitKey;
        const std::function<void()> m_close;
        size_t m_received = 0;
        std::atomic<size_t> m_bytes = 0;
        std::atomic<bool> m_isBusy = false;
        size_t m_closingBytes = 0; // guarded by the limits; its bytes when it was told to close
    };

    // A message to one or many connections. It counts once, until the last reference is gone.
    std::shared_ptr<const std::string> TrackMessage(std::string message);

    // Refuses new connections and closes the others: busy ones once they have their answer, or after `timeout`.
    void Close(std::chrono::milliseconds timeout);
    bool IsClosed() const;
    bool IsDraining() const; // Close still waits for busy connections

private:
    void AddBytes(size_t bytes);
    void CloseLargest();

    struct Impl;
    const std::unique_ptr<Impl> m_impl;
};

} // namespace lantern
