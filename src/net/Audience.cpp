#include "net/Audience.h"

#include "engine/device/Clock.h"
#include "engine/device/Log.h"
#include "engine/documents/DocumentText.h"
#include "engine/documents/Sql.h"
#include "net/Wire.h"

#include <algorithm>
#include <map>
#include <ranges>
#include <unordered_set>
#include <utility>

namespace lantern {

namespace {

constexpr std::chrono::milliseconds LookEvery{20}; // for what other processes change
constexpr std::chrono::milliseconds LongestPause{200};
constexpr std::chrono::seconds ForgetEvery{10};
constexpr size_t MostDocuments = 64; // a game listens to five or so
constexpr size_t LongestName = 200;  // of a document; the service keeps it as long as somebody listens

std::string WriteNews(const DocumentReference& document, const DocumentVersion& version, const Document& fields,
                      const DocumentVersion* before)
{
    wire::News news;
    WriteWire(document, *news.mutable_document());
    WriteWire(version, *news.mutable_version());
    if (before)
        WriteWire(*before, *news.mutable_before());
    news.set_fields(WriteFields(fields));
    wire::Answer answer;
    answer.set_content(news.SerializeAsString());
    return answer.SerializeAsString();
}

// Reads each document once: the rules ask about the same guild for each of its members.
class RememberingReader : public DocumentReader
{
public:
    explicit RememberingReader(DocumentReader& documents) : m_documents(documents) {}

