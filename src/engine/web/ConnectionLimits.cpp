#include "engine/web/ConnectionLimits.h"

#include <boost/multi_index/identity.hpp>
#include <boost/multi_index/mem_fun.hpp>
#include <boost/multi_index/ordered_index.hpp>
#include <boost/multi_index/sequenced_index.hpp>
#include <boost/multi_index_container.hpp>
#include <condition_variable>
#include <mutex>
#include <queue>
#include <set>
#include <string_view>
#include <unordered_map>

namespace lantern {

namespace {

namespace index = boost::multi_index;

using ConnectionSlot = ConnectionLimits::ConnectionSlot;
// In the order in which they connected: all of them, and those of each network.
using UnauthenticatedSlots = boost::multi_index_container<
    const ConnectionSlot*, index::indexed_by<index::sequenced<>,
                                             index::ordered_non_unique<index::const_mem_fun<
                                                 ConnectionSlot, const std::string&, &ConnectionSlot::GetRateLimitKey>>,
                                             index::ordered_unique<index::identity<const ConnectionSlot*>>>>;

} // namespace

struct ConnectionLimits::Impl
{
    enum State
    {
        Open,
        Closing,
        Closed
    };

    explicit Impl(const ConnectionLimitSettings& given) : limits(given) {}

    void RemoveUnauthenticated(const ConnectionSlot* slot) { unauthenticated.get<2>().erase(slot); }
    void Evict(const ConnectionSlot* slot)
    {
        RemoveUnauthenticated(slot);
        slot->Close();
    }

    const ConnectionLimitSettings limits;
    std::atomic<size_t> messageBytes = 0;
    std::atomic<State> state = Open;

    std::mutex mutex; // guards the following members
    std::condition_variable slotReleased;
    std::set<ConnectionSlot*> slots;
    UnauthenticatedSlots unauthenticated;
    size_t closingBytes = 0; // bytes of connections that were told to close and still exist
};

ConnectionLimits::ConnectionLimits(const ConnectionLimitSettings& limits) : m_impl(std::make_unique<Impl>(limits)) {}

ConnectionLimits::~ConnectionLimits() = default;

// --- slots ---

ConnectionLimits::ConnectionSlot::ConnectionSlot(ConnectionLimits& limits, std::string rateLimitKey,
                                                 std::function<void()> close)
    : m_limits(limits),
      m_rateLimitKey(std::move(rateLimitKey)),
      m_close(std::move(close))
{
    Impl& impl = *m_limits.m_impl;
    const std::lock_guard lock(impl.mutex);
    impl.slots.insert(this);
    if (m_limits.IsClosed())
        Close();
    const size_t maxPerNetwork = impl.limits.maxUnauthenticatedPerNetwork;
    if (maxPerNetwork == 0)
        return;
    if (const auto& own = impl.unauthenticated.get<1>(); own.count(m_rateLimitKey) >= maxPerNetwork)
        impl.Evict(*own.lower_bound(m_rateLimitKey));
    else if (impl.unauthenticated.size() >= impl.limits.maxUnauthenticated)
        impl.Evict(impl.unauthenticated.front());
    impl.unauthenticated.push_back(this);
}

ConnectionLimits::ConnectionSlot::~ConnectionSlot()
{
    Impl& impl = *m_limits.m_impl;
    impl.messageBytes -= m_received;
    const std::lock_guard lock(impl.mutex);
    impl.RemoveUnauthenticated(this);
    impl.closingBytes -= m_closingBytes;
    impl.slots.erase(this);
    impl.slotReleased.notify_all();
}

void ConnectionLimits::ConnectionSlot::SetAuthenticated()
{
    const std::lock_guard lock(m_limits.m_impl->mutex);
    m_limits.m_impl->RemoveUnauthenticated(this);
}

void ConnectionLimits::ConnectionSlot::SetBusy(bool isBusy)
{
    m_isBusy = isBusy;
    if (!isBusy && m_limits.IsClosed())
        Close();
}

// --- memory ---

void ConnectionLimits::ConnectionSlot::SetReceived(size_t bytes)
{
    const size_t before = std::exchange(m_received, bytes);
    m_bytes += bytes - before;
    if (bytes > before)
        m_limits.AddBytes(bytes - before);
    else
        m_limits.m_impl->messageBytes -= before - bytes;
}

void ConnectionLimits::ConnectionSlot::AddUnsent(size_t bytes)
{
    m_bytes += bytes;
}

void ConnectionLimits::ConnectionSlot::RemoveUnsent(size_t bytes)
{
    m_bytes -= bytes;
}

std::shared_ptr<const std::string> ConnectionLimits::TrackMessage(std::string message)
{
    AddBytes(message.size());
    return {new std::string(std::move(message)), [this](const std::string* tracked) {
                m_impl->messageBytes -= tracked->size();
                delete tracked;
            }};
}

void ConnectionLimits::AddBytes(size_t bytes)
{
    if ((m_impl->messageBytes += bytes) > m_impl->limits.maxMessageBytes)
        CloseLargest();
}

// Frees a quarter at once: this looks at all connections, so it has to be rare.
void ConnectionLimits::CloseLargest()
{
    struct Share // of a network
    {
        size_t bytes = 0;
        std::priority_queue<std::pair<size_t, ConnectionSlot*>> slots; // the largest first
    };
    const std::lock_guard lock(m_impl->mutex);
    const auto isOver = [this](size_t limit) { return m_impl->messageBytes > limit + m_impl->closingBytes; };
    if (!isOver(m_impl->limits.maxMessageBytes))
        return;
    std::unordered_map<std::string_view, Share> shares;
    for (ConnectionSlot* slot : m_impl->slots)
        if (const size_t bytes = slot->m_bytes; bytes != 0 && slot->m_closingBytes == 0) {
            Share& share = shares[slot->m_rateLimitKey];
            share.bytes += bytes;
            share.slots.emplace(bytes, slot);
        }
    std::priority_queue<std::pair<size_t, Share*>> largest;
    for (auto& [network, share] : shares)
        largest.emplace(share.bytes, &share);
    while (!largest.empty() && isOver(m_impl->limits.maxMessageBytes / 4 * 3)) {
        Share& share = *largest.top().second;
        largest.pop();
        const auto [bytes, slot] = share.slots.top();
        share.slots.pop();
        m_impl->closingBytes += slot->m_closingBytes = bytes;
        slot->Close();
        if (share.bytes -= bytes; share.bytes != 0)
            largest.emplace(share.bytes, &share);
    }
}

// --- shutdown ---

void ConnectionLimits::Close(std::chrono::milliseconds timeout)
{
    std::unique_lock lock(m_impl->mutex);
    if (!IsClosed())
        m_impl->state = Impl::Closing;
    for (ConnectionSlot* slot : m_impl->slots)
        if (!slot->m_isBusy)
            slot->Close();
    m_impl->slotReleased.wait_for(lock, timeout, [this] { return m_impl->slots.empty(); });
    m_impl->state = Impl::Closed;
    for (ConnectionSlot* slot : m_impl->slots)
        slot->Close();
}

bool ConnectionLimits::IsClosed() const
{
    return m_impl->state != Impl::Open;
}

bool ConnectionLimits::IsDraining() const
{
    return m_impl->state == Impl::Closing;
}

} // namespace lantern
