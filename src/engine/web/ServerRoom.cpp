#include "engine/web/ServerRoom.h"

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

using Place = ServerRoom::Place;
// In the order in which they came, all together and those of each network.
using Strangers = boost::multi_index_container<
    const Place*,
    index::indexed_by<index::sequenced<>,
                      index::ordered_non_unique<index::const_mem_fun<Place, const std::string&, &Place::GetNetwork>>,
                      index::ordered_unique<index::identity<const Place*>>>>;

} // namespace

struct ServerRoom::Parts
{
    enum State
    {
        Open,
        Closing,
        Closed
    };

    explicit Parts(const RoomLimits& given) : limits(given) {}

    void Forget(const Place* stranger) { strangers.get<2>().erase(stranger); }
    void SendAway(const Place* stranger)
    {
        Forget(stranger);
        stranger->End();
    }

    const RoomLimits limits;
    std::atomic<size_t> held = 0;
    std::atomic<State> state = Open;

    std::mutex mutex; // guards what stands below
    std::condition_variable left;
    std::set<Place*> places;
    Strangers strangers;
    size_t leaving = 0; // bytes of those who had to go and haven't yet
};

ServerRoom::ServerRoom(const RoomLimits& limits) : m_parts(std::make_unique<Parts>(limits)) {}

ServerRoom::~ServerRoom() = default;

// --- places ---

ServerRoom::Place::Place(ServerRoom& room, std::string network, std::function<void()> end)
    : m_room(room),
      m_network(std::move(network)),
      m_end(std::move(end))
{
    Parts& parts = *m_room.m_parts;
    const std::lock_guard lock(parts.mutex);
    parts.places.insert(this);
    if (m_room.IsClosed())
        End();
    const size_t ofOne = parts.limits.strangersOfOne;
    if (ofOne == 0)
        return;
    if (const auto& own = parts.strangers.get<1>(); own.count(m_network) >= ofOne)
        parts.SendAway(*own.lower_bound(m_network));
    else if (parts.strangers.size() >= parts.limits.strangers)
        parts.SendAway(parts.strangers.front());
    parts.strangers.push_back(this);
}

ServerRoom::Place::~Place()
{
    Parts& parts = *m_room.m_parts;
    parts.held -= m_read;
    const std::lock_guard lock(parts.mutex);
    parts.Forget(this);
    parts.leaving -= m_leaving;
    parts.places.erase(this);
    parts.left.notify_all();
}

void ServerRoom::Place::BeKnown()
{
    const std::lock_guard lock(m_room.m_parts->mutex);
    m_room.m_parts->Forget(this);
}

void ServerRoom::Place::SetBusy(bool isBusy)
{
    m_isBusy = isBusy;
    if (!isBusy && m_room.IsClosed())
        End();
}

// --- memory ---

void ServerRoom::Place::SetRead(size_t bytes)
{
    const size_t before = std::exchange(m_read, bytes);
    m_load += bytes - before;
    if (bytes > before)
        m_room.Take(bytes - before);
    else
        m_room.m_parts->held -= before - bytes;
}

void ServerRoom::Place::AddUnsent(size_t bytes)
{
    m_load += bytes;
}

void ServerRoom::Place::TakeUnsent(size_t bytes)
{
    m_load -= bytes;
}

std::shared_ptr<const std::string> ServerRoom::Keep(std::string message)
{
    Take(message.size());
    return {new std::string(std::move(message)), [this](const std::string* kept) {
                m_parts->held -= kept->size();
                delete kept;
            }};
}

void ServerRoom::Take(size_t bytes)
{
    if ((m_parts->held += bytes) > m_parts->limits.heldBytes)
        EndHeaviest();
}

// Until a quarter is free again: this looks at everybody, so it has to be rare.
void ServerRoom::EndHeaviest()
{
    struct Share // of a network
    {
        size_t bytes = 0;
        std::priority_queue<std::pair<size_t, Place*>> places; // the heaviest first
    };
    const std::lock_guard lock(m_parts->mutex);
    const auto isOver = [this](size_t most) { return m_parts->held > most + m_parts->leaving; };
    if (!isOver(m_parts->limits.heldBytes))
        return;
    std::unordered_map<std::string_view, Share> shares;
    for (Place* place : m_parts->places)
        if (const size_t load = place->m_load; load != 0 && place->m_leaving == 0) {
            Share& share = shares[place->m_network];
            share.bytes += load;
            share.places.emplace(load, place);
        }
    std::priority_queue<std::pair<size_t, Share*>> heaviest;
    for (auto& [network, share] : shares)
        heaviest.emplace(share.bytes, &share);
    while (!heaviest.empty() && isOver(m_parts->limits.heldBytes / 4 * 3)) {
        Share& share = *heaviest.top().second;
        heaviest.pop();
        const auto [load, place] = share.places.top();
        share.places.pop();
        m_parts->leaving += place->m_leaving = load;
        place->End();
        if (share.bytes -= load; share.bytes != 0)
            heaviest.emplace(share.bytes, &share);
    }
}

// --- the end ---

void ServerRoom::Close(std::chrono::milliseconds longest)
{
    std::unique_lock lock(m_parts->mutex);
    if (!IsClosed())
        m_parts->state = Parts::Closing;
    for (Place* place : m_parts->places)
        if (!place->m_isBusy)
            place->End();
    m_parts->left.wait_for(lock, longest, [this] { return m_parts->places.empty(); });
    m_parts->state = Parts::Closed;
    for (Place* place : m_parts->places)
        place->End();
}

bool ServerRoom::IsClosed() const
{
    return m_parts->state != Parts::Open;
}

bool ServerRoom::IsWaiting() const
{
    return m_parts->state == Parts::Closing;
}

} // namespace lantern