    DocumentSnapshot Get(const DocumentReference& document, const std::vector<std::string>& fields) override
    {
        const auto [place, isNew] = m_read.try_emplace({document, fields});
        if (isNew)
            place->second = m_documents.Get(document, fields);
        return place->second;
    }
    std::vector<DocumentSnapshot> Query(const DocumentQuery& query) override { return m_documents.Query(query); }

private:
    DocumentReader& m_documents;
    std::map<std::pair<DocumentReference, std::vector<std::string>>, DocumentSnapshot> m_read;
};

} // namespace

Audience::Audience(const std::filesystem::path& place, const DocumentWorld& world)
    : m_database(place, world),
      m_rules(world.rules),
      m_thread([this](std::stop_token stop) { Work(stop); })
{
}

Audience::~Audience() = default;

std::shared_ptr<Listener> Audience::Welcome(std::shared_ptr<Conversation> conversation, std::string session,
                                            std::string user)
{
    ++m_count;
    return std::make_shared<Listener>(Listener{std::move(conversation), std::move(session), std::move(user),
                                               std::shared_ptr<void>(this, [this](void*) { --m_count; })});
}

void Audience::Tell(const std::shared_ptr<Listener>& listener, DocumentReference document)
{
    if (listener->documents.size() >= MostDocuments || document.collection.size() + document.id.size() > LongestName)
        throw AccessDenied("nobody listens to so much");
    for (const std::string& name : {document.collection, document.id})
        BindText(name); // else nobody would be told anything
    if (!listener->documents.insert(document).second)
        return; // once is enough
    {
        std::lock_guard lock(m_mutex);
        m_asking.emplace_back(listener, std::move(document));
    }
    LookSoon();
}

void Audience::SignOut(const std::string& who)
{
    const std::lock_guard lock(m_mutex);
    m_signedOut.insert(who);
}

void Audience::LookSoon()
{
    {
        std::lock_guard lock(m_mutex);
        m_looksSoon = true;
    }
    m_wake.notify_one();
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
    for (auto& [document, topic] : m_topics) {
        topic.version = {};
        topic.content.Clear();
        for (Seat& seat : topic.seats)
            seat.isCurrent = false;
    }
}

void Audience::LookAround()
{
    std::unordered_set<DocumentReference> news = SeatNewcomers(); // topics to look at
    const auto changes = m_database.TakeChanges();
    if (changes)
        news.insert(changes->begin(), changes->end());
    const bool looksAtAll = std::exchange(m_looksAtAll, false) || !changes;
    if (news.empty() && !looksAtAll)
        return ForgetGone();
    m_looksAtAll = true; // again, should this look fail
    m_database.Read([&](DocumentReader& documents) {
        RememberingReader reader(documents);
        if (looksAtAll)
            for (auto& [document, topic] : m_topics)
                Look(topic, reader);
        else
            for (const DocumentReference& document : news)
                if (const auto topic = m_topics.find(document); topic != m_topics.end())
                    Look(topic->second, reader);
    });
    m_looksAtAll = false;
}

std::unordered_set<DocumentReference> Audience::SeatNewcomers()
{
    std::vector<std::pair<std::weak_ptr<Listener>, DocumentReference>> asking;
    std::unordered_set<std::string> signedOut;
    {
        std::lock_guard lock(m_mutex);
        asking.swap(m_asking);
        signedOut.swap(m_signedOut);
    }
    std::unordered_set<DocumentReference> topics;
    for (auto& [listener, document] : asking) {
        if (!m_database.IsWatched(document)) // its content would fill this service's memory
            continue;
        Topic& topic = m_topics[document];
        topic.document = document;
        topic.seats.push_back({std::move(listener)});
        topics.insert(std::move(document));
    }
    if (!signedOut.empty())
        SignOut(signedOut);
    return topics;
}

// The rules know what nobody may hear.
void Audience::SignOut(const std::unordered_set<std::string>& those)
{
    for (const auto& [document, topic] : m_topics)
        for (const Seat& seat : topic.seats)
            if (const auto listener = seat.listener.lock();
                listener && (those.contains(listener->session) || those.contains(listener->user)))
                listener->user.clear();
}

// Now and then, since it goes through all.
void Audience::ForgetGone()
{
    const auto now = std::chrono::steady_clock::now();
    if (now - m_forgotten < ForgetEvery)
        return;
    m_forgotten = now;
    for (auto& [document, topic] : m_topics)
        std::erase_if(topic.seats, &Audience::IsEmpty);
    std::erase_if(m_topics, [](const auto& entry) { return entry.second.seats.empty(); });
}

void Audience::Look(Topic& topic, DocumentReader& documents)
{
    std::erase_if(topic.seats, &Audience::IsEmpty);
    std::vector<std::shared_ptr<Listener>> listeners; // of the seats; none may go meanwhile
    for (const Seat& seat : topic.seats)
        listeners.push_back(seat.listener.lock());
    const auto mayHear = [&](size_t i, Document& content) {
        return listeners[i] &&
               !m_rules->CheckRead({listeners[i]->user, documents, Clock::Get().GetUtcNow()}, topic.document, content);
    };
    const auto isWanted = [&](size_t i) {
        Document nothing; // the content never decides
        return topic.seats[i].isCurrent || mayHear(i, nothing);
    };
    const auto seats = std::views::iota(size_t(0), topic.seats.size());
    if (std::ranges::none_of(seats, isWanted)) { // nothing is read or kept for nobody
        topic.version = {};
        return topic.content.Clear();
    }
    const DocumentVersion version = m_database.GetVersion(topic.document);
    const DocumentVersion before = std::exchange(topic.version, version);
    Document difference;
    if (version != before) {
        Document content = documents.Get(topic.document, {}).data;
        difference = FindDifference(topic.content, content, true);
        topic.content = std::move(content);
    }
    Document seen;                           // what a listener may see: most of them the same
    std::shared_ptr<const std::string> news; // which tells it
    const Document* source = nullptr;        // what both were made of
    for (const size_t i : seats) {
        Seat& seat = topic.seats[i];
        if (seat.isCurrent && version == before)
            continue;
        const Document& told = seat.isCurrent ? difference : topic.content;
        const DocumentVersion* since = seat.isCurrent ? &before : nullptr;
        if (std::exchange(source, &told) != &told) {
            seen = told;
            news.reset();
        }
        // Else he begins anew, if ever he may again.
        seat.isCurrent = mayHear(i, seen);
        const bool isShared = seen == told;
        if (!isShared)
            news.reset();
        if (seat.isCurrent) {
            Conversation& conversation = *listeners[i]->conversation;
            if (!news)
                news = conversation.Keep(WriteNews(topic.document, version, seen, since));
            conversation.Write(news);
        }
        if (!isShared)
            source = nullptr;
    }
}

} // namespace lantern
