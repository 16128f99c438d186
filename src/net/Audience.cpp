#include "net/Audience.h"

#include "engine/device/Clock.h"
#include "engine/device/Log.h"
#include "engine/documents/DocumentText.h"

#include <algorithm>
#include <map>
#include <unordered_set>
#include <utility>

namespace lantern {

namespace {

constexpr std::chrono::milliseconds LookEvery{20}; // for what other processes change
constexpr std::chrono::milliseconds LongestPause{200};

std::string GetKey(const DocumentReference& document)
{
    return document.collection + '\0' + document.id;
}

// Reads each document once: the rules ask about the same guild for each of its members.
class RememberingReader : public DocumentReader
{
public:
    explicit RememberingReader(DocumentReader& documents) : m_documents(documents) {}

    DocumentSnapshot Get(const DocumentReference& document, const std::vector<std::string>& fields) override
    {
        const auto [place, isNew] = m_read.try_emplace({GetKey(document), fields});
        if (isNew)
            place->second = m_documents.Get(document, fields);
        return place->second;
    }
    std::vector<DocumentSnapshot> Query(const DocumentQuery& query) override { return m_documents.Query(query); }

private:
    DocumentReader& m_documents;
    std::map<std::pair<std::string, std::vector<std::string>>, DocumentSnapshot> m_read;
};

} // namespace

Audience::Audience(const std::filesystem::path& place, const DocumentWorld& world)
    : m_database(place, world),
      m_rules(world.rules),
      m_thread([this](std::stop_token stop) { Work(stop); })
{
}

Audience::~Audience() = default;

std::shared_ptr<Listener> Audience::Open()
{
    ++m_count;
    const auto ask = [this](std::shared_ptr<Listener> listener, DocumentReference document) {
        {
            std::lock_guard lock(m_mutex);
            m_asking.emplace_back(std::move(listener), std::move(document));
        }
        LookSoon();
    };
    const auto listener = Listener::Open(ask, [this] { --m_count; });
    std::lock_guard lock(m_mutex);
    if (m_isClosed)
        listener->End({grpc::StatusCode::UNAVAILABLE, "this service is about to end"});
    std::erase_if(m_listeners, [](const auto& other) { return other.expired(); });
    m_listeners.push_back(listener);
    return listener;
}

void Audience::LookSoon()
{
    {
        std::lock_guard lock(m_mutex);
        m_looksSoon = true;
    }
    m_wake.notify_one();
}

void Audience::Close()
{
    std::vector<std::weak_ptr<Listener>> listeners;
    {
        std::lock_guard lock(m_mutex);
        m_isClosed = true;
        listeners.swap(m_listeners);
    }
    for (const auto& entry : listeners)
        if (const auto listener = entry.lock())
            listener->End({grpc::StatusCode::UNAVAILABLE, "this service is about to end"});
}

void Audience::Work(std::stop_token stop)
{
    while (!stop.stop_requested()) {
        {
            std::unique_lock lock(m_mutex);
            m_wake.wait_for(lock, stop, LookEvery, [this] { return m_looksSoon; });
            m_looksSoon = false;
        }
        const auto begin = std::chrono::steady_clock::now();
        try {
            LookAround();
        } catch (const std::exception& error) {
            LogProblem(std::string("telling what has changed: ") + error.what());
            BeginAnew();
        }
        // With many listeners a look takes long: what is said meanwhile goes to them as one.
        const std::chrono::duration<double> taken = std::chrono::steady_clock::now() - begin;
        std::this_thread::sleep_for(std::min<std::chrono::duration<double>>(taken, LongestPause));
    }
}

// Nobody knows who has heard what: everybody is told everything.
void Audience::BeginAnew()
{
    for (auto& [key, topic] : m_topics) {
        topic.version = {};
        topic.content.Clear();
        for (Seat& seat : topic.seats)
            seat.isCurrent = false;
    }
}

void Audience::LookAround()
{
    const bool hasNewcomers = SeatNewcomers();
    const auto changes = m_database.TakeChanges();
    if (changes && changes->empty() && !m_looksAtAll && !hasNewcomers)
        return;
    const bool looksAtAll = std::exchange(m_looksAtAll, true) || !changes; // again, should this look fail
    std::unordered_set<std::string> changed;
    if (changes)
        for (const DocumentReference& document : *changes)
            changed.insert(GetKey(document));
    m_database.Read([&](DocumentReader& documents) {
        RememberingReader reader(documents);
        for (auto& [key, topic] : m_topics)
            if (looksAtAll || topic.hasNewcomers || changed.contains(key))
                Look(topic, reader);
    });
    m_looksAtAll = false;
    std::erase_if(m_topics, [](const auto& entry) { return entry.second.seats.empty(); });
}

bool Audience::SeatNewcomers()
{
    std::vector<std::pair<std::shared_ptr<Listener>, DocumentReference>> asking;
    {
        std::lock_guard lock(m_mutex);
        asking.swap(m_asking);
    }
    for (auto& [listener, document] : asking) {
        Topic& topic = m_topics[GetKey(document)];
        topic.document = std::move(document);
        topic.seats.push_back({std::move(listener)});
        topic.hasNewcomers = true;
    }
    return !asking.empty();
}

void Audience::Look(Topic& topic, DocumentReader& documents)
{
    std::erase_if(topic.seats, [](const Seat& seat) { return seat.listener->IsOver(); });
    topic.hasNewcomers = false;
    const DocumentVersion version = m_database.GetVersion(topic.document);
    const DocumentVersion before = std::exchange(topic.version, version);
    Document difference;
    if (version != before) {
        Document content = documents.Get(topic.document, {}).data;
        difference = FindDifference(topic.content, content, true);
        topic.content = std::move(content);
    }
    const auto news = std::make_shared<wire::News>(MakeNews(topic, difference, &before));
    for (Seat& seat : topic.seats) {
        if (seat.isCurrent && version == before)
            continue;
        const Document& told = seat.isCurrent ? difference : topic.content;
        Document seen = told; // without what he may not see
        const DocumentRequest request{seat.listener->GetUser(), documents, Clock::Get().GetUtcNow()};
        if (m_rules->CheckRead(request, topic.document, seen)) {
            seat.isCurrent = false; // if ever he may again, he begins anew
            continue;
        }
        const bool isShared = seat.isCurrent && seen == told;
        seat.listener->Send(
            isShared ? news : std::make_shared<wire::News>(MakeNews(topic, seen, seat.isCurrent ? &before : nullptr)));
        seat.isCurrent = true;
    }
}

wire::News Audience::MakeNews(const Topic& topic, const Document& fields, const DocumentVersion* before)
{
    wire::News news;
    WriteWire(topic.document, *news.mutable_document());
    WriteWire(topic.version, *news.mutable_version());
    if (before)
        WriteWire(*before, *news.mutable_before());
    news.set_fields(WriteFields(fields));
    return news;
}

} // namespace lantern
