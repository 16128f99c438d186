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
// In the order in which they came, all together and those of each network.
using UnauthenticatedSlots = boost::multi_index_container<
    const ConnectionSlot*, index::indexed_by<index::sequenced<>,
                                             index::ordered_non_unique<index::const_mem_fun<
                                                 ConnectionSlot, const std::string&, &ConnectionSlot::GetNetwork>>,
                                             index::ordered_unique<index::identity<const ConnectionSlot*>>>>;

} // namespace

struct ConnectionLimits::Parts
{
    enum State
    {
        Open,
        Closing,
        Closed
    };

    explicit Parts(const ConnectionLimitSettings& given) : limits(given) {}

    void Forget(const ConnectionSlot* slot) { unauthenticated.get<2>().erase(slot); }
    void SendAway(const ConnectionSlot* slot)
    {
        Forget(slot);
        slot->End();
    }

    const ConnectionLimitSettings limits;
    std::atomic<size_t> held = 0;
    std::atomic<State> state = Open;

    std::mutex mutex; // guards what stands below
    std::condition_variable left;
    std::set<ConnectionSlot*> slots;
    UnauthenticatedSlots unauthenticated;
    size_t leaving = 0; // bytes of connections that were told to end and still exist
};

ConnectionLimits::ConnectionLimits(const ConnectionLimitSettings& limits) : m_parts(std::make_unique<Parts>(limits)) {}

ConnectionLimits::~ConnectionLimits() = default;

// --- slots ---

ConnectionLimits::ConnectionSlot::ConnectionSlot(ConnectionLimits& limits, std::string network,
                                                 std::function<void()> end)
    : m_limits(limits),
      m_network(std::move(network)),
      m_end(std::move(end))
{
    Parts& parts = *m_limits.m_parts;
    const std::lock_guard lock(parts.mutex);
    parts.slots.insert(this);
    if (m_limits.IsClosed())
        End();
    const size_t ofOne = parts.limits.maxUnauthenticatedPerNetwork;
    if (ofOne == 0)
        return;
    if (const auto& own = parts.unauthenticated.get<1>(); own.count(m_network) >= ofOne)
        parts.SendAway(*own.lower_bound(m_network));
    else if (parts.unauthenticated.size() >= parts.limits.maxUnauthenticated)
        parts.SendAway(parts.unauthenticated.front());
    parts.unauthenticated.push_back(this);
}

ConnectionLimits::ConnectionSlot::~ConnectionSlot()
{
    Parts& parts = *m_limits.m_parts;
    parts.held -= m_read;
    const std::lock_guard lock(parts.mutex);
    parts.Forget(this);
    parts.leaving -= m_leaving;
    parts.slots.erase(this);
    parts.left.notify_all();
}

void ConnectionLimits::ConnectionSlot::SetAuthenticated()
{
    const std::lock_guard lock(m_limits.m_parts->mutex);
    m_limits.m_parts->Forget(this);
}

void ConnectionLimits::ConnectionSlot::SetBusy(bool isBusy)
{
    m_isBusy = isBusy;
    if (!isBusy && m_limits.IsClosed())
        End();
}

// --- memory ---

void ConnectionLimits::ConnectionSlot::SetRead(size_t bytes)
{
    const size_t before = std::exchange(m_read, bytes);
    m_load += bytes - before;
    if (bytes > before)
        m_limits.Take(bytes - before);
    else
        m_limits.m_parts->held -= before - bytes;
}

void ConnectionLimits::ConnectionSlot::AddUnsent(size_t bytes)
{
    m_load += bytes;
}

void ConnectionLimits::ConnectionSlot::TakeUnsent(size_t bytes)
{
    m_load -= bytes;
}

std::shared_ptr<const std::string> ConnectionLimits::TrackMessage(std::string message)
{
    Take(message.size());
    return {new std::string(std::move(message)), [this](const std::string* kept) {
                m_parts->held -= kept->size();
                delete kept;
            }};
}

void ConnectionLimits::Take(size_t bytes)
{
    if ((m_parts->held += bytes) > m_parts->limits.maxMessageBytes)
        EndHeaviest();
}

// Frees a quarter at once: this looks at all connections, so it has to be rare.
void ConnectionLimits::EndHeaviest()
{
    struct Share // of a network
    {
        size_t bytes = 0;
        std::priority_queue<std::pair<size_t, ConnectionSlot*>> slots; // the heaviest first
    };
    const std::lock_guard lock(m_parts->mutex);
    const auto isOver = [this](size_t most) { return m_parts->held > most + m_parts->leaving; };
    if (!isOver(m_parts->limits.maxMessageBytes))
        return;
    std::unordered_map<std::string_view, Share> shares;
    for (ConnectionSlot* slot : m_parts->slots)
        if (const size_t load = slot->m_load; load != 0 && slot->m_leaving == 0) {
            Share& share = shares[slot->m_network];
            share.bytes += load;
            share.slots.emplace(load, slot);
        }
    std::priority_queue<std::pair<size_t, Share*>> heaviest;
    for (auto& [network, share] : shares)
        heaviest.emplace(share.bytes, &share);
    while (!heaviest.empty() && isOver(m_parts->limits.maxMessageBytes / 4 * 3)) {
        Share& share = *heaviest.top().second;
        heaviest.pop();
        const auto [load, slot] = share.slots.top();
        share.slots.pop();
        m_parts->leaving += slot->m_leaving = load;
        slot->End();
        if (share.bytes -= load; share.bytes != 0)
            heaviest.emplace(share.bytes, &share);
    }
}

// --- the end ---

void ConnectionLimits::Close(std::chrono::milliseconds longest)
{
    std::unique_lock lock(m_parts->mutex);
    if (!IsClosed())
        m_parts->state = Parts::Closing;
    for (ConnectionSlot* slot : m_parts->slots)
        if (!slot->m_isBusy)
            slot->End();
    m_parts->left.wait_for(lock, longest, [this] { return m_parts->slots.empty(); });
    m_parts->state = Parts::Closed;
    for (ConnectionSlot* slot : m_parts->slots)
        slot->End();
}

bool ConnectionLimits::IsClosed() const
{
    return m_parts->state != Parts::Open;
}

bool ConnectionLimits::IsDraining() const
{
    return m_parts->state == Parts::Closing;
}

} // namespace lantern
