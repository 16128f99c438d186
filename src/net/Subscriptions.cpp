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
constexpr std::chrono::milliseconds MaxPause{200};
constexpr std::chrono::seconds CleanupInterval{10};
constexpr size_t MaxDocuments = 64;  // a client subscribes to five or so
constexpr size_t MaxNameBytes = 200; // of a document; it stays in memory while the document has subscribers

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
class CachingReader : public DocumentReader
{
public:
    explicit CachingReader(DocumentReader& documents) : m_documents(documents) {}

    DocumentSnapshot Get(const DocumentReference& document, const std::vector<std::string>& fields) override
    {
        const auto [cached, isNew] = m_read.try_emplace({document, fields});
        if (isNew)
            cached->second = m_documents.Get(document, fields);
        return cached->second;
    }
    std::vector<DocumentSnapshot> Query(const DocumentQuery& query) override { return m_documents.Query(query); }

private:
    DocumentReader& m_documents;
    std::map<std::pair<DocumentReference, std::vector<std::string>>, DocumentSnapshot> m_read;
};

} // namespace

Subscriptions::Subscriptions(const std::filesystem::path& worldFile, const WorldDefinition& world)
    : m_database(worldFile, world),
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
    if (subscriber->documents.size() >= MaxDocuments || document.collection.size() + document.id.size() > MaxNameBytes)
        throw AccessDenied("too many subscriptions, or too long a name");
    for (const std::string& name : {document.collection, document.id})
        BindText(name); // throws here what would otherwise end the updates of all subscribers
    if (!subscriber->documents.insert(document).second)
        return; // already subscribed
    {
        std::lock_guard lock(m_mutex);
        m_newSubscriptions.emplace_back(subscriber, std::move(document));
    }
    NotifyChange();
}

void Subscriptions::SignOut(const std::string& session)
{
    const std::lock_guard lock(m_mutex);
    m_signedOut.insert(session);
}

void Subscriptions::NotifyChange()
{
    {
        std::lock_guard lock(m_mutex);
        m_hasChanges = true;
    }
    m_wake.notify_one();
}

void Subscriptions::Work(std::stop_token stop)
{
    while (!stop.stop_requested()) {
        {
            std::unique_lock lock(m_mutex);
            m_wake.wait_for(lock, stop, PollInterval, [this] { return m_hasChanges; });
            m_hasChanges = false;
        }
        const auto begin = std::chrono::steady_clock::now();
        try {
            SendUpdates();
        } catch (const std::exception& error) {
            LogProblem(std::string("Sending updates to clients failed: ") + error.what());
            ResetTopics();
        }
        // With many subscribers this takes long: changes that come meanwhile are sent as one.
        const std::chrono::duration<double> taken = std::chrono::steady_clock::now() - begin;
        std::this_thread::sleep_for(std::min<std::chrono::duration<double>>(taken, MaxPause));
    }
}

// After an error it is unknown what each subscriber has received, so the next updates hold whole documents.
void Subscriptions::ResetTopics()
{
    for (auto& [document, topic] : m_topics) {
        topic.version = {};
        topic.content.Clear();
        for (Subscription& subscription : topic.subscriptions)
            subscription.isCurrent = false;
    }
}

void Subscriptions::SendUpdates()
{
    std::unordered_set<DocumentReference> changed = AddSubscriptions(); // topics to update
    const auto changes = m_database.TakeChanges();
    if (changes)
        changed.insert(changes->begin(), changes->end());
    const bool checksAllTopics = std::exchange(m_checksAllTopics, false) || !changes;
    if (changed.empty() && !checksAllTopics)
        return RemoveExpired();
    m_checksAllTopics = true; // again, should this fail
    m_database.Read([&](DocumentReader& documents) {
        CachingReader reader(documents);
        if (checksAllTopics)
            for (auto& [document, topic] : m_topics)
                UpdateTopic(topic, reader);
        else
            for (const DocumentReference& document : changed)
                if (const auto topic = m_topics.find(document); topic != m_topics.end())
                    UpdateTopic(topic->second, reader);
    });
    m_checksAllTopics = false;
}

std::unordered_set<DocumentReference> Subscriptions::AddSubscriptions()
{
    std::vector<std::pair<std::weak_ptr<Subscriber>, DocumentReference>> newSubscriptions;
    std::unordered_set<std::string> signedOut;
    {
        std::lock_guard lock(m_mutex);
        newSubscriptions.swap(m_newSubscriptions);
        signedOut.swap(m_signedOut);
    }
    std::unordered_set<DocumentReference> topics;
    for (auto& [subscriber, document] : newSubscriptions) {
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
void Subscriptions::SignOut(const std::unordered_set<std::string>& signedOut)
{
    for (const auto& [document, topic] : m_topics)
        for (const Subscription& subscription : topic.subscriptions)
            if (const auto subscriber = subscription.subscriber.lock();
                subscriber && signedOut.contains(subscriber->session))
                subscriber->user.clear();
}

// Rarely, since it goes through all topics.
void Subscriptions::RemoveExpired()
{
    const auto now = std::chrono::steady_clock::now();
    if (now - m_lastCleanup < CleanupInterval)
        return;
    m_lastCleanup = now;
    for (auto& [document, topic] : m_topics)
        std::erase_if(topic.subscriptions, &Subscriptions::IsEmpty);
    std::erase_if(m_topics, [](const auto& entry) { return entry.second.subscriptions.empty(); });
}

void Subscriptions::UpdateTopic(Topic& topic, DocumentReader& documents)
{
    std::erase_if(topic.subscriptions, &Subscriptions::IsEmpty);
    std::vector<std::shared_ptr<Subscriber>> subscribers; // in the same order; kept alive meanwhile
    for (const Subscription& subscription : topic.subscriptions)
        subscribers.push_back(subscription.subscriber.lock());
    const auto mayRead = [&](size_t i, Document& content) {
        return subscribers[i] && !m_rules->CheckRead({subscribers[i]->user, documents, Clock::Get().GetUtcNow()},
                                                     topic.document, content);
    };
    const auto mayReceive = [&](size_t i) {
        Document nothing; // the content never decides
        return topic.subscriptions[i].isCurrent || mayRead(i, nothing);
    };
    const auto indices = std::views::iota(size_t(0), topic.subscriptions.size());
    if (std::ranges::none_of(indices, mayReceive)) {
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
    for (const size_t i : indices) {
        Subscription& subscription = topic.subscriptions[i];
        if (subscription.isCurrent && version == before)
            continue;
        const Document& fields = subscription.isCurrent ? difference : topic.content;
        const DocumentVersion* since = subscription.isCurrent ? &before : nullptr;
        if (std::exchange(source, &fields) != &fields) {
            seen = fields;
            message.reset();
        }
        // Without access, the subscriber gets the whole document once it has access again.
        subscription.isCurrent = mayRead(i, seen);
        const bool isShared = seen == fields;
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
