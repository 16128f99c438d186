#include "net/Subscriptions.h"

#include "engine/device/Clock.h"
#include "engine/device/Log.h"
#include "engine/documents/DocumentJson.h"
#include "engine/documents/Sql.h"
#include "net/Wire.h"

#include <algorithm>
#include <map>
#include <ranges>
#include <unordered_set>
#include <utility>

namespace lantern {

namespace {

constexpr std::chrono::milliseconds PollInterval{20}; // for what other processes change
constexpr std::chrono::milliseconds LongestPause{200};
constexpr std::chrono::seconds CleanupInterval{10};
constexpr size_t MaxDocuments = 64; // a client subscribes to five or so
constexpr size_t LongestName = 200; // of a document; it stays in memory while the document has subscribers

std::string WriteUpdate(const DocumentReference& document, const DocumentVersion& version, const Document& fields,
                        const DocumentVersion* before)
{
    wire::DocumentUpdate update;
    ToWire(document, *update.mutable_document());
    ToWire(version, *update.mutable_version());
    if (before)
        ToWire(*before, *update.mutable_before());
    update.set_fields(WriteFields(fields));
    wire::Answer answer;
    answer.set_content(update.SerializeAsString());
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

Subscriptions::Subscriptions(const std::filesystem::path& place, const WorldDefinition& world)
    : m_database(place, world),
      m_rules(world.rules),
      m_thread([this](std::stop_token stop) { Work(stop); })
{
}

Subscriptions::~Subscriptions() = default;

std::shared_ptr<Subscriber> Subscriptions::AddSubscriber(std::shared_ptr<MessageConnection> connection,
                                                         std::string session, std::string user)
{
    ++m_count;
    return std::make_shared<Subscriber>(Subscriber{std::move(connection), std::move(session), std::move(user),
                                                   std::shared_ptr<void>(this, [this](void*) { --m_count; })});
}

void Subscriptions::Subscribe(const std::shared_ptr<Subscriber>& subscriber, DocumentReference document)
{
    if (subscriber->documents.size() >= MaxDocuments || document.collection.size() + document.id.size() > LongestName)
        throw AccessDenied("too many subscriptions, or too long a name");
    for (const std::string& name : {document.collection, document.id})
        BindText(name); // throws here what would otherwise end the updates of all subscribers
    if (!subscriber->documents.insert(document).second)
        return; // once is enough
    {
        std::lock_guard lock(m_mutex);
        m_asking.emplace_back(subscriber, std::move(document));
    }
    LookSoon();
}

void Subscriptions::SignOut(const std::string& who)
{
    const std::lock_guard lock(m_mutex);
    m_signedOut.insert(who);
}

void Subscriptions::LookSoon()
{
    {
        std::lock_guard lock(m_mutex);
        m_looksSoon = true;
    }
    m_wake.notify_one();
}

void Subscriptions::Work(std::stop_token stop)
{
    while (!stop.stop_requested()) {
        {
            std::unique_lock lock(m_mutex);
            m_wake.wait_for(lock, stop, PollInterval, [this] { return m_looksSoon; });
            m_looksSoon = false;
        }
        const auto begin = std::chrono::steady_clock::now();
        try {
            LookAround();
        } catch (const std::exception& error) {
            LogProblem(std::string("Sending updates to clients failed: ") + error.what());
            BeginAnew();
        }
        // With many subscribers a look takes long: changes that come meanwhile are sent as one.
        const std::chrono::duration<double> taken = std::chrono::steady_clock::now() - begin;
        std::this_thread::sleep_for(std::min<std::chrono::duration<double>>(taken, LongestPause));
    }
}

// After an error it is unknown who has received what, so the next look sends whole documents to all.
void Subscriptions::BeginAnew()
{
    for (auto& [document, topic] : m_topics) {
        topic.version = {};
        topic.content.Clear();
        for (Subscription& subscription : topic.subscriptions)
            subscription.isCurrent = false;
    }
}

void Subscriptions::LookAround()
{
    std::unordered_set<DocumentReference> changed = AddSubscriptions(); // topics to look at
    const auto changes = m_database.TakeChanges();
    if (changes)
        changed.insert(changes->begin(), changes->end());
    const bool looksAtAll = std::exchange(m_looksAtAll, false) || !changes;
    if (changed.empty() && !looksAtAll)
        return ForgetGone();
    m_looksAtAll = true; // again, should this look fail
    m_database.Read([&](DocumentReader& documents) {
        RememberingReader reader(documents);
        if (looksAtAll)
            for (auto& [document, topic] : m_topics)
                Look(topic, reader);
        else
            for (const DocumentReference& document : changed)
                if (const auto topic = m_topics.find(document); topic != m_topics.end())
                    Look(topic->second, reader);
    });
    m_looksAtAll = false;
}

std::unordered_set<DocumentReference> Subscriptions::AddSubscriptions()
{
    std::vector<std::pair<std::weak_ptr<Subscriber>, DocumentReference>> asking;
    std::unordered_set<std::string> signedOut;
    {
        std::lock_guard lock(m_mutex);
        asking.swap(m_asking);
        signedOut.swap(m_signedOut);
    }
    std::unordered_set<DocumentReference> topics;
    for (auto& [subscriber, document] : asking) {
        if (!m_database.IsWatched(document)) // its content would fill this service's memory
            continue;
        Topic& topic = m_topics[document];
        topic.document = document;
        topic.subscriptions.push_back({std::move(subscriber)});
        topics.insert(std::move(document));
    }
    if (!signedOut.empty())
        SignOut(signedOut);
    return topics;
}

// The subscriptions stay; the access rules decide what a client without a user may see.
void Subscriptions::SignOut(const std::unordered_set<std::string>& those)
{
    for (const auto& [document, topic] : m_topics)
        for (const Subscription& subscription : topic.subscriptions)
            if (const auto subscriber = subscription.subscriber.lock();
                subscriber && (those.contains(subscriber->session) || those.contains(subscriber->user)))
                subscriber->user.clear();
}

// Now and then, since it goes through all.
void Subscriptions::ForgetGone()
{
    const auto now = std::chrono::steady_clock::now();
    if (now - m_forgotten < CleanupInterval)
        return;
    m_forgotten = now;
    for (auto& [document, topic] : m_topics)
        std::erase_if(topic.subscriptions, &Subscriptions::IsEmpty);
    std::erase_if(m_topics, [](const auto& entry) { return entry.second.subscriptions.empty(); });
}

void Subscriptions::Look(Topic& topic, DocumentReader& documents)
{
    std::erase_if(topic.subscriptions, &Subscriptions::IsEmpty);
    std::vector<std::shared_ptr<Subscriber>> subscribers; // by seat; kept alive meanwhile
    for (const Subscription& subscription : topic.subscriptions)
        subscribers.push_back(subscription.subscriber.lock());
    const auto mayRead = [&](size_t i, Document& content) {
        return subscribers[i] && !m_rules->CheckRead({subscribers[i]->user, documents, Clock::Get().GetUtcNow()},
                                                     topic.document, content);
    };
    const auto isWanted = [&](size_t i) {
        Document nothing; // the content never decides
        return topic.subscriptions[i].isCurrent || mayRead(i, nothing);
    };
    const auto seats = std::views::iota(size_t(0), topic.subscriptions.size());
    if (std::ranges::none_of(seats, isWanted)) { // no subscriber may see the document
        topic.version = {};
        return topic.content.Clear();
    }
    const DocumentVersion version = m_database.GetVersion(topic.document);
    const DocumentVersion before = std::exchange(topic.version, version);
    Document difference;
    if (version != before) {
        Document content = documents.Get(topic.document, {}).data;
        difference = MakeMergePatch(topic.content, content, true);
        topic.content = std::move(content);
    }
    Document seen;                              // what a subscriber may see: for most of them the same
    std::shared_ptr<const std::string> message; // with `seen`
    const Document* source = nullptr;           // what both were made of
    for (const size_t i : seats) {
        Subscription& subscription = topic.subscriptions[i];
        if (subscription.isCurrent && version == before)
            continue;
        const Document& told = subscription.isCurrent ? difference : topic.content;
        const DocumentVersion* since = subscription.isCurrent ? &before : nullptr;
        if (std::exchange(source, &told) != &told) {
            seen = told;
            message.reset();
        }
        // Without access, the subscriber gets the whole document once it has access again.
        subscription.isCurrent = mayRead(i, seen);
        const bool isShared = seen == told;
        if (!isShared)
            message.reset();
        if (subscription.isCurrent) {
            MessageConnection& connection = *subscribers[i]->connection;
            if (!message)
                message = connection.TrackMessage(WriteUpdate(topic.document, version, seen, since));
            connection.Write(message);
        }
        if (!isShared)
            source = nullptr;
    }
}

} // namespace lantern
